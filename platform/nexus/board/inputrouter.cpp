/*
 * Delivers input codes to clients, each of which has settings and may be held by one connection.
 * The two are kept in separate maps by client id under one mutex: a client must be added before a
 * connection can hold it, and a session's lifetime is the time of holding. Sending a code goes
 * through the clients and notifies the peers of those that are held and accept the code's group.
 */
#include "board/inputrouter.h"

#include "board/console.h"
#include "link/protocol.h"
#include "link/switchboard.h"

#include <json/value.h>

namespace velmo::nexus {

namespace {

constexpr size_t rememberedCodes = 16;

Json::Value describe(const NEXUS_InputRouterCode &code)
{
    // Room for "0x", eight digits and the closing null.
    char text[11];
    std::snprintf(text, sizeof text, "0x%08x", code.code);
    Json::Value description;
    description["code"] = text;
    description["repeat"] = code.repeat;
    return description;
}

} // namespace

// Stands for the hold on a client; its end frees the id for another connection. The destructor
// locks the router's mutex, so a holder must not be destroyed by code that has it locked.
class InputRouter::Holder : public Session {
public:
    Holder(InputRouter &router, unsigned id) : m_router(router), m_id(id) {}
    ~Holder() override
    {
        const std::lock_guard lock(m_router.m_mutex);
        m_router.m_holders.erase(m_id);
    }

    Message handle(const Message &) override { return {}; }

private:
    InputRouter &m_router;
    unsigned m_id;
};

InputRouter::InputRouter(Switchboard &switchboard, Console &console)
{
    switchboard.offer(input::service, [this](unsigned id, std::shared_ptr<Peer> peer) {
        const std::lock_guard lock(m_mutex);
        // The order matters: a holder is entered only for a known client, and emplace fails if
        // there is one already. Null refuses the connection.
        const bool granted = m_clients.count(id) && m_holders.emplace(id, std::move(peer)).second;
        return granted ? std::make_unique<Holder>(*this, id) : nullptr;
    });
    console.addState([this](Json::Value &state) {
        const std::lock_guard lock(m_mutex);
        Json::Value &input = state["input"];
        input["codesSent"] = m_codesSent;
        // Set beforehand, so that empty lists print as [] and not as null.
        input["lastCodes"] = input["clients"] = Json::arrayValue;
        for (const NEXUS_InputRouterCode &code : m_lastCodes)
            input["lastCodes"].append(describe(code));
        for (const auto &[id, settings] : m_clients) {
            Json::Value &client = input["clients"].append({});
            client["id"] = id;
            client["held"] = m_holders.count(id) > 0;
        }
    });
}

bool InputRouter::addClient(unsigned id)
{
    const std::lock_guard lock(m_mutex);
    // An id in use keeps its settings.
    return m_clients.try_emplace(id).second;
}

void InputRouter::removeClient(unsigned id)
{
    const std::lock_guard lock(m_mutex);
    // A holder may remain until its session ends, but gets no codes while the client is gone.
    m_clients.erase(id);
}

NEXUS_InputRouterClientSettings InputRouter::settings(unsigned id) const
{
    const std::lock_guard lock(m_mutex);
    return m_clients.count(id) ? m_clients.at(id) : NEXUS_InputRouterClientSettings();
}

bool InputRouter::setSettings(unsigned id, const NEXUS_InputRouterClientSettings &settings)
{
    const std::lock_guard lock(m_mutex);
    // Without this test the assignment below would create the client.
    if (!m_clients.count(id))
        return false;
    m_clients[id] = settings;
    return true;
}

void InputRouter::send(const NEXUS_InputRouterCode &code)
{
    const std::lock_guard lock(m_mutex);
    // Codes are counted and remembered even if no client takes them.
    ++m_codesSent;
    m_lastCodes.push_back(code);
    if (m_lastCodes.size() > rememberedCodes)
        m_lastCodes.pop_front();
    for (const auto &[id, settings] : m_clients)
        if (m_holders.count(id) && (settings.acceptedGroups >> code.group & 1))
            m_holders[id]->notify(input::Notice{code});
}

} // namespace velmo::nexus
