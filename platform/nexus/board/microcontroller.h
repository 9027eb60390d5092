#pragma once

#include "board/console.h"

#include <memory>

namespace velmo::nexus {

class Message;
class Peer;

/// The front micro-controller with its I2C channel and its interrupt line; tvctl presses its buttons.
/// Owned by the board; lives on the switchboard's thread.
class MicroController {
public:
    MicroController(Switchboard &switchboard, Console &console);

private:
    class I2cSession;
    class GpioSession;

    TvAnswer interrupt(const Console::Words &words);

    int m_bootState = 0;
    uint8_t m_nextBootState = 0;
    /// Whoever has opened the line.
    std::shared_ptr<Peer> m_listener;
    /// The host has cleared the next boot state, as it does once at its start.
    bool m_cleared = false;
};

} // namespace velmo::nexus
