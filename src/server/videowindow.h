#pragma once

/// The one window in which decoded video appears, and the decoder that feeds it. Main thread only.

namespace velmo {

/// In the frame that the interface is laid out in.
struct FrameRect {
    int x, y, width, height;
};

struct VideoPlacement {
    /// Display pixels for each unit of the frame.
    float scaleX, scaleY;
    /// Where the whole picture lies, and the part of it that is to be seen.
    FrameRect picture, clip;
};

void openVideoWindow();
void closeVideoWindow();

/// In 3D a small window stays hidden. False, with nothing changed, for a placement beyond the 16 bits of the
/// platform's rectangles.
bool placeVideoWindow(const VideoPlacement &placement);
/// Keeps the placement.
bool hideVideoWindow();
bool configureVideoWindow(bool stretch, bool deinterlace);

} // namespace velmo
