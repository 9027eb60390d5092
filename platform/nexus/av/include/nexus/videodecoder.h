#pragma once

/// The simple video decoder, which decodes a PID channel into the video window.
/// One holder at a time, among all processes; it is free again when its holder ends.

#include <nexus/avsetup.h>
#include <nexus/stcchannel.h>

/// What the window shows from a stop to the next first picture.
enum NEXUS_VideoDecoderChannelChangeMode {
    NEXUS_VideoDecoderChannelChangeMode_eMute = 0,
    NEXUS_VideoDecoderChannelChangeMode_eHoldUntilFirstPicture = 2,
};

struct NEXUS_VideoDecoderSettings {
    NEXUS_VideoDecoderChannelChangeMode channelChangeMode =
        NEXUS_VideoDecoderChannelChangeMode_eHoldUntilFirstPicture;
    /// Once after each start, when the status gets its first time stamp.
    NEXUS_CallbackDesc firstPtsPassed = {};
    /// The picture shown is the first, or differs in size or shape from the one before.
    NEXUS_CallbackDesc streamChanged = {};
    /// Keeps the caption data of each picture, from the moment when the picture is due.
    bool userDataEnabled = false;
    NEXUS_CallbackDesc userDataReady = {};
};

/// Begins each record of user data.
struct NEXUS_UserDataHeader {
    /// Of header, payload and padding.
    uint32_t blockSize = 0;
    uint32_t pts = 0;
    uint32_t reserved[7] = {};
    uint32_t payloadSize = 0;
};

struct NEXUS_SimpleVideoDecoderStartSettings {
    NEXUS_PidChannelHandle pidChannel = nullptr;
    NEXUS_VideoCodec codec = NEXUS_VideoCodec_eMpeg2;
    NEXUS_StcChannelHandle stcChannel = nullptr;
    /// Paces pictures that have no time stamps.
    NEXUS_VideoFrameRate frameRate = NEXUS_VideoFrameRate_eUnknown;
};

struct NEXUS_VideoDecoderStatus {
    bool started = false;
    struct {
        unsigned width = 0;
        unsigned height = 0;
    } source, display; ///< As coded, and in square pixels.
    NEXUS_AspectRatio aspectRatio = NEXUS_AspectRatio_eUnknown;
    /// Of the picture shown, in 45 kHz units; 0 from a start or a seek to the picture that it asked for.
    uint32_t pts = 0;
    /// Their ratio tells how full it is: 0 only when the decoder has run dry, and else at least 2 %.
    unsigned fifoDepth = 0;
    unsigned fifoSize = 0;
    uint64_t numBytesDecoded = 0;
    unsigned numDisplayed = 0;
    unsigned numDropped = 0;
    /// It has had much of its track, or all, and could make nothing of it.
    bool undecodable = false;
};

constexpr unsigned NEXUS_NORMAL_DECODE_RATE = 1000;

/// Kept for its caller: the pace is set by the playback or the playpump alone.
struct NEXUS_DecoderTrickState {
    unsigned rate = NEXUS_NORMAL_DECODE_RATE;
    bool stcTrickEnabled = false;
};
using NEXUS_VideoDecoderTrickState = NEXUS_DecoderTrickState;

/// Null while somebody else holds it.
NEXUS_SimpleVideoDecoderHandle NEXUS_SimpleVideoDecoder_Acquire(unsigned index);
/// Stops it and clears the window.
void NEXUS_SimpleVideoDecoder_Release(NEXUS_SimpleVideoDecoderHandle decoder);

void NEXUS_SimpleVideoDecoder_GetSettings(NEXUS_SimpleVideoDecoderHandle decoder,
                                          NEXUS_VideoDecoderSettings *settings);
NEXUS_Error NEXUS_SimpleVideoDecoder_SetSettings(NEXUS_SimpleVideoDecoderHandle decoder,
                                                 const NEXUS_VideoDecoderSettings *settings);

void NEXUS_SimpleVideoDecoder_GetDefaultStartSettings(NEXUS_SimpleVideoDecoderStartSettings *settings);
/// Fails for a codec that the chip lacks. A decoder that runs already is stopped first.
NEXUS_Error NEXUS_SimpleVideoDecoder_Start(NEXUS_SimpleVideoDecoderHandle decoder,
                                           const NEXUS_SimpleVideoDecoderStartSettings *settings);
void NEXUS_SimpleVideoDecoder_Stop(NEXUS_SimpleVideoDecoderHandle decoder);
/// Stops it and clears the window, whatever the channel-change mode.
void NEXUS_SimpleVideoDecoder_StopAndFree(NEXUS_SimpleVideoDecoderHandle decoder);

NEXUS_Error NEXUS_SimpleVideoDecoder_GetStatus(NEXUS_SimpleVideoDecoderHandle decoder,
                                               NEXUS_VideoDecoderStatus *status);
void NEXUS_SimpleVideoDecoder_GetTrickState(NEXUS_SimpleVideoDecoderHandle decoder,
                                            NEXUS_VideoDecoderTrickState *state);
NEXUS_Error NEXUS_SimpleVideoDecoder_SetTrickState(NEXUS_SimpleVideoDecoderHandle decoder,
                                                   const NEXUS_VideoDecoderTrickState *state);

/// Takes as many whole records as fit; none is longer than 512 bytes.
NEXUS_Error NEXUS_SimpleVideoDecoder_ReadUserDataBuffer(NEXUS_SimpleVideoDecoderHandle decoder, void *buffer,
                                                        unsigned capacity, unsigned *bytesRead);

/// The standard rate next to this one, given in thousandths of a frame per second; unknown when none is near.
NEXUS_VideoFrameRate NEXUS_LookupFrameRate(unsigned milliFramesPerSecond);
