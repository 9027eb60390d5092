#pragma once

#include "avhost/protocol.h"

namespace velmo::nexus {

/// Which part of a picture goes where on the display. Both are empty when nothing of it is seen.
struct Placement {
    /// Begins at an even column and row, where colour samples do.
    Rect source;
    Rect target;
};

/// `shape` is the picture's width over its height, as it is meant to be seen.
Placement place(int width, int height, double shape, const VideoWindowLayout &layout);

} // namespace velmo::nexus
