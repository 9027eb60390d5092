/*
 * Turns key names into infrared codes and passes them to the one receiver. A press sends its first
 * code on the caller's thread and leaves the held key and two times behind; the remote's own
 * thread reads these and sends the repeats until the release time. The mutex guards all this
 * shared state and is held during each call of the receiver, which therefore must not call back
 * into the remote.
 */
#include "board/remotecontrol.h"

#include "board/console.h"
#include "core/thread.h"

#include <strings.h>

namespace velmo::nexus {

namespace {

using namespace std::chrono_literals;

// The codes in the table leave this bit clear, so it can be added with |. Two presses of "Up" send
// 0x800f041e and then 0x800f841e.
constexpr uint32_t toggleBit = 0x8000;
constexpr auto repeatInterval = 52ms;

constexpr struct {
    const char *name;
    uint32_t code;
} keys[] = {
    {"Up", 0x800f041e},        {"Down", 0x800f041f},  {"Left", 0x800f0420}, {"Right", 0x800f0421},
    {"Select", 0x800f0422},    {"Back", 0x800f0423},  {"Home", 0x800f040d}, {"Info", 0x800f040f},
    {"PlayPause", 0x800f0416}, {"Pause", 0x800f0418}, {"F1", 0x259076c9},   {"F2", 0x259076ca},
};

// Upper and lower case are the same here. Empty for an unknown name.
std::optional<uint32_t> codeOf(const std::string &name)
{
    for (const auto &key : keys)
        if (strcasecmp(key.name, name.c_str()) == 0)
            return key.code;
    return std::nullopt;
}

} // namespace

RemoteControl::RemoteControl(Console &console)
{
    addCommands(console);
    // Comes last, because the loop uses the other members at once.
    m_thread = startThread("nexus remote", [this] { repeatHeldKey(); });
}

RemoteControl::~RemoteControl()
{
    {
        const std::lock_guard lock(m_mutex);
        // Set under the lock, so that the loop can't miss it between its test and its wait.
        m_ending = true;
    }
    m_changed.notify_one();
    m_thread.join();
}

bool RemoteControl::setReceiver(Receiver receiver)
{
    const std::lock_guard lock(m_mutex);
    // A null receiver passes this test and clears the old one. As transmit() runs under the same
    // lock, the old receiver is no longer running when this returns.
    if (receiver && m_receiver)
        return false;
    m_receiver = std::move(receiver);
    return true;
}

void RemoteControl::press(const std::string &key, Clock::duration time)
{
    const auto code = codeOf(key);
    if (!code)
        return;
    const std::lock_guard lock(m_mutex);
    m_heldKey = key;
    m_heldCode = *code | m_toggle;
    m_toggle ^= toggleBit;
    m_nextRepeat = Clock::now() + repeatInterval;
    // Held for 200 ms, a key repeats after about 52, 104 and 156 ms; the next would come at 208,
    // past the release. A time of zero gives no repeat.
    m_releaseTime = Clock::now() + time;
    transmit(m_heldCode, false);
    m_changed.notify_one();
}

void RemoteControl::release(const std::string &key)
{
    const std::lock_guard lock(m_mutex);
    if (key == m_heldKey)
        m_releaseTime = {};
}

void RemoteControl::addCommands(Console &console)
{
    console.addCommand("key", [this](const Console::Words &names) -> TvAnswer {
        if (names.empty())
            return {false, "key takes the names of keys"};
        // All names are checked before the first press, so a wrong one sends nothing at all.
        for (const std::string &name : names)
            if (!codeOf(name))
                return {false, "the remote has no key \"" + name + '"'};
        for (const std::string &name : names)
            press(name, {});
        return {};
    });
    console.addCommand("hold", [this](const Console::Words &words) -> TvAnswer {
        const auto time = words.size() == 2 && codeOf(words[0]) ? parseNumber(words[1]) : std::nullopt;
        if (!time)
            return {false, "hold takes the name of a key and milliseconds"};
        press(words[0], std::chrono::milliseconds(*time));
        return {};
    });
    console.addCommand("ir", [this](const Console::Words &words) -> TvAnswer {
        const bool repeat = words.size() == 2 && words[1] == "repeat";
        const auto code = words.size() == 1 || repeat ? parseNumber(words[0]) : std::nullopt;
        if (!code)
            return {false, "ir takes a code, and maybe \"repeat\""};
        const std::lock_guard lock(m_mutex);
        // Sends the code as given, without the toggle bit and without touching the held key.
        transmit(*code, repeat);
        return {};
    });
}

void RemoteControl::transmit(uint32_t code, bool repeat) const
{
    if (m_receiver)
        m_receiver({code, repeat});
}

void RemoteControl::repeatHeldKey()
{
    std::unique_lock lock(m_mutex);
    while (!m_ending) {
        if (m_nextRepeat >= m_releaseTime) {
            m_changed.wait(lock);
        } else if (Clock::now() < m_nextRepeat) {
            // Waits on a copy, because press() may change the member while the wait has released
            // the lock.
            m_changed.wait_until(lock, Clock::time_point(m_nextRepeat));
        } else {
            transmit(m_heldCode, true);
            // Counted from now and not from the planned time, so a late wake-up isn't followed by
            // a burst of repeats.
            m_nextRepeat = Clock::now() + repeatInterval;
        }
    }
}

} // namespace velmo::nexus
