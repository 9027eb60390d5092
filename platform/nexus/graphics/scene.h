#pragma once

#include "graphics/rect.h"

#include <map>
#include <vector>

namespace velmo::nexus {

struct Registers;

/// What the registers mean for the picture.
struct Scene {
    static Scene from(const Registers &registers);

    /// Whether a change from one to the other leaves all pixels as they are, the planes' positions aside.
    bool looksLike(const Scene &other) const;

    Rect display;
    NEXUS_VideoOrientation orientation = NEXUS_VideoOrientation_e2D;
    bool showsVideo = false;
    uint32_t background = 0;
    /// The ids of the planes that are shown, from the bottom.
    std::vector<unsigned> stack;
    /// Of each plane that the host has created, in display pixels.
    std::map<unsigned, Rect> positions;
};

} // namespace velmo::nexus
