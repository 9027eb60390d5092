#pragma once

#include "board/registers.h"
#include "core/observed.h"

namespace velmo::nexus {

class Console;
class Screen;

/// tvctl's "hdmi" and "display", and what its state tells of display, HDMI, window and planes.
void addOutputCommands(Console &console, Observed<Registers> &registers, Screen &screen);

} // namespace velmo::nexus
