#pragma once

#include <nexus/irinput.h>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

namespace velmo::nexus {

class Console;

/// The remote control in the viewer's hand, worked by the window's keyboard and by tvctl. It sends a key's
/// code when the key goes down, with bit 15 flipped at each new press, and repeats it while it is held.
/// Owned by the board; any thread may call it.
class RemoteControl {
public:
    using Clock = std::chrono::steady_clock;
    /// Runs under the remote's lock.
    using Receiver = std::function<void(const NEXUS_IrInputEvent &)>;

    explicit RemoteControl(Console &console);
    ~RemoteControl();

    /// There is one receiver: false while there is another. Null takes it away.
    bool setReceiver(Receiver receiver);

    /// Holds the key of that name down, instead of any other, for a time or until release().
    void press(const std::string &key, Clock::duration time = std::chrono::hours(24));
    /// Only if it is the key that is held.
    void release(const std::string &key);

private:
    void addCommands(Console &console);
    void transmit(uint32_t code, bool repeat) const;
    void repeatHeldKey();

    std::mutex m_mutex;
    std::condition_variable m_changed;
    Receiver m_receiver;
    uint32_t m_toggle = 0;
    std::string m_heldKey;
    uint32_t m_heldCode = 0;
    Clock::time_point m_nextRepeat;
    Clock::time_point m_releaseTime;
    bool m_ending = false;
    std::thread m_thread;
};

} // namespace velmo::nexus
