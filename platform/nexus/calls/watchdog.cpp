/*
 * Passes the watchdog calls on to the board, and answers NEXUS_NOT_INITIALIZED while there is
 * none.
 */
#include <nexus/watchdog.h>

#include "board/board.h"

using velmo::nexus::Board;

NEXUS_Error NEXUS_Watchdog_SetTimeout(unsigned seconds)
{
    const auto board = Board::instance();
    if (board)
        board->watchdog.setTimeout(std::chrono::seconds(seconds));
    return board ? NEXUS_SUCCESS : NEXUS_NOT_INITIALIZED;
}

NEXUS_Error NEXUS_Watchdog_StartTimer()
{
    const auto board = Board::instance();
    // A start() that fails gives the same error as a missing board.
    return board && board->watchdog.start() ? NEXUS_SUCCESS : NEXUS_NOT_INITIALIZED;
}

NEXUS_Error NEXUS_Watchdog_StopTimer()
{
    const auto board = Board::instance();
    if (board)
        board->watchdog.stop();
    return board ? NEXUS_SUCCESS : NEXUS_NOT_INITIALIZED;
}
