#pragma once

#include "bridge/link.h"

namespace velmo::web {

/// Takes the connections of this process's own web processes, and ends those that take too much memory, or
/// make the network process take it. Owned by the engine, on its thread.
class Bridge {
public:
    static constexpr unsigned memoryLimitMb = 500;

    explicit Bridge(LinkOwner &owner);
    /// Ends the web processes that are left.
    ~Bridge();

    bool isListening() const { return m_incoming.isActive(); }
    const std::string &socketName() const { return m_name; }
    bool hasProcesses() const { return !m_links.empty(); }
    /// The web processes of a closed window get a moment to unload their pages, and are then ended.
    void dismiss(int window);
    /// Ends all web processes at once.
    void endPages();

private:
    void watch();
    void accept();
    void checkMemory();
    void checkNetworkProcess();

    LinkOwner &m_owner;
    const std::string m_name;
    const int m_socket;
    Source m_incoming;
    Source m_memoryCheck;
    pid_t m_networkProcess = 0;
    struct Process {
        std::unique_ptr<Link> link;
        Source dismissal;
    };
    std::map<pid_t, Process> m_links;
};

} // namespace velmo::web
