#pragma once

/// What the decoders of a process and the board tell each other. To hold a link to one of these services
/// is to have acquired that decoder or playback.

#include "graphics/yuv.h"

namespace velmo::nexus {

constexpr char videoDecoderService[] = "video decoder";
constexpr char audioDecoderService[] = "audio decoder";
constexpr char audioPlaybackService[] = "audio playback";

/// Which lines of a frame belong to the moment that is shown.
enum class Field : uint8_t { Both, Top, Bottom };

/// Comes with the shared memory in which the frame lies. The frame must not change until it is returned.
struct ShowPicture {
    static constexpr uint32_t tag = 1;
    /// More than the board ever holds on to, with those that it has yet to tell of.
    static constexpr size_t mostLent = 16;

    uint32_t number = 0;
    int width = 0;
    int height = 0;
    ColourSpace colours;
    Field field = Field::Both;
    /// Its width over its height, as it is meant to be seen.
    double shape = 1;
    /// Of the planes: see Yuv.
    uint32_t offsets[3] = {};
    int pitches[3] = {};
};

struct ClearPicture {
    static constexpr uint32_t tag = 2;
};

/// A notice to the video decoder. Several at a time, since waking its process is what costs.
struct PicturesReturned {
    static constexpr uint32_t tag = 3;
    uint32_t numbers[4] = {};
};

/// Comes with the shared memory of a SoundRing.
struct AddSoundRing {
    static constexpr uint32_t tag = 4;
};

/// The ring has something to play: an idle mixer does not look by itself.
struct WakeMixer {
    static constexpr uint32_t tag = 5;
};

} // namespace velmo::nexus
