/*
 * Plays PCM that the caller writes into a buffer of this process. The caller gets the buffer,
 * fills it and reports the size; that call converts the whole frames to the board's form, appends
 * them to the shared ring and keeps the bytes of an unfinished one. When no room is left, a flag
 * is raised, and the thread fires the data callback once enough has been played. A start is needed
 * before buffers are given out, and a stop before the next start.
 */
#include <nexus/audioplayback.h>

#include "avhost/protocol.h"
#include "core/thread.h"
#include "sound/mixerinput.h"
#include "sound/resampler.h"

#include <cstring>

namespace velmo::nexus {
namespace {

/// Converts what is written at once, in the writer's call. Its thread only tells when there is room again.
class AudioPlayback : public Part {
public:
    bool acquire(unsigned index)
    {
        if (!m_input.acquire(audioPlaybackService, index))
            return false;
        m_thread = startThread("nexus pcm", [this] { watchRoom(); });
        return true;
    }

    NEXUS_Error start(const NEXUS_SimpleAudioPlaybackStartSettings &format)
    {
        const bool hasKnownSamples =
            format.bitsPerSample % 8 == 0 && format.bitsPerSample >= 8 && format.bitsPerSample <= 32;
        if (m_format || format.loopAround || !hasKnownSamples || !Resampler::takesRate(format.sampleRate))
            return NEXUS_INVALID_PARAMETER;
        m_format = format;
        m_written = 0;
        m_buffer.resize(bytesOf(piece));
        return NEXUS_SUCCESS;
    }

    void stop()
    {
        // Flushing comes first, as it needs the format to turn waiting frames into bytes.
        flush();
        m_format.reset();
        m_wasFull = false;
    }

    void flush()
    {
        // What still waits is taken off the count before the ring is emptied; afterwards it would
        // pass for played. With 10000 bytes written and 4000 waiting, 6000 remain.
        m_written = status().playedBytes;
        m_input.restart(m_input.ring().end);
        m_resampler.reset();
        m_rest = 0;
        m_changed.notify_all();
    }

    NEXUS_SimpleAudioPlaybackStatus status() const
    {
        const size_t waiting = m_format ? bytesOf(queued()) : 0;
        // The byte count of waiting sound is rounded up and can exceed what was written; the
        // minimum keeps the difference from wrapping round.
        return {bool(m_format), waiting, m_written - std::min(waiting, m_written)};
    }

    NEXUS_SimpleAudioPlaybackSettings volume() const
    {
        return {m_input.ring().leftVolume, m_input.ring().rightVolume};
    }

    void setVolume(const NEXUS_SimpleAudioPlaybackSettings &volume)
    {
        m_input.ring().leftVolume = volume.leftVolume;
        m_input.ring().rightVolume = volume.rightVolume;
    }

    NEXUS_Error getBuffer(void *&buffer, size_t &size)
    {
        if (!m_format)
            return NEXUS_NOT_INITIALIZED;
        buffer = m_buffer.data() + m_rest;
        size = room();
        if (size == 0) {
            // A size of 0 is no error; it asks the thread to call back when there is room.
            m_wasFull = true;
            m_changed.notify_all();
        }
        return NEXUS_SUCCESS;
    }

    NEXUS_Error writeComplete(size_t size)
    {
        if (!m_format || size > room())
            return NEXUS_INVALID_PARAMETER;
        // With frames of 4 bytes, 3 left over and 10 new ones make 13: 12 are played, and the last
        // one moves to the buffer's start.
        const size_t filled = m_rest + size;
        m_rest = filled % frameSize();
        play(filled - m_rest);
        m_written += filled - m_rest;
        std::memmove(m_buffer.data(), m_buffer.data() + filled - m_rest, m_rest);
        return NEXUS_SUCCESS;
    }

    Callback dataCallback{*this};

private:
    /// What the buffer takes at a time.
    static constexpr SoundFrames piece{8192};

    void close() override
    {
        {
            const Lock lock = lockPipeline();
            m_closed = true;
            stop();
        }
        // Joined without the mutex, as the thread needs it to see m_closed and leave. The
        // notification in flush has woken it.
        m_thread.join();
        m_input.release();
    }

    size_t frameSize() const { return m_format->bitsPerSample / 8 * (m_format->stereo ? 2 : 1); }
    size_t bytesOf(SoundFrames time) const
    {
        // Rounded up to whole frames. At half the board's rate, 8192 frames become 4096 of the
        // caller's, or 16384 bytes in 16-bit stereo.
        return (time.count() * m_format->sampleRate + soundRate - 1) / soundRate * frameSize();
    }

    SoundFrames queued() const
    {
        const SoundRing &ring = m_input.ring();
        // After a restart the ring's next may still lie before begin; the clamp keeps dropped
        // sound from being counted.
        return SoundFrames(ring.end - std::clamp(ring.next.load(), ring.begin.load(), ring.end.load()));
    }

    // The whole free buffer or nothing: up to two pieces may be queued when another is let in, so
    // the ring holds about three at most.
    size_t room() const { return queued() <= 2 * piece ? m_buffer.size() - m_rest : 0; }

