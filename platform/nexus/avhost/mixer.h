#pragma once

#include "avhost/soundring.h"
#include "avhost/wavfile.h"
#include "core/sharedmemory.h"

#include <list>
#include <mutex>
#include <vector>

namespace velmo::nexus {

/// Adds up the sound rings of all processes. The monotonic clock is the master: where a sound card runs
/// fast or slow, the mixer stretches the sound by a frame now and then. Any thread may use it.
class Mixer {
public:
    using Instant = std::chrono::steady_clock::time_point;

    /// The memory holds a SoundRing.
    void addInput(std::shared_ptr<SharedMemory> ring);
    void removeInput(const std::shared_ptr<SharedMemory> &ring);
    void setMuted(bool muted);
    /// Writes all that is played from now on to this file; null ends that.
    void record(std::unique_ptr<WavFile> file);

    /// Makes the sound that will be heard from this instant on.
    void mix(SoundFrame *block, int count, Instant heardAt);
    /// No input plays and nothing is recorded.
    bool isIdle() const;

private:
    struct Input {
        std::shared_ptr<SharedMemory> memory;
        int64_t zero = SoundRing::held;
        uint32_t take = 0;
        int64_t cursor = 0;
        /// Nothing before this is played again when the clock is set back.
        int64_t heardUpTo = INT64_MIN;

        SoundRing &ring() const { return *static_cast<SoundRing *>(memory->data()); }
    };
    struct Sum {
        int32_t left = 0;
        int32_t right = 0;
    };

    void add(Input &input, Instant heardAt);
    void addFrames(const Input &input, int64_t first, int64_t end, int span);

    mutable std::mutex m_mutex;
    std::list<Input> m_inputs;
    std::vector<Sum> m_sums;
    bool m_muted = false;
    std::unique_ptr<WavFile> m_recording;
};

} // namespace velmo::nexus
