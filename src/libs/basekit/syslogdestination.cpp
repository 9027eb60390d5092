#include "syslogdestination.h"

#include <iterator>
#include <syslog.h>
#include <utility>

namespace velmo {
namespace {

constexpr int priorities[] = {LOG_EMERG, LOG_ERR, LOG_WARNING, LOG_INFO, LOG_DEBUG, LOG_DEBUG};
/// Beyond this the daemon has stopped listening, and further lines are lost.
constexpr size_t maxBacklog = 10000;
/// Lets the lines of a burst gather, so that they don't each wake the sender.
constexpr std::chrono::milliseconds pauseAfterSending{2};

} // namespace

SyslogDestination::SyslogDestination()
{
    openlog("velmo-client", LOG_PID | LOG_CONS | LOG_NDELAY, LOG_DAEMON);
    m_sender = std::thread(&SyslogDestination::sendUntilEnded, this);
}

SyslogDestination::~SyslogDestination()
{
    {
        const std::lock_guard lock(m_mutex);
        m_ending = true;
    }
    m_changed.notify_one();
    m_sender.join();
    sendBacklog();
    closelog();
}

void SyslogDestination::write(const QString &line, LOG_LEVEL_TYPE level)
{
    if (size_t(level) >= std::size(priorities))
        return;
    const bool urgent = level <= LOG_LEVEL_ERROR;
    {
        const std::lock_guard lock(m_mutex);
        if (urgent || m_backlog.size() < maxBacklog)
            m_backlog.push_back({priorities[level], line.toLocal8Bit()});
    }
    if (urgent)
        sendBacklog();
    else
        m_changed.notify_one();
}

void SyslogDestination::sendUntilEnded()
{
    pthread_setname_np(pthread_self(), "syslog");
    for (;;) {
        {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return m_ending || !m_backlog.empty(); });
            if (m_ending)
                return;
        }
        sendBacklog();
        std::this_thread::sleep_for(pauseAfterSending);
    }
}

void SyslogDestination::sendBacklog()
{
    const std::lock_guard sending(m_sending);
    std::unique_lock lock(m_mutex);
    const std::vector<Line> lines = std::exchange(m_backlog, {});
    lock.unlock();
    for (const Line &line : lines)
        syslog(line.priority, "%s", line.text.constData());
}

} // namespace velmo
