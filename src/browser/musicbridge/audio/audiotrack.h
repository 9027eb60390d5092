#pragma once

#include "buffer.h"

#include <musicservice/types.h>
#include <nexus/audioplayback.h>
#include <nexus/bkni.h>

#include <map>
#include <optional>

namespace AudioIntegration {

struct TrackSettingsStruct {
    int sample_type;
    int sample_rate;
    int channels;
    /// In milliseconds.
    int duration;
};

/// Writes one track's 16-bit frames to the output, and knows which of them has been heard. The session owns
/// it, and keeps its two threads from using it at once. Positions are in seconds.
class AudioTrack {
public:
    /// Without a playback it takes no frames.
    AudioTrack(int duration, NEXUS_SimpleAudioPlaybackHandle playback, BKNI_EventHandle event,
               std::unique_ptr<Buffer> buffer = nullptr);
    ~AudioTrack();

    /// Starts the output; the duration stays. After a failure it can be tried again.
    void initialize(const TrackSettingsStruct &format);
    bool isInitialized() const { return initialized; }
    /// Never waits: answers how many frames had room. Of more than two channels it plays the first two.
    unsigned write(const void *frames, unsigned count);
    /// The library has delivered it all.
    void setLoaded();
    /// True once after its last frame has been heard.
    bool hasJustEnded();

    double getPosition();
    /// The frames that are written from now on begin at this position.
    void continuesAt(double seconds);
    /// Drops what is queued, and answers where the frames must go on.
    double pause();

    // These work on the buffer, if it has one.
    bool canRead(unsigned offset, unsigned length) const { return buffer && buffer->canRead(offset, length); }
    unsigned read(char *data, unsigned offset, unsigned length) const;
    void writeWaveHeader();

private:
    unsigned frameSize() const { return settings.channels > 1 ? 4 : 2; }
    std::optional<size_t> playedBytes() const;

    TrackSettingsStruct settings;
    const std::unique_ptr<Buffer> buffer;
    const NEXUS_SimpleAudioPlaybackHandle playback;
    const BKNI_EventHandle event;
    bool initialized = false;
    bool loaded = false;
    double position = 0;
    size_t m_writtenBytes = 0;
    /// Where in the track the output stands at these counts of bytes: the stretch that is heard, then those
    /// of seeks that are still queued.
    std::map<size_t, double> m_stretches = {{0, 0.0}};
};

/// Holds the one output that all tracks share. One in a process, never destroyed; on the engine's thread.
class TrackFactory {
public:
    static TrackFactory *getInstance();
    std::unique_ptr<AudioTrack> createTrack(sp_track *track);

private:
    TrackFactory() { BKNI_CreateEvent(&event); }

    NEXUS_SimpleAudioPlaybackHandle playback = nullptr;
    BKNI_EventHandle event = nullptr;
};

} // namespace AudioIntegration
