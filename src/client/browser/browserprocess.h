#pragma once

#include <QProcess>
#include <QTimer>

#include <chrono>

namespace velmo {

/// `velmo-browser` as a child process, whose output goes to the log. There is one screen plane and one
/// socket path for it, so browsers run one after the other. Lives on the GUI thread.
class BrowserProcess : public QProcess {
    Q_OBJECT

public:
    BrowserProcess();
    /// Waits a moment for a browser that is on its way out, then kills it.
    ~BrowserProcess() override;

    /// Starts it as soon as the browser before it has gone. A later launch replaces one that still waits.
    void launch(const QString &program, const QStringList &arguments);
    bool isRunning() const { return state() != NotRunning; }
    /// True between expectEnd() and the end.
    bool isLeaving() const { return m_killTimer.isActive(); }
    bool isWaitingToStart() const { return m_waitingToStart; }

    /// Kills the process unless it ends within the time, and drops a launch that still waits.
    void expectEnd(std::chrono::milliseconds time);
    /// Asks it to end, for when it can't be told through its socket.
    void interrupt();
    /// For an owner that goes first: the object deletes itself once the process has ended.
    void abandon();

signals:
    /// It has ended, or has failed to start.
    void gone();

private:
    void setupChildProcess() override;
    void startWhenAlone();
    void readOutput(ProcessChannel channel);

    QTimer m_killTimer;
    bool m_waitingToStart = false;
};

} // namespace velmo
