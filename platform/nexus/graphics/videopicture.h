#pragma once

#include "graphics/yuv.h"

#include <memory>

namespace velmo::nexus {

/// A finished frame for the video plane, already at the size at which it is shown.
struct VideoPicture {
    /// Its samples must not change while the owner lives.
    Yuv samples;
    /// In display pixels; may reach beyond the display.
    Rect area;
    /// Released on any thread, without the screen's lock, when the picture has been replaced or dropped.
    std::shared_ptr<const void> owner;
};

} // namespace velmo::nexus
