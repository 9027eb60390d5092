/*
 * Creates a sound ring in shared memory, hands its descriptor to the mixer over a link, and writes
 * frames into it; the ring is introduced again whenever the link is rejoined.
 */
#include "sound/mixerinput.h"

#include "avhost/protocol.h"

namespace velmo::nexus {

bool MixerInput::acquire(const char *service, unsigned index)
{
    m_memory = SharedMemory::create("nexus sound", sizeof(SoundRing));
    if (!m_memory)
        return false;
    new (m_memory->data()) SoundRing;

    Link::Handlers handlers;
    handlers.rejoined = [this] { introduce(); };
    if (!m_link.open(service, index, std::move(handlers)))
        return false;
    introduce();
    return true;
}

void MixerInput::introduce() const
{
    m_link.send(Message(AddSoundRing(), m_memory->descriptor()));
}

void MixerInput::restart(int64_t frame)
{
    ring().zero = SoundRing::held;
    ++ring().take;
    ring().begin = frame;
    ring().end = frame;
}

void MixerInput::append(const SoundFrame *frames, int64_t count)
{
    const int64_t end = ring().end;
    for (int64_t i = 0; i < count; ++i)
        ring()[end + i] = frames ? frames[i] : SoundFrame();
    // The end moves only after the frames are in place, so a reader that goes by it meets no
    // unwritten ones.
    ring().end = end + count;
}

void MixerInput::setZero(int64_t zero)
{
    // Untimed sound keeps the same value, yet each call has to wake the mixer.
    if (ring().zero.exchange(zero) != zero || zero == SoundRing::untimed)
        m_link.send(WakeMixer());
}

} // namespace velmo::nexus
