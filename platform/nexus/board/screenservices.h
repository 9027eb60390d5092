#pragma once

namespace velmo::nexus {

class Screen;
class Switchboard;

/// Lets other processes draw into the screen's planes and take screenshots.
void offerScreenServices(Switchboard &switchboard, Screen &screen);

} // namespace velmo::nexus
