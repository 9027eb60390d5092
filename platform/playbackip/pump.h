#pragma once

#include "origin.h"

#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace velmo::playbackip {

/// Pushes an origin into a playpump for as long as it lives, on a thread of its own, and counts how far the
/// decoders have played.
class Pump {
public:
    /// What the decoders play next belongs to `position`. `playedOut` is called on the pump's thread.
    Pump(Origin &origin, const B_PlaybackIpSessionStartSettings &handles, uint32_t position,
         std::function<void()> playedOut);
    ~Pump();

    /// Milliseconds. Needs an origin that can seek by time.
    void seek(uint32_t position);
    uint32_t position() const;
    /// All that the origin had is in the playpump.
    bool hasWrittenAll() const;

private:
    void work();
    bool push(size_t room);
    void followDecoders();

    Origin &m_origin;
    const B_PlaybackIpSessionStartSettings m_handles;
    const std::function<void()> m_playedOut;

    mutable std::mutex m_mutex; ///< Guards the rest, and the reading of the origin.
    std::condition_variable m_changed;
    enum { Pushing, PlayingOut, Ended } m_stage = Pushing;
    /// In the chip's 45 kHz units.
    int64_t m_ticks = 0;
    uint32_t m_lastPts = 0;
    bool m_stopped = false;
    std::thread m_thread;
};

} // namespace velmo::playbackip
