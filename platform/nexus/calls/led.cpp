#include <nexus/led.h>

#include "board/board.h"

void NEXUS_LedCtrlGreen(unsigned level, unsigned)
{
    if (const auto board = velmo::nexus::Board::instance())
        board->led.setLevel(level);
}
