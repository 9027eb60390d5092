#pragma once

/// What the decoders of a process and the board tell each other. To hold a link to one of these services
/// is to have acquired that decoder or playback.

#include "graphics/rect.h"

namespace velmo::nexus {

constexpr char videoDecoderService[] = "video decoder";
constexpr char audioDecoderService[] = "audio decoder";
constexpr char audioPlaybackService[] = "audio playback";

/// A notice to the video decoder: how its pictures have to be made from now on.
struct VideoWindowLayout {
    static constexpr uint32_t tag = 1;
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

/// Comes with a shared memory of `size` bytes.
struct AddPictureBuffer {
    static constexpr uint32_t tag = 2;
    /// One is shown, two may wait for their frame, one is being drawn.
    static constexpr unsigned count = 4;
    static constexpr size_t size = 1920 * 1080 * 4;
    unsigned buffer = 0;
};

/// The buffer is the board's until it is given back. An empty area clears the window, and takes none.
struct ShowPicture {
    static constexpr uint32_t tag = 3;
    unsigned buffer = 0;
    int pitch = 0;
    Rect area;
};

/// A notice to the video decoder.
struct PictureBufferFree {
    static constexpr uint32_t tag = 4;
    unsigned buffer = 0;
};

/// Comes with the shared memory of a SoundRing.
struct AddSoundRing {
    static constexpr uint32_t tag = 5;
};

/// The ring has something to play: an idle mixer does not look by itself.
struct WakeMixer {
    static constexpr uint32_t tag = 6;
};

} // namespace velmo::nexus
