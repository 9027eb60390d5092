#pragma once

#include "logdestination.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace velmo {

/// Hands lines to syslog on a thread of its own, so that who logs waits neither for the daemon nor for its
/// disk. An error may be a program's last word: it goes out at once, with all that came before it.
class SyslogDestination : public LogDestination {
public:
    SyslogDestination();
    ~SyslogDestination() override;

    void write(const QString &line, LOG_LEVEL_TYPE level) override;

private:
    struct Line {
        int priority;
        QByteArray text;
    };

    void sendUntilEnded();
    void sendBacklog();

    /// Held while lines are sent, which keeps them in order. Taken before m_mutex.
    std::mutex m_sending;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::vector<Line> m_backlog;
    bool m_ending = false;
    std::thread m_sender;
};

} // namespace velmo
