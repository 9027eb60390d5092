/*
 * Starts browsers strictly one at a time. launch() records what to run, and startWhenAlone()
 * either starts it or asks the last started browser to leave and tries again on its gone(). That
 * signal comes from the change of state and also stops the kill timer. expectEnd() sets the timer,
 * which is at the same time the mark of a leaving process.
 */
#include "browserprocess.h"

#include <basekit/logger.h>

#include <QCoreApplication>
#include <QPointer>

#include <sys/prctl.h>

#include <csignal>

namespace velmo {

namespace {

using namespace std::chrono_literals;

/// What a leaving browser still gets when somebody waits for it.
constexpr std::chrono::milliseconds shortNotice = 2s;

// Becomes null by itself when that object is destroyed, so it never dangles.
QPointer<BrowserProcess> g_lastStarted;

} // namespace

BrowserProcess::BrowserProcess()
{
    m_killTimer.setSingleShot(true);
    connect(&m_killTimer, &QTimer::timeout, this, &QProcess::kill);
    connect(this, &BrowserProcess::gone, &m_killTimer, &QTimer::stop);
    // A program that fails to start changes the state too, but emits no finished().
    connect(this, &QProcess::stateChanged, this, [this] {
        if (!isRunning())
            emit gone();
    });
    connect(this, &QProcess::readyReadStandardOutput, this, [this] { readOutput(StandardOutput); });
    connect(this, &QProcess::readyReadStandardError, this, [this] { readOutput(StandardError); });
}

BrowserProcess::~BrowserProcess()
{
    if (isRunning() && !waitForFinished(int(shortNotice.count()))) {
        kill();
        waitForFinished();
    }
}

void BrowserProcess::launch(const QString &program, const QStringList &arguments)
{
    setProgram(program);
    setArguments(arguments);
    // While a launch is waiting, only program and arguments are replaced; the pending gone() will
    // start the newer ones.
    if (!std::exchange(m_waitingToStart, true))
        startWhenAlone();
}

void BrowserProcess::startWhenAlone()
{
    // The queued gone() can arrive after expectEnd() has dropped the launch.
    if (!m_waitingToStart)
        return;
    if (g_lastStarted && g_lastStarted->isRunning()) {
        g_lastStarted->expectEnd(shortNotice);
        // Unique, so that repeated attempts don't connect twice. Each gone() checks anew, since
        // another browser may have started in between.
        connect(g_lastStarted, &BrowserProcess::gone, this, &BrowserProcess::startWhenAlone,
                Qt::ConnectionType(Qt::QueuedConnection | Qt::UniqueConnection));
        return;
    }
    m_waitingToStart = false;
    g_lastStarted = this;
    start();
}

void BrowserProcess::expectEnd(std::chrono::milliseconds time)
{
    m_waitingToStart = false;
    // A running deadline can only be shortened: with 5 s left, a call for 2 s takes effect and one
    // for 10 s does not.
    if (isRunning() && (!isLeaving() || time < m_killTimer.remainingTimeAsDuration()))
        m_killTimer.start(time);
}

void BrowserProcess::interrupt()
{
    // The child is a copy of us until it runs its program, and would hand SIGINT over to our own event loop.
    if (state() == Starting)
        kill();
    else if (const qint64 pid = processId(); pid > 0)
        ::kill(pid_t(pid), SIGINT);
}

void BrowserProcess::abandon()
{
    // Takes the object out of its former parent's hands, so that it can outlive that parent.
    setParent(QCoreApplication::instance());
    if (isRunning())
        connect(this, &BrowserProcess::gone, this, &QObject::deleteLater);
    else
        deleteLater();
}

// A browser that outlived us would keep its plane and go on playing.
void BrowserProcess::setupChildProcess()
{
    // Runs in the child before the program is loaded, and the setting survives the exec.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
}

void BrowserProcess::readOutput(ProcessChannel channel)
{
    // bytesAvailable() and readLine() work on the selected channel, so it has to be set first.
    setReadChannel(channel);
    while (bytesAvailable() > 0) {
        const QString line = QString(readLine()).remove('\n');
        if (channel == StandardOutput)
            logDebug() << "opera stdout" << line;
        else
            logInfo() << "opera stderr" << line;
    }
}

} // namespace velmo

#include "moc_browserprocess.cpp"
