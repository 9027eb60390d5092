#pragma once

#include <nexus/types.h>

#include <atomic>
#include <chrono>

namespace velmo::nexus {

/// A sample for each ear: all sound on the board has this form.
struct SoundFrame {
    int16_t left = 0;
    int16_t right = 0;
};

constexpr int soundRate = 48000;
using SoundFrames = std::chrono::duration<int64_t, std::ratio<1, soundRate>>;

/// Sound on its way from a process to the mixer, in shared memory. Frames are numbered along the film's
/// time, so the ring says by itself when each is due, and the mixer keeps to that.
struct SoundRing {
    static constexpr int64_t capacity = 1 << 16;
    static constexpr int32_t normalVolume = 0x800000;
    /// Values of `zero`: nothing is due; and all is due as soon as it is there.
    static constexpr int64_t held = INT64_MIN;
    static constexpr int64_t untimed = INT64_MAX;

    /// When frame 0 is to be heard, in microseconds of the monotonic clock.
    std::atomic<int64_t> zero = held;
    /// Counts the times that the numbering began anew, which happens only while it is held.
    std::atomic<uint32_t> take = 0;
    /// The first frame, and the one behind the last.
    std::atomic<int64_t> begin = 0;
    std::atomic<int64_t> end = 0;
    std::atomic<int32_t> leftVolume = normalVolume;
    std::atomic<int32_t> rightVolume = normalVolume;
    /// The only thing that the mixer writes: the frame that it plays next.
    std::atomic<int64_t> next = 0;

    SoundFrame frames[capacity];

    SoundFrame &operator[](int64_t frame) { return frames[frame & (capacity - 1)]; }
};

} // namespace velmo::nexus
