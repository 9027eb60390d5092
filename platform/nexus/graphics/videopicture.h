#pragma once

#include "graphics/rect.h"

#include <memory>

namespace velmo::nexus {

/// A finished frame for the video plane, already at the size at which it is shown.
struct VideoPicture {
    /// 0x??RRGGBB. They must not change while the owner lives.
    const uint32_t *pixels = nullptr;
    /// Bytes from one row to the next, a multiple of 4.
    int pitch = 0;
    /// In display pixels; may reach beyond the display.
    Rect area;
    /// Released on any thread, with no lock held, when the picture has been replaced or dropped.
    std::shared_ptr<const void> owner;
};

} // namespace velmo::nexus
