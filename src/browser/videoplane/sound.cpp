/*
 * Hands a sound to the shared mixer and takes it back, while the place reached stays with the
 * sound, so that play() after pause() goes on from there.
 */
#include "sound.h"

#include "mixer.h"

#include <algorithm>

namespace velmo::videoplane {

Sound::Sound(std::vector<NEXUS_AudioClipFrame> frames, std::function<void()> ended)
    : m_frames(std::move(frames)), m_ended(std::move(ended)), m_mixer(Mixer::instance())
{
}

Sound::~Sound()
{
    m_mixer->remove(*this);
}

void Sound::play()
{
    m_mixer->add(*this);
}

void Sound::pause()
{
    m_mixer->remove(*this);
}

void Sound::seek(double seconds)
{
    const std::lock_guard lock(m_mixer->mutex);
    // Stays within the frames, since mix() subtracts m_next from their number without a check.
    m_next = size_t(std::clamp(seconds, 0.0, duration()) * NEXUS_AUDIO_CLIP_RATE);
}

double Sound::position() const
{
    const std::lock_guard lock(m_mixer->mutex);
    return double(m_next) / NEXUS_AUDIO_CLIP_RATE;
}

} // namespace velmo::videoplane
