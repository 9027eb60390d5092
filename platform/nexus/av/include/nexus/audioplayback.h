#pragma once

/// A simple audio playback plays PCM samples, mixed with all other sound.

#include <nexus/avsetup.h>

#include <cstddef>
#include <cstdint>

constexpr int32_t NEXUS_AUDIO_VOLUME_LINEAR_NORMAL = 0x800000;

struct NEXUS_SimpleAudioPlaybackSettings {
    int32_t leftVolume = NEXUS_AUDIO_VOLUME_LINEAR_NORMAL;
    int32_t rightVolume = NEXUS_AUDIO_VOLUME_LINEAR_NORMAL;
};

struct NEXUS_SimpleAudioPlaybackStartSettings {
    unsigned sampleRate = 44100;
    /// As in WAV files: 8 (unsigned), or 16, 24 or 32 (signed, little-endian).
    unsigned bitsPerSample = 16;
    bool stereo = true;
    /// Not supported: a start with it fails.
    bool loopAround = false;
    /// There is space again, after NEXUS_SimpleAudioPlayback_GetBuffer had none.
    NEXUS_CallbackDesc dataCallback = {};
};

struct NEXUS_SimpleAudioPlaybackStatus {
    bool started = false;
    size_t queuedBytes = 0;
    /// Since the start; a flush leaves it as it is.
    size_t playedBytes = 0;
};

/// Null when all are taken.
NEXUS_SimpleAudioPlaybackHandle NEXUS_SimpleAudioPlayback_Acquire(unsigned index);
void NEXUS_SimpleAudioPlayback_Release(NEXUS_SimpleAudioPlaybackHandle playback);

void NEXUS_SimpleAudioPlayback_GetSettings(NEXUS_SimpleAudioPlaybackHandle playback,
                                           NEXUS_SimpleAudioPlaybackSettings *settings);
NEXUS_Error NEXUS_SimpleAudioPlayback_SetSettings(NEXUS_SimpleAudioPlaybackHandle playback,
                                                  const NEXUS_SimpleAudioPlaybackSettings *settings);

void NEXUS_SimpleAudioPlayback_GetDefaultStartSettings(NEXUS_SimpleAudioPlaybackStartSettings *settings);
NEXUS_Error NEXUS_SimpleAudioPlayback_Start(NEXUS_SimpleAudioPlaybackHandle playback,
                                            const NEXUS_SimpleAudioPlaybackStartSettings *settings);
void NEXUS_SimpleAudioPlayback_Stop(NEXUS_SimpleAudioPlaybackHandle playback);
/// Drops what has not been played yet.
void NEXUS_SimpleAudioPlayback_Flush(NEXUS_SimpleAudioPlaybackHandle playback);
NEXUS_Error NEXUS_SimpleAudioPlayback_GetStatus(NEXUS_SimpleAudioPlaybackHandle playback,
                                                NEXUS_SimpleAudioPlaybackStatus *status);

/// Where the next samples go; a size of 0 means full.
NEXUS_Error NEXUS_SimpleAudioPlayback_GetBuffer(NEXUS_SimpleAudioPlaybackHandle playback, void **buffer,
                                                size_t *size);
NEXUS_Error NEXUS_SimpleAudioPlayback_WriteComplete(NEXUS_SimpleAudioPlaybackHandle playback, size_t size);
