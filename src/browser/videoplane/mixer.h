#pragma once

#include "sound.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace velmo::videoplane {

/// Adds up the short sounds that play, for one of the chip's PCM outputs. Its thread rests, and leaves the
/// output to others, while there are none.
class Mixer {
public:
    /// One for all sounds; it lasts as long as they do.
    static std::shared_ptr<Mixer> instance();
    Mixer() : m_thread(&Mixer::run, this) {}
    ~Mixer();

    void add(Sound &sound);
    /// Waits while the sound's end is being told.
    void remove(const Sound &sound);

    std::mutex mutex;

private:
    using Block = std::vector<NEXUS_AudioClipFrame>;

    void run();
    Block mix();
    void tellEnds(std::unique_lock<std::mutex> &lock);

    std::condition_variable m_changed;
    std::vector<Sound *> m_playing;
    const Sound *m_telling = nullptr;
    bool m_closing = false;
    std::thread m_thread;
};

} // namespace velmo::videoplane
