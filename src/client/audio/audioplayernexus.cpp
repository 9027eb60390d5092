/*
 * Copies queued samples piece by piece into the buffer of a NEXUS playback. onNewAudioSample()
 * writes until the queue is empty or the buffer is full. When it is full, the playback's callback
 * queues another round, while a one-second timer drops the front sample if nothing moves.
 * m_written tells how far the front sample has got, and m_progress tells the timer whether
 * anything has happened since it was set.
 */
#include "audioplayernexus.h"

#include <basekit/logger.h>
#include <nexus/bkni.h>

#include <QDeadlineTimer>
#include <QTimer>

#include <cstring>
#include <utility>

namespace velmo {

namespace {

constexpr int patienceMs = 1000;

} // namespace

AudioPlayerNexus::~AudioPlayerNexus()
{
    // The thread has to end first, since it could otherwise call this class's onNewAudioSample()
    // during destruction.
    endThread();
    AudioPlayerNexus::stop(true);
}

bool AudioPlayerNexus::start(SampleSettings settings)
{
    const std::lock_guard lock(m_mutex);
    if (m_playback) {
        logWarning() << "audio handle is still running, aborting";
        return false;
    }
    m_playback = NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID);
    if (!m_playback) {
        logError() << "NEXUS_SimpleAudioPlayback_Acquire failed for PCM audio";
        return false;
    }
    AudioPlayer::start(settings);
    // The volume outlives a stop, so it is applied again to the playback just acquired.
    setVolume(m_volume);
    logDebug() << "sample rate:" << settings.sampleRate << "sample size:" << settings.sampleSize
               << "stereo:" << settings.stereo;

    NEXUS_SimpleAudioPlaybackStartSettings format;
    NEXUS_SimpleAudioPlayback_GetDefaultStartSettings(&format);
    format.sampleRate = settings.sampleRate;
    format.bitsPerSample = settings.sampleSize;
    format.stereo = settings.stereo;
    format.loopAround = false;
    format.dataCallback = {onPlaybackDataReady, this};
    if (const NEXUS_Error error = NEXUS_SimpleAudioPlayback_Start(m_playback, &format)) {
        logError() << "NEXUS_SimpleAudioPlayback_Start failed for GUI audio." << error;
        return false;
    }
    return true;
}

bool AudioPlayerNexus::stop(bool immediately)
{
    const std::lock_guard lock(m_mutex);
    if (!m_playback)
        return false;
    // Waits only for bytes already handed to the playback; samples still in the queue are dropped
    // by the flush.
    if (!immediately)
        playOut();
    flush();
    AudioPlayer::stop(immediately);
    NEXUS_SimpleAudioPlayback_Stop(m_playback);
    // The null handle marks the player as stopped for flush(), setVolume(), start() and a second
    // stop().
    NEXUS_SimpleAudioPlayback_Release(std::exchange(m_playback, nullptr));
    return true;
}

void AudioPlayerNexus::playOut()
{
    const auto queuedBytes = [this] {
        NEXUS_SimpleAudioPlaybackStatus status;
        NEXUS_SimpleAudioPlayback_GetStatus(m_playback, &status);
        return status.started ? qint64(status.queuedBytes) : 0;
    };
    // Rate times bits, divided by 8 for mono; dividing by 4 counts both stereo channels: 44100 *
    // 16 / 4 = 176400.
    const qint64 bytesPerSecond =
        qint64(m_settings.sampleRate) * m_settings.sampleSize / (m_settings.stereo ? 4 : 8);
    // At 176400 bytes per second, 88200 queued bytes give 500 ms plus 1000 ms of patience. The
    // lower bound of 1 prevents a division by zero.
    const QDeadlineTimer limit(queuedBytes() * 1000 / qMax<qint64>(bytesPerSecond, 1) + patienceMs);
    while (queuedBytes() > 0 && !limit.hasExpired())
        BKNI_Sleep(10);
}

bool AudioPlayerNexus::flush()
{
    const std::lock_guard lock(m_mutex);
    if (!m_playback)
        return false;
    AudioPlayer::flush();
    // The sample that this offset belonged to has left the queue. The new count keeps a pending
    // timer from dropping a later sample.
    m_written = 0;
    ++m_progress;
    NEXUS_SimpleAudioPlayback_Flush(m_playback);
    return true;
}

void AudioPlayerNexus::setVolume(int volume)
{
    const std::lock_guard lock(m_mutex);
    AudioPlayer::setVolume(volume);
    if (!m_playback)
        return;
    NEXUS_SimpleAudioPlaybackSettings settings;
    NEXUS_SimpleAudioPlayback_GetSettings(m_playback, &settings);
    // Multiplied in 64 bits so that the product can't overflow before the division; a volume of 50
    // gives half the normal level.
    settings.leftVolume = settings.rightVolume =
        int32_t(qint64(volume) * NEXUS_AUDIO_VOLUME_LINEAR_NORMAL / 100);
    logDebug() << "volume:" << volume << "nexus volume:" << settings.leftVolume;
    NEXUS_SimpleAudioPlayback_SetSettings(m_playback, &settings);
}

void AudioPlayerNexus::onPlaybackDataReady(void *player, int)
{
    // Only queues the feeding, so the callback does not wait for m_mutex.
    static_cast<AudioPlayerNexus *>(player)->feedLater();
}

void AudioPlayerNexus::onNewAudioSample()
{
    const std::lock_guard lock(m_mutex);
    while (!m_queue.empty()) {
        // On false the sample stays at the front, and the next round goes on at m_written.
        if (!write(m_queue.front().data))
            return abandonUnlessSpaceComes();
        dropOldestSample();
    }
}

bool AudioPlayerNexus::write(const QByteArray &data)
{
    // An empty sample skips the loop, and the true result makes the caller drop it. A NEXUS error
    // below ends the same way, so that one bad sample does not block the queue.
    if (data.isEmpty())
        logError() << "invalid data in data buffer";
    while (m_written < size_t(data.size())) {
        void *buffer = nullptr;
        size_t space = 0;
        if (const NEXUS_Error error = NEXUS_SimpleAudioPlayback_GetBuffer(m_playback, &buffer, &space)) {
            logError() << "NEXUS_SimpleAudioPlayback_GetBuffer failed. " << error;
            break;
        }
        if (space == 0)
            return false;
        // The space may be smaller than the rest: 10000 bytes with 4096 free each time go out as
        // 4096, 4096 and 1808.
        const size_t count = qMin(space, data.size() - m_written);
        std::memcpy(buffer, data.constData() + m_written, count);
        if (const NEXUS_Error error = NEXUS_SimpleAudioPlayback_WriteComplete(m_playback, count)) {
            logError() << "NEXUS_SimpleAudioPlayback_WriteComplete failed. " << error;
            break;
        }
        m_written += count;
        ++m_progress;
    }
    return true;
}

void AudioPlayerNexus::abandonUnlessSpaceComes()
{
    // An unchanged count means that nothing was written, dropped or flushed in the meantime, so
    // the stuck sample is still at the front. The timer fires on the player's thread, even when a
    // synchronous sample set it from the caller's.
    QTimer::singleShot(patienceMs, this, [this, progress = m_progress] {
        const std::lock_guard lock(m_mutex);
        if (progress != m_progress)
            return;
        logError() << "timeout waiting for event.";
        dropOldestSample();
        onNewAudioSample();
    });
}

void AudioPlayerNexus::dropOldestSample()
{
    m_queue.pop_front();
    m_written = 0;
    ++m_progress;
}

} // namespace velmo
