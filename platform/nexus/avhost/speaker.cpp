/*
 * Drives the mixer, either from SDL's audio callback or, without a usable sound card, from a
 * thread that keeps the same pace. Both ask for blocks and tell the mixer when each will be heard.
 * The card asks all the time, while the silent thread sleeps when the mixer is idle and depends on
 * wake() to look again.
 */
#include "avhost/speaker.h"

#include "avhost/mixer.h"
#include "core/log.h"
#include "core/thread.h"

#include <SDL.h>

#include <condition_variable>

namespace velmo::nexus {

using namespace std::chrono_literals;
using std::chrono::nanoseconds;
using std::chrono::steady_clock;

namespace {

// At 48000 frames a second, a block lasts 20 ms.
constexpr int blockSize = 960;
constexpr nanoseconds blockTime = std::chrono::duration_cast<nanoseconds>(SoundFrames(blockSize));

class SoundCard : public Speaker {
public:
    explicit SoundCard(Mixer &mixer) : m_mixer(mixer)
    {
        // Has to be set before SDL starts, or SDL may install its own handlers for the process's
        // signals.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        m_initialised = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
        SDL_AudioSpec wanted{};
        wanted.freq = soundRate;
        wanted.format = AUDIO_S16SYS;
        wanted.channels = 2;
        wanted.samples = blockSize;
        wanted.userdata = this;
        wanted.callback = [](void *self, Uint8 *bytes, int size) {
            static_cast<SoundCard *>(self)->fill(reinterpret_cast<SoundFrame *>(bytes),
                                                 size / int(sizeof(SoundFrame)));
        };
        // SDL opens a device paused, so the callback first runs after the unpausing. As no
        // obtained format is asked for, SDL converts to the wanted one and the cast to SoundFrame
        // holds.
        if (m_initialised && (m_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0)))
            SDL_PauseAudioDevice(m_device, 0);
        else
            logFailure(std::string("the television has no sound: ") + SDL_GetError());
    }

    ~SoundCard() override
    {
        // Closing the device ends the callbacks, which use this object, before the subsystem goes.
        if (m_device)
            SDL_CloseAudioDevice(m_device);
        if (m_initialised)
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    bool isAudible() const override { return m_device != 0; }

private:
    /// Sound servers ask in bursts, so when a block is heard is told by counting frames, and only slowly
    /// drawn towards the time of asking.
    void fill(SoundFrame *block, int count)
    {
        constexpr auto latency = 2 * blockTime;
        const auto error = steady_clock::now() + latency - m_heardAt;
        // An error of 12.8 ms moves the time by 0.1 ms, so bursts hardly show; beyond 150 ms, as
        // normally at the first block, it jumps.
        m_heardAt += std::chrono::abs(error) > 150ms ? error : error / 128;
        m_mixer.mix(block, count, m_heardAt);
        m_heardAt += std::chrono::duration_cast<nanoseconds>(SoundFrames(count));
    }

    Mixer &m_mixer;
    bool m_initialised = false;
    SDL_AudioDeviceID m_device = 0;
    Mixer::Instant m_heardAt;
};

/// SDL's own driver for this runs fast, and never rests.
class SilentSpeaker : public Speaker {
public:
    explicit SilentSpeaker(Mixer &mixer)
        : m_mixer(mixer), m_thread(startThread("nexus sound", [this] { run(); }))
    {
    }

    ~SilentSpeaker() override
    {
        signal(m_closed);
        m_thread.join();
    }

    bool isAudible() const override { return false; }
    void wake() override { signal(m_woken); }

private:
    void signal(bool &flag)
    {
        // Set under the mutex, so that the flag can't slip in between the thread's test and its
        // sleep.
        const std::lock_guard lock(m_mutex);
        flag = true;
        m_changed.notify_one();
    }

    void run()
    {
        SoundFrame block[blockSize];
        std::unique_lock lock(m_mutex);
        while (!m_closed) {
            // Taking the flag here means that a wake during the mixing stays set, and leads to
            // another look after the mixer falls idle.
            m_changed.wait(lock, [this] { return m_closed || std::exchange(m_woken, false); });
            for (auto due = steady_clock::now(); !m_closed && !m_mixer.isIdle();) {
                // Released so that wake() and the destructor needn't wait for a whole block.
                // isIdle() locks the mixer while this mutex is held, so nobody may call wake()
                // from under the mixer's own mutex.
                lock.unlock();
                m_mixer.mix(block, blockSize, due);
                // Adding to the due time, not to the present, keeps delays from piling up.
                std::this_thread::sleep_until(due += blockTime);
                lock.lock();
            }
        }
    }

    Mixer &m_mixer;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_woken = false;
    bool m_closed = false;
    // Declared last, because the thread starts at once and uses the members above.
    std::thread m_thread;
};

bool mayHaveSoundCard()
{
    return getenv("PULSE_SERVER") || getenv("SDL_AUDIODRIVER") || access("/dev/snd", F_OK) == 0;
}

} // namespace

std::unique_ptr<Speaker> Speaker::open(Mixer &mixer)
{
    if (mayHaveSoundCard()) {
        // A card that fails to open is destroyed at the end of this statement, before the silent
        // speaker takes over the mixer.
        if (auto card = std::make_unique<SoundCard>(mixer); card->isAudible())
            return card;
    }
    return std::make_unique<SilentSpeaker>(mixer);
}

} // namespace velmo::nexus
