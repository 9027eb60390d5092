#pragma once

/// A playback reads a file on a thread of its own and feeds the decoders started on its PID channels.
/// While none of them runs it keeps its position; a decoder that starts later takes up there.

#include <nexus/audiodecoder.h>
#include <nexus/fileplay.h>
#include <nexus/playpump.h>

using NEXUS_PlaybackHandle = struct NEXUS_Playback *;

/// The time stamp that decoders report for position 0 of any file, in 45 kHz units.
constexpr uint32_t NEXUS_PLAYBACK_FIRST_PTS = 45000;

/// At either end a playback does nothing by itself but call back.
enum NEXUS_PlaybackLoopMode { NEXUS_PlaybackLoopMode_ePlay = 2 };

/// A PC finds container and clock by itself; of these it heeds only the playpump and the callback.
struct NEXUS_PlaybackSettings {
    NEXUS_PlaypumpHandle playpump = nullptr;
    NEXUS_PlaypumpSettings playpumpSettings;
    NEXUS_StcChannelHandle stcChannel = nullptr;
    NEXUS_PlaybackLoopMode endOfStreamAction = NEXUS_PlaybackLoopMode_ePlay;
    NEXUS_PlaybackLoopMode beginningOfStreamAction = NEXUS_PlaybackLoopMode_ePlay;
    /// The data has ended, or can't be read any more, and the decoders have played all of it.
    NEXUS_CallbackDesc endOfStreamCallback = {};
};

enum NEXUS_PlaybackMode { NEXUS_PlaybackMode_eIndexed = 0, NEXUS_PlaybackMode_eAutoBitrate = 2 };

struct NEXUS_PlaybackStartSettings {
    NEXUS_PlaybackMode mode = NEXUS_PlaybackMode_eIndexed;
};

struct NEXUS_PlaybackPidChannelSettings {
    NEXUS_PlaypumpOpenPidChannelSettings pidSettings;
    struct {
        NEXUS_SimpleVideoDecoderHandle decoder = nullptr;
        NEXUS_VideoCodec codec = NEXUS_VideoCodec_eNone;
        bool allowTimestampReordering = true;
        bool index = false;
    } video;
    struct {
        NEXUS_SimpleAudioDecoderHandle decoder = nullptr;
    } audio;
};

enum NEXUS_PlaybackState {
    NEXUS_PlaybackState_eStopped = 0,
    NEXUS_PlaybackState_ePlaying,
    NEXUS_PlaybackState_ePaused,
};

struct NEXUS_PlaybackStatus {
    NEXUS_PlaybackState state = NEXUS_PlaybackState_eStopped;
    /// In milliseconds; during a seek, its target.
    uint32_t position = 0;
    /// The data has not ended: it can't be read any more.
    bool readFailed = false;
};

NEXUS_PlaybackHandle NEXUS_Playback_Create();
void NEXUS_Playback_Destroy(NEXUS_PlaybackHandle playback);

void NEXUS_Playback_GetSettings(NEXUS_PlaybackHandle playback, NEXUS_PlaybackSettings *settings);
NEXUS_Error NEXUS_Playback_SetSettings(NEXUS_PlaybackHandle playback, const NEXUS_PlaybackSettings *settings);

void NEXUS_Playback_GetDefaultPidChannelSettings(NEXUS_PlaybackPidChannelSettings *settings);
/// The PID is a track's number as the probe gave it.
NEXUS_PidChannelHandle NEXUS_Playback_OpenPidChannel(NEXUS_PlaybackHandle playback, unsigned pid,
                                                     const NEXUS_PlaybackPidChannelSettings *settings);
NEXUS_Error NEXUS_Playback_ClosePidChannel(NEXUS_PlaybackHandle playback, NEXUS_PidChannelHandle channel);

void NEXUS_Playback_GetDefaultStartSettings(NEXUS_PlaybackStartSettings *settings);
/// Plays from the beginning; the file that it was stopped in, from where it was stopped.
NEXUS_Error NEXUS_Playback_Start(NEXUS_PlaybackHandle playback, NEXUS_FilePlayHandle file,
                                 const NEXUS_PlaybackStartSettings *settings);
/// Returns when a running call of the file's reader has; none follows.
void NEXUS_Playback_Stop(NEXUS_PlaybackHandle playback);
NEXUS_Error NEXUS_Playback_Play(NEXUS_PlaybackHandle playback);
NEXUS_Error NEXUS_Playback_Pause(NEXUS_PlaybackHandle playback);
/// Returns at once; the picture of that millisecond follows, also while paused. Past the end lies the
/// last picture. In a stream without seekTime it only drops what was read.
NEXUS_Error NEXUS_Playback_Seek(NEXUS_PlaybackHandle playback, uint32_t position);
NEXUS_Error NEXUS_Playback_GetStatus(NEXUS_PlaybackHandle playback, NEXUS_PlaybackStatus *status);
