#pragma once

#include "graphics/rect.h"

namespace velmo::nexus {

/// What the registers mean for the decoder's pictures.
struct VideoWindowLayout {
    Rect display;
    /// Empty while the window is hidden.
    Rect position;
    Rect clipRect;
    Rect clipBase;
    bool stretch = false;
    bool deinterlace = true;

    bool operator==(const VideoWindowLayout &other) const
    {
        return display == other.display && position == other.position && clipRect == other.clipRect &&
               clipBase == other.clipBase && stretch == other.stretch && deinterlace == other.deinterlace;
    }
};

/// Which part of a picture goes where on the display. Both are empty when nothing of it is seen.
struct VideoPlacement {
    /// Begins at an even column and row, where colour samples do.
    Rect source;
    Rect target;
};

/// `shape` is the picture's width over its height, as it is meant to be seen.
VideoPlacement place(int width, int height, double shape, const VideoWindowLayout &layout);

} // namespace velmo::nexus
