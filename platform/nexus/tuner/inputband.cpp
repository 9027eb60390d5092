/*
 * Hands a frontend's packets to the listeners at once, on the sender's thread and under the band's
 * lock, so a slow listener holds up the sender, and one that calls back into its band would block
 * itself.
 */
#include "tuner/inputband.h"

#include <nexus/platform.h>

#include <algorithm>

namespace velmo::nexus {

InputBand *InputBand::at(unsigned index)
{
    // Never destroyed: frontends may still send while the process exits.
    static InputBand *bands = new InputBand[NEXUS_MAX_FRONTENDS];
    return index < NEXUS_MAX_FRONTENDS ? &bands[index] : nullptr;
}

void InputBand::connect(Listener *listener)
{
    const std::lock_guard lock(m_mutex);
    m_listeners.push_back(listener);
}

void InputBand::disconnect(Listener *listener)
{
    const std::lock_guard lock(m_mutex);
    // Takes out every entry of this listener, and does nothing when there is none.
    m_listeners.erase(std::remove(m_listeners.begin(), m_listeners.end(), listener), m_listeners.end());
}

Demand InputBand::demand()
{
    const std::lock_guard lock(m_mutex);
    // Without listeners it stays at Tables. The maximum relies on the order in which Demand lists
    // its values.
    Demand most = Demand::Tables;
    for (Listener *listener : m_listeners)
        most = std::max(most, listener->demand());
    return most;
}

void InputBand::send(const transport::Bytes &packets)
{
    const std::lock_guard lock(m_mutex);
    for (Listener *listener : m_listeners)
        listener->receive(packets);
}

void InputBand::interrupt()
{
    const std::lock_guard lock(m_mutex);
    for (Listener *listener : m_listeners)
        listener->interrupted();
}

} // namespace velmo::nexus
