#pragma once

#include "core/crew.h"
#include "graphics/plane.h"
#include "graphics/videopicture.h"

namespace velmo::nexus {

/// What lies on the black of the display, from the bottom.
struct Layers {
    const VideoPicture *video = nullptr;
    /// Straight ARGB.
    uint32_t background = 0;
    std::vector<Plane *> planes;
};

/// Puts the layers together, in slices that stay in the processor's cache while all layers pass over
/// them, and on several threads when there is much to do. For one caller at a time.
class Blender {
public:
    Blender();

    /// The rectangles lie inside the frame and don't overlap. The frame's alpha means nothing.
    void blend(const Layers &layers, const Pixels &frame, const std::vector<Rect> &rects);

private:
    Crew m_crew;
};

} // namespace velmo::nexus
