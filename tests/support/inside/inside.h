#pragma once

/// For benchmarks that are `client` themselves, so that they can time its managers and count its frames.

#include "application.h"

#include <television.h>

#include <functional>

namespace velmo::test {

/// The whole program with its skin, and `server` beside it.
class InsideClient {
public:
    explicit InsideClient(char *programName, const QStringList &serverOptions = {});

private:
    const std::unique_ptr<Application> m_application;
    const Server m_server;
};

double secondsOf(const std::function<void()> &work);
/// Does the work on another thread while the interface runs.
double secondsAside(const std::function<void()> &work);
/// Of the calling thread.
double processorSeconds();

/// Past the remote's driver, which would take quick presses for a held key.
void press(Qt::Key key);

class FrameCounter : public QObject {
public:
    FrameCounter();

    int frames = 0;

private:
    bool eventFilter(QObject *, QEvent *event) override;
};

} // namespace velmo::test