    void play(size_t size)
    {
        // All widths are brought to 32 bits, since libswresample has none of 24.
        const size_t width = m_format->bitsPerSample / 8;
        std::vector<uint32_t> samples(size / width);
        for (size_t i = 0; i < samples.size(); ++i) {
            // The bytes come lowest first and are pushed in from the top: 0x34, 0x12 end as
            // 0x12340000.
            for (size_t byte = 0; byte < width; ++byte)
                samples[i] = samples[i] >> 8 | uint32_t(m_buffer[i * width + byte]) << 24;
            // Samples of 8 bits are unsigned with silence at 0x80; flipping the top bit makes that
            // 0.
            samples[i] ^= width == 1 ? 0x80000000 : 0;
        }

        const AvFrame block(av_frame_alloc());
        block->format = AV_SAMPLE_FMT_S32;
        block->sample_rate = int(m_format->sampleRate);
        av_channel_layout_default(&block->ch_layout, m_format->stereo ? 2 : 1);
        block->nb_samples = int(size / frameSize());
        // The frame only points at the samples and doesn't own them, so they have to outlive the
        // conversion.
        block->data[0] = reinterpret_cast<uint8_t *>(samples.data());
        const std::vector<SoundFrame> frames = m_resampler.convert(*block);
        m_input.append(frames.data(), int64_t(frames.size()));
        m_input.setZero(SoundRing::untimed);
    }

    void watchRoom()
    {
        Lock lock = lockPipeline();
        while (!m_closed) {
            if (!m_wasFull) {
                m_changed.wait(lock);
            } else if (room() == 0) {
                // Sleeps for as long as the surplus over two pieces takes to play, and a little
                // more; then the room is checked again.
                m_changed.wait_for(lock, std::chrono::ceil<Micros>(queued() - 2 * piece) + 10ms);
            } else {
                // Cleared first, so one shortage brings one callback; the next needs another
                // getBuffer that finds no room.
                m_wasFull = false;
                dataCallback.fire();
            }
        }
    }

    /// While it is started.
    std::optional<NEXUS_SimpleAudioPlaybackStartSettings> m_format;
    std::vector<uint8_t> m_buffer;
    /// The bytes of a frame that was written only in part; they stand at the buffer's start.
    size_t m_rest = 0;
    /// Since the start, without what was flushed.
    size_t m_written = 0;
    bool m_wasFull = false;
    Resampler m_resampler;
    MixerInput m_input;
    std::condition_variable m_changed;
    std::thread m_thread;
};

} // namespace
} // namespace velmo::nexus

using namespace velmo::nexus;

NEXUS_SimpleAudioPlaybackHandle NEXUS_SimpleAudioPlayback_Acquire(unsigned index)
{
    const auto playback = std::make_shared<AudioPlayback>();
    return playback->acquire(index) ? handles::add<NEXUS_SimpleAudioPlaybackHandle>(playback) : nullptr;
}

void NEXUS_SimpleAudioPlayback_Release(NEXUS_SimpleAudioPlaybackHandle playback)
{
    handles::close<AudioPlayback>(playback);
}

void NEXUS_SimpleAudioPlayback_GetSettings(NEXUS_SimpleAudioPlaybackHandle playback,
                                           NEXUS_SimpleAudioPlaybackSettings *settings)
{
    *settings = {};
    with<AudioPlayback>(playback, [&](AudioPlayback &self) { *settings = self.volume(); });
}

NEXUS_Error NEXUS_SimpleAudioPlayback_SetSettings(NEXUS_SimpleAudioPlaybackHandle playback,
                                                  const NEXUS_SimpleAudioPlaybackSettings *settings)
{
    return with<AudioPlayback>(playback, [&](AudioPlayback &self) { self.setVolume(*settings); });
}

void NEXUS_SimpleAudioPlayback_GetDefaultStartSettings(NEXUS_SimpleAudioPlaybackStartSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_SimpleAudioPlayback_Start(NEXUS_SimpleAudioPlaybackHandle playback,
                                            const NEXUS_SimpleAudioPlaybackStartSettings *settings)
{
    const NEXUS_Error error =
        with<AudioPlayback>(playback, [&](AudioPlayback &self) { return self.start(*settings); });
    // A refused start, such as a second one without a stop, leaves the earlier callback in place.
    if (const auto self = handles::find<AudioPlayback>(playback); self && !error)
        self->dataCallback.set(settings->dataCallback);
    return error;
}

void NEXUS_SimpleAudioPlayback_Stop(NEXUS_SimpleAudioPlaybackHandle playback)
{
    with<AudioPlayback>(playback, [](AudioPlayback &self) { self.stop(); });
    if (const auto self = handles::find<AudioPlayback>(playback))
        self->dataCallback.set({});
}

void NEXUS_SimpleAudioPlayback_Flush(NEXUS_SimpleAudioPlaybackHandle playback)
{
    with<AudioPlayback>(playback, [](AudioPlayback &self) { self.flush(); });
}

NEXUS_Error NEXUS_SimpleAudioPlayback_GetStatus(NEXUS_SimpleAudioPlaybackHandle playback,
                                                NEXUS_SimpleAudioPlaybackStatus *status)
{
    return with<AudioPlayback>(playback, [&](AudioPlayback &self) { *status = self.status(); });
}

NEXUS_Error NEXUS_SimpleAudioPlayback_GetBuffer(NEXUS_SimpleAudioPlaybackHandle playback, void **buffer,
                                                size_t *size)
{
    return with<AudioPlayback>(playback, [&](AudioPlayback &self) { return self.getBuffer(*buffer, *size); });
}

NEXUS_Error NEXUS_SimpleAudioPlayback_WriteComplete(NEXUS_SimpleAudioPlaybackHandle playback, size_t size)
{
    return with<AudioPlayback>(playback, [=](AudioPlayback &self) { return self.writeComplete(size); });
}
