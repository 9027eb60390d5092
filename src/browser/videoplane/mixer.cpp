/*
 * Sounds that play together are summed in blocks of 10 ms and queued on one PCM output by a single
 * thread. Sounds enter and leave the list from other threads, and mix() moves the place of each
 * one on; the mixer's mutex guards both. run() tops up the queue, then tellEnds() takes out the
 * finished sounds and calls them back with the mutex released. The output is taken when a first
 * sound arrives and given back after a second without any.
 */
#include "mixer.h"

#include "trace.h"

#include <nexus/audioplayback.h>

#include <algorithm>
#include <cstring>

namespace velmo::videoplane {

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace {

using Frames = std::chrono::duration<int64_t, std::ratio<1, NEXUS_AUDIO_CLIP_RATE>>;

// Compiles only if a millisecond is a whole number of frames: at 48000 a second a block would hold
// 480, while 44100 would be refused.
constexpr Frames BlockTime = 10ms;
/// What is mixed ahead: a new sound waits for so long behind the others, and the thread may come so late.
constexpr Frames Reserve = 60ms;
constexpr auto TimeToRest = 1s;

/// Where no output is free, the sounds end in their time all the same.
class Output {
public:
    Output() : m_playback(NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID))
    {
        NEXUS_SimpleAudioPlaybackStartSettings settings;
        NEXUS_SimpleAudioPlayback_GetDefaultStartSettings(&settings);
        settings.sampleRate = NEXUS_AUDIO_CLIP_RATE;
        if (NEXUS_SimpleAudioPlayback_Start(m_playback, &settings) != NEXUS_SUCCESS)
            TRACE("ERROR: No PCM output is free");
    }

    ~Output()
    {
        NEXUS_SimpleAudioPlayback_Stop(m_playback);
        NEXUS_SimpleAudioPlayback_Release(m_playback);
    }

    Frames queued() const
    {
        NEXUS_SimpleAudioPlaybackStatus status;
        if (NEXUS_SimpleAudioPlayback_GetStatus(m_playback, &status) == NEXUS_SUCCESS)
            return Frames(status.queuedBytes / sizeof(NEXUS_AudioClipFrame));
        // Without an output the clock stands in for the queue. Once that time is past the result
        // is negative, which is below Reserve, so mixing goes on.
        return std::chrono::floor<Frames>(m_silentUntil - steady_clock::now());
    }

    void write(const std::vector<NEXUS_AudioClipFrame> &block)
    {
        // Counted from now if the last block has run out; otherwise a pause would be made up for
        // by a burst of blocks.
        m_silentUntil = std::max(m_silentUntil, steady_clock::now()) +
                        std::chrono::duration_cast<steady_clock::duration>(Frames(block.size()));
        void *space = nullptr;
        size_t room = 0;
        const size_t size = block.size() * sizeof block[0];
        if (NEXUS_SimpleAudioPlayback_GetBuffer(m_playback, &space, &room) != NEXUS_SUCCESS || room < size)
            return;
        std::memcpy(space, block.data(), size);
        NEXUS_SimpleAudioPlayback_WriteComplete(m_playback, size);
    }

private:
    const NEXUS_SimpleAudioPlaybackHandle m_playback;
    steady_clock::time_point m_silentUntil;
};

int16_t added(int16_t a, int16_t b)
{
    // The sum is formed as an int and then limited: 30000 + 10000 gives 32767, where wrapping
    // round would give -25536.
    return int16_t(std::clamp(a + b, INT16_MIN, INT16_MAX));
}

} // namespace

std::shared_ptr<Mixer> Mixer::instance()
{
    static std::mutex mutex;
    static std::weak_ptr<Mixer> shared;
    const std::lock_guard lock(mutex);
    std::shared_ptr<Mixer> mixer = shared.lock();
    if (!mixer)
        shared = mixer = std::make_shared<Mixer>();
    return mixer;
}

Mixer::~Mixer()
{
    {
        const std::lock_guard lock(mutex);
        m_closing = true;
        m_changed.notify_all();
    }
    m_thread.join();
}

void Mixer::add(Sound &sound)
{
    const std::lock_guard lock(mutex);
    // A second play() must not list the sound twice, or it would be mixed twice a block and run at
    // double speed.
    if (std::find(m_playing.begin(), m_playing.end(), &sound) == m_playing.end())
        m_playing.push_back(&sound);
    m_changed.notify_all();
}

void Mixer::remove(const Sound &sound)
{
    std::unique_lock lock(mutex);
    m_playing.erase(std::remove(m_playing.begin(), m_playing.end(), &sound), m_playing.end());
    // Lets the caller destroy the sound afterwards. m_ended must not get here for its own sound,
    // as it would wait for itself.
    m_changed.wait(lock, [&] { return m_telling != &sound; });
}

void Mixer::run()
{
    std::unique_lock lock(mutex);
    const auto isWanted = [this] { return m_closing || !m_playing.empty(); };
    while (m_changed.wait(lock, isWanted), !m_closing) {
        lock.unlock();
        Output output;
        lock.lock();
        while (m_changed.wait_for(lock, TimeToRest, isWanted) && !m_closing) {
            const Block block = output.queued() < Reserve ? mix() : Block();
            lock.unlock();
            if (block.empty())
                std::this_thread::sleep_for(BlockTime / 2);
            else
                output.write(block);
            lock.lock();
            tellEnds(lock);
        }
    }
}

Mixer::Block Mixer::mix()
{
    Block block(BlockTime.count());
    for (Sound *sound : m_playing) {
        const size_t count = std::min(block.size(), sound->m_frames.size() - sound->m_next);
        for (size_t i = 0; i < count; ++i) {
            const NEXUS_AudioClipFrame &frame = sound->m_frames[sound->m_next + i];
            block[i] = {added(block[i].left, frame.left), added(block[i].right, frame.right)};
        }
        sound->m_next += count;
    }
    return block;
}

void Mixer::tellEnds(std::unique_lock<std::mutex> &lock)
{
    const auto hasEnded = [](const Sound *sound) { return sound->m_next == sound->m_frames.size(); };
    // Searched from the start each time, since the list may change while the lock is open.
    for (auto ended = m_playing.begin();
         (ended = std::find_if(m_playing.begin(), m_playing.end(), hasEnded)) != m_playing.end();) {
        m_telling = *ended;
        m_playing.erase(ended);
        lock.unlock();
        m_telling->m_ended();
        lock.lock();
        m_telling = nullptr;
        m_changed.notify_all();
    }
}

} // namespace velmo::videoplane
