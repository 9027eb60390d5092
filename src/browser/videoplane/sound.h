#pragma once

#include <nexus/audioclip.h>

#include <functional>
#include <memory>

namespace velmo::videoplane {

class Mixer;

/// A short sound in memory. Any number of them play at once, over all else.
class Sound {
public:
    /// `ended` comes on the mixer's thread, and not any more once this is destroyed.
    Sound(std::vector<NEXUS_AudioClipFrame> frames, std::function<void()> ended);
    ~Sound();

    void play();
    void pause();
    void seek(double seconds);
    /// In seconds, as is the duration.
    double position() const;
    double duration() const { return double(m_frames.size()) / NEXUS_AUDIO_CLIP_RATE; }

private:
    friend Mixer;

    const std::vector<NEXUS_AudioClipFrame> m_frames;
    const std::function<void()> m_ended;
    const std::shared_ptr<Mixer> m_mixer;
    /// The mixer's lock guards it.
    size_t m_next = 0;
};

} // namespace velmo::videoplane
