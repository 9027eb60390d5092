#pragma once

#include <nexus/inputrouter.h>

#include <deque>
#include <map>
#include <memory>
#include <mutex>

namespace velmo::nexus {

class Console;
class Peer;
class Switchboard;

/// Sends input codes to the processes that hold its clients. Owned by the board; any thread may call it.
class InputRouter {
public:
    InputRouter(Switchboard &switchboard, Console &console);

    /// False when the id is in use.
    bool addClient(unsigned id);
    void removeClient(unsigned id);
    NEXUS_InputRouterClientSettings settings(unsigned id) const;
    bool setSettings(unsigned id, const NEXUS_InputRouterClientSettings &settings);

    void send(const NEXUS_InputRouterCode &code);

private:
    class Holder;

    mutable std::mutex m_mutex;
    std::map<unsigned, NEXUS_InputRouterClientSettings> m_clients;
    std::map<unsigned, std::shared_ptr<Peer>> m_holders;
    unsigned m_codesSent = 0;
    std::deque<NEXUS_InputRouterCode> m_lastCodes;
};

} // namespace velmo::nexus
