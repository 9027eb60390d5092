/*
 * Keeps the last eight levels of the LED and reports them, with the newest as the current one, in
 * the console's state. Setting and reporting may happen on different threads, so both take the
 * mutex.
 */
#include "board/led.h"

#include "board/console.h"

#include <json/value.h>

namespace velmo::nexus {

namespace {

constexpr unsigned fullLevel = 100;
constexpr size_t rememberedLevels = 8;

} // namespace

Led::Led(Console &console)
{
    console.addState([this](Json::Value &state) {
        const std::lock_guard lock(m_mutex);
        // Until a level is set, the LED counts as fully lit.
        state["led"]["level"] = m_lastLevels.empty() ? fullLevel : m_lastLevels.back();
        state["led"]["lastLevels"] = Json::arrayValue;
        for (const unsigned level : m_lastLevels)
            state["led"]["lastLevels"].append(level);
    });
}

void Led::setLevel(unsigned level)
{
    const std::lock_guard lock(m_mutex);
    // A level of 250 is stored as 100.
    m_lastLevels.push_back(std::min(level, fullLevel));
    if (m_lastLevels.size() > rememberedLevels)
        m_lastLevels.pop_front();
}

} // namespace velmo::nexus
