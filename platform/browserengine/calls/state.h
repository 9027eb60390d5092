#pragma once

#include "engine/engine.h"

namespace velmo::web {

/// Of the screen and of a window, in pixels.
constexpr int largestSide = 8192;

/// What the host has set up through the interface's calls.
struct State {
    bool hasPainter = false;
    std::vector<std::string> fontFiles;
    std::unique_ptr<Screen> screen;
    std::unique_ptr<Engine> engine;

    GOGI_Screen *screenHandle() const { return reinterpret_cast<GOGI_Screen *>(screen.get()); }
    bool owns(GOGI_Screen *handle) const { return screen && handle == screenHandle(); }
    bool owns(GOGI_Opera *handle) const { return engine && handle == engine->handle(); }
};

/// Never destroyed, since a host may exit from inside a notification.
inline State &state()
{
    static State &instance = *new State;
    return instance;
}

/// Acts on a window, if there is one, and asks for a slice in which to carry on.
template <typename Action>
int actOn(Window *window, Action action)
{
    if (!window)
        return GOGI_BAD_ARGUMENT;
    action(*window);
    SliceLoop::wake();
    return GOGI_OK;
}

} // namespace velmo::web
