#pragma once

/// For benchmarks that are `client` themselves, so that they can time its managers and count its frames.

#include "application.h"

#include <television.h>

#include <atomic>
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

/// Counts a frame when it has been drawn.
class FrameCounter : public QObject {
public:
    FrameCounter();

    std::atomic<int> frames{0};
    /// Of them, those begun after a key had come.
    std::atomic<int> answers{0};

private:
    bool eventFilter(QObject *receiver, QEvent *event) override;

    bool m_keyCame = false;
};

} // namespace velmo::test
