#pragma once

#include "logdestination.h"

#include <memory>
#include <thread>

namespace velmo {

/// Hands lines to syslog on a thread of its own, so that who logs waits neither for the daemon nor for its
/// disk. Only an error, which may be a program's last word, waits until it is out: for a moment at most.
class SyslogDestination : public LogDestination {
public:
    SyslogDestination();
    ~SyslogDestination() override;

    void write(const QString &line, LOG_LEVEL_TYPE level) override;

private:
    struct Backlog;

    /// Shared with the sender, which stays behind when the daemon never takes its line.
    std::shared_ptr<Backlog> m_backlog;
    std::thread m_sender;
};

} // namespace velmo
