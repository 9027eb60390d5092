#pragma once

#include "avhost/avhost.h"
#include "board/console.h"
#include "board/desktopwindow.h"
#include "board/inputrouter.h"
#include "board/led.h"
#include "board/microcontroller.h"
#include "board/registers.h"
#include "board/remotecontrol.h"
#include "board/watchdog.h"
#include "graphics/screen.h"
#include "link/switchboard.h"

namespace velmo::nexus {

/// The simulated hardware, of which a box has one. It lives in the host process from NEXUS_Platform_Init
/// to NEXUS_Platform_Uninit; a part may use those above it, and the switchboard stops before any is
/// destroyed.
class Board {
    /// Makes this process the host. First, so that it is given up last.
    FileDescriptor m_lock;

public:
    /// Null in other processes.
    static std::shared_ptr<Board> instance();
    /// False while there is a board, in this process or another.
    static bool powerOn();
    static void powerOff();

    explicit Board(FileDescriptor lock);
    ~Board();

    Observed<Registers> registers;
    Switchboard switchboard;
    Console console{switchboard};
    Screen screen{registers};
    RemoteControl remote{console};
    InputRouter inputRouter{switchboard, console};
    Led led{console};
    Watchdog watchdog{console};
    MicroController microController{switchboard, console};
    DesktopWindow window{screen, remote};
    AvHost av{*this};
};

} // namespace velmo::nexus
