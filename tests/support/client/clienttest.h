#pragma once

/// A test program that uses `clienttestsupport` runs inside a real Application, started with
/// "--standalone" on Qt's offscreen platform. Its folders and local settings exist from the start.

#include "application.h"

#include <support/testing.h>

namespace velmo::test {

/// The Application with all its managers, which the first call creates: write the files and set the
/// environment that they shall find before it.
Application &client();

} // namespace velmo::test
