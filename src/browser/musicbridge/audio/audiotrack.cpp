#include "audiotrack.h"

#include "base/logger.h"

#include <musicservice/catalogue.h>

#include <algorithm>
#include <cstring>
#include <utility>

/// The browser's mark that something plays, which keeps the screen saver away. Other hosts have none.
extern "C" [[gnu::weak]] char videoIsPlaying;

namespace AudioIntegration {

AudioTrack::AudioTrack(int duration, NEXUS_SimpleAudioPlaybackHandle playback, BKNI_EventHandle event,
                       std::unique_ptr<Buffer> buffer)
    : settings{0, 0, 0, duration}, buffer(std::move(buffer)), playback(playback), event(event)
{
}

AudioTrack::~AudioTrack()
{
    printf("deleting %p\n", this);
    if (playback)
        NEXUS_SimpleAudioPlayback_Stop(playback);
}

void AudioTrack::initialize(const TrackSettingsStruct &format)
{
    settings = {format.sample_type, format.sample_rate, format.channels, settings.duration};
    if (!playback || format.channels < 1)
        return;
    printf("%p sample rate: %d, sample type: %d, sample # channels:%d\n", this, format.sample_rate,
           format.sample_type, format.channels);

    NEXUS_SimpleAudioPlaybackStartSettings start;
    NEXUS_SimpleAudioPlayback_GetDefaultStartSettings(&start);
    start.sampleRate = unsigned(format.sample_rate);
    start.bitsPerSample = 16;
    start.stereo = format.channels > 1;
    start.loopAround = false;
    start.dataCallback.callback = [](void *context, int) { BKNI_SetEvent(BKNI_EventHandle(context)); };
    start.dataCallback.context = event;
    if (const NEXUS_Error error = NEXUS_SimpleAudioPlayback_Start(playback, &start)) {
        printf("%p NEXUS_SimpleAudioPlayback_Start failed for spotify audio, %d\n", this, int(error));
        return;
    }

    NEXUS_SimpleAudioPlaybackSettings volume;
    NEXUS_SimpleAudioPlayback_GetSettings(playback, &volume);
    volume.leftVolume = volume.rightVolume = NEXUS_AUDIO_VOLUME_LINEAR_NORMAL;
    NEXUS_SimpleAudioPlayback_SetSettings(playback, &volume);
    initialized = true;
}

unsigned AudioTrack::write(const void *frames, unsigned count)
{
    void *space = nullptr;
    size_t room = 0;
    if (!initialized || NEXUS_SimpleAudioPlayback_GetBuffer(playback, &space, &room) || room == 0)
        return 0;
    const size_t taken = std::min<size_t>(room / frameSize(), count), size = frameSize();
    for (size_t i = 0; i < taken; ++i)
        memcpy(static_cast<char *>(space) + i * size,
               static_cast<const int16_t *>(frames) + i * settings.channels, size);
    if (NEXUS_SimpleAudioPlayback_WriteComplete(playback, taken * size))
        return 0;
    m_writtenBytes += taken * size;
    if (&videoIsPlaying)
        __atomic_store_n(&videoIsPlaying, 1, __ATOMIC_RELAXED);
    return unsigned(taken);
}

void AudioTrack::setLoaded()
{
    trace("AudioTrack::setLoaded", "The track is now fully loaded");
    loaded = true;
}

bool AudioTrack::hasJustEnded()
{
    return loaded && playedBytes() == m_writtenBytes && std::exchange(loaded, false);
}

std::optional<size_t> AudioTrack::playedBytes() const
{
    if (!initialized)
        return 0;
    NEXUS_SimpleAudioPlaybackStatus status;
    if (NEXUS_SimpleAudioPlayback_GetStatus(playback, &status) == NEXUS_SUCCESS)
        return status.playedBytes;
    puts("unable to get simple audio playback status");
    return {};
}

double AudioTrack::getPosition()
{
    if (const auto played = playedBytes()) {
        while (m_stretches.size() > 1 && std::next(m_stretches.begin())->first <= *played)
            m_stretches.erase(m_stretches.begin());
        const auto [firstByte, start] = *m_stretches.begin();
        position = *played > firstByte
                       ? start + double(*played - firstByte) / frameSize() / settings.sample_rate
                       : start;
    }
    return position;
}

void AudioTrack::continuesAt(double seconds)
{
    // The service may not know the duration.
    const double end = settings.duration > 0 ? settings.duration / 1000.0 : seconds;
    m_stretches[m_writtenBytes] = std::max(std::min(seconds, end), 0.0);
    loaded = false;
}

double AudioTrack::pause()
{
    // The flush comes first: what is played between the two would be heard twice.
    if (initialized)
        NEXUS_SimpleAudioPlayback_Flush(playback);
    getPosition();
    if (m_stretches.size() > 1)
        position = m_stretches.rbegin()->second;
    m_writtenBytes = playedBytes().value_or(m_writtenBytes);
    m_stretches = {{m_writtenBytes, position}};
    loaded = false;
    printf("need to seek %f\n", position);
    return position;
}

unsigned AudioTrack::read(char *data, unsigned offset, unsigned length) const
{
    if (!canRead(offset, length))
        return 0;
    buffer->read(data, offset, length);
    return length;
}

void AudioTrack::writeWaveHeader()
{
    const auto bytes = [](uint32_t number, int count) {
        std::string text;
        for (int i = 0; i < count; ++i)
            text += char(number >> 8 * i);
        return text;
    };
    constexpr uint32_t pcm = 1, blockSize = 4, unknownLength = 0xFFFFFFFF;
    const std::string header = "RIFF" + bytes(36, 4) + "WAVEfmt " + bytes(16, 4) + bytes(pcm, 2) +
                               bytes(settings.channels, 2) + bytes(settings.sample_rate, 4) +
                               bytes(settings.sample_rate * blockSize, 4) + bytes(blockSize, 2) +
                               bytes(16, 2) + "data" + bytes(unknownLength, 4);
    if (buffer)
        buffer->write(header.data(), unsigned(header.size()));
}

TrackFactory *TrackFactory::getInstance()
{
    static TrackFactory *const instance = new TrackFactory;
    return instance;
}

std::unique_ptr<AudioTrack> TrackFactory::createTrack(sp_track *track)
{
    if (!playback) {
        playback = NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID);
        if (!playback)
            trace("DummyPlayer::DummyPlayer", "NEXUS_SimpleAudioPlayback_Acquire failed for spotify audio");
        puts("audio handle initialized");
    }
    return std::make_unique<AudioTrack>(sp_track_duration(track), playback, event);
}

} // namespace AudioIntegration
