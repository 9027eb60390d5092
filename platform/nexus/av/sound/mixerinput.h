#pragma once

#include "avhost/soundring.h"
#include "core/sharedmemory.h"
#include "link/link.h"

namespace velmo::nexus {

/// A process's hold on an audio decoder or playback of the board: the writing end of a sound ring.
class MixerInput {
public:
    /// Called without the pipeline's mutex; false while somebody else holds it.
    bool acquire(const char *service, unsigned index);
    void release() { m_link.close(); }

    SoundRing &ring() const { return *static_cast<SoundRing *>(m_memory->data()); }

    /// Drops all, holds the ring, and goes on with this frame number.
    void restart(int64_t frame);
    /// Null writes silence.
    void append(const SoundFrame *frames, int64_t count);
    /// See SoundRing::zero.
    void setZero(int64_t zero);

private:
    void introduce() const;

    std::shared_ptr<SharedMemory> m_memory;
    Link m_link;
};

} // namespace velmo::nexus
