#pragma once

/// A test program that uses `clienttestsupport` runs inside a real Application, started with
/// "--standalone" on Qt's offscreen platform. Its folders and local settings exist from the start.

#include "application.h"

#include <support/testing.h>

#include <QFile>

namespace velmo::test {

/// The Application with all its managers, which the first call creates: write the files and set the
/// environment that they shall find before it.
Application &client();

/// Leaves no room in /.velmo for as long as it lives. Only for a box that has a --disk there.
struct FullDisk {
    FullDisk()
    {
        EXPECT_TRUE(filler.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
        while (filler.write(QByteArray(1 << 20, 'x')) == 1 << 20) {
        }
    }
    ~FullDisk() { filler.remove(); }

    QFile filler{"/.velmo/filler"};
};

} // namespace velmo::test
