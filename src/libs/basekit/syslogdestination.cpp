/*
 * Queues log lines under a mutex and hands them to syslog from one background thread, a whole
 * batch at a time with the lock released. Writers and the sender share a backlog whose two running
 * counts tell whether a line is out: a waiter notes how many were added and sleeps until as many
 * were taken. Errors and the destructor wait in this way, each with a limit.
 */
#include "syslogdestination.h"

#include <condition_variable>
#include <iterator>
#include <mutex>
#include <syslog.h>
#include <utility>
#include <vector>

namespace velmo {
namespace {

using namespace std::chrono_literals;

// Indexed by the log level, so the order must follow LOG_LEVEL_TYPE; write() drops a level beyond
// the end.
constexpr int priorities[] = {LOG_EMERG, LOG_ERR, LOG_WARNING, LOG_INFO, LOG_DEBUG, LOG_DEBUG};
/// Beyond this the daemon has stopped listening, and further lines are lost.
constexpr size_t maxLines = 10000;
/// Lets the lines of a burst gather, so that they don't each wake the sender.
constexpr auto pauseAfterSending = 2ms;
constexpr auto longestWaitForAnError = 100ms;
constexpr auto longestWaitAtTheEnd = 1s;

} // namespace

struct SyslogDestination::Backlog {
    struct Line {
        int priority;
        QByteArray text;
    };

    void sendUntilEnded();
    /// Of all lines so far; false when the daemon doesn't take them in time.
    bool waitUntilSent(std::unique_lock<std::mutex> &lock, std::chrono::milliseconds longest);

    std::mutex mutex;
    std::condition_variable changed, sent;
    std::vector<Line> lines;
    // Totals since the start, not the present length: with 7 added and 5 taken, a wait ends once 7
    // are taken, even if more lines arrive meanwhile.
    uint64_t added = 0, taken = 0;
    bool urgent = false;
    bool ending = false;
    /// The last wait was in vain, and nothing has been sent since.
    bool stuck = false;
};

SyslogDestination::SyslogDestination() : m_backlog(std::make_shared<Backlog>())
{
    openlog("velmo-client", LOG_PID | LOG_CONS | LOG_NDELAY, LOG_DAEMON);
    m_sender = std::thread([backlog = m_backlog] { backlog->sendUntilEnded(); });
}

SyslogDestination::~SyslogDestination()
{
    std::unique_lock lock(m_backlog->mutex);
    m_backlog->ending = true;
    const bool sent = m_backlog->waitUntilSent(lock, longestWaitAtTheEnd);
    lock.unlock();
    if (!sent) {
        // The sender owns a share of the backlog and may outlive this object. It may still be
        // inside syslog(), so closelog() is left out here.
        m_sender.detach();
        return;
    }
    m_sender.join();
    closelog();
}

void SyslogDestination::write(const QString &line, LOG_LEVEL_TYPE level)
{
    if (size_t(level) >= std::size(priorities))
        return;
    const bool urgent = level <= LOG_LEVEL_ERROR;
    std::unique_lock lock(m_backlog->mutex);
    std::vector<Backlog::Line> &lines = m_backlog->lines;
    if (lines.size() == maxLines) {
        if (!urgent)
            return;
        // An error displaces the newest waiting line. The count must go down with it, or the
        // sender could never reach the number that a waiter wants.
        lines.pop_back();
        --m_backlog->added;
    }
    ++m_backlog->added;
    lines.push_back({priorities[level], line.toLocal8Bit()});
    if (urgent && !m_backlog->stuck)
        m_backlog->waitUntilSent(lock, longestWaitForAnError);
    else
        m_backlog->changed.notify_one();
}

bool SyslogDestination::Backlog::waitUntilSent(std::unique_lock<std::mutex> &lock,
                                               std::chrono::milliseconds longest)
{
    urgent = true;
    changed.notify_one();
    stuck = !sent.wait_for(lock, longest, [this, wanted = added] { return taken >= wanted; });
    return !stuck;
}

void SyslogDestination::Backlog::sendUntilEnded()
{
    pthread_setname_np(pthread_self(), "syslog");
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [this] { return ending || !lines.empty(); });
        if (lines.empty())
            return;
        const std::vector<Line> batch = std::exchange(lines, {});
        urgent = false;
        lock.unlock();
        for (const Line &line : batch)
            syslog(line.priority, "%s", line.text.constData());
        lock.lock();
        taken += batch.size();
        stuck = false;
        sent.notify_all();
        // An error or the end cuts the pause short; an ordinary line's notification leaves this
        // condition false.
        changed.wait_for(lock, pauseAfterSending, [this] { return urgent || ending; });
    }
}

} // namespace velmo
