#pragma once

/// The simple audio decoder, which decodes a PID channel into the mixer, mixed down to stereo.
/// One holder at a time, among all processes; it is free again when its holder ends.

#include <nexus/videodecoder.h>

struct NEXUS_SimpleAudioDecoderSettings {
    struct {
        /// In 45 kHz units: how long sound is held back against a network's jitter. Pictures wait with it.
        uint32_t ptsOffset = 0;
    } primary;
};

enum NEXUS_SimpleAudioDecoderSelector {
    NEXUS_SimpleAudioDecoderSelector_ePrimary = 0,
    NEXUS_SimpleAudioDecoderSelector_eSecondary = 1,
};

struct NEXUS_AudioDecoderCodecSettings {
    NEXUS_AudioCodec codec = NEXUS_AudioCodec_eUnknown;
    /// For DTS passed on undecoded, which a PC never does.
    bool littleEndian = false;
};

struct NEXUS_SimpleAudioDecoderStartSettings {
    NEXUS_PidChannelHandle pidChannel = nullptr;
    NEXUS_AudioCodec codec = NEXUS_AudioCodec_eAc3;
    NEXUS_StcChannelHandle stcChannel = nullptr;
};

struct NEXUS_AudioDecoderStatus {
    bool started = false;
    unsigned sampleRate = 0;
    /// Of the sound heard, in 45 kHz units; 0 from a start or a seek until it is ready to play.
    uint32_t pts = 0;
    /// Their ratio tells how full it is: 0 only when the decoder has run dry, and else at least 2 %.
    unsigned fifoDepth = 0;
    unsigned fifoSize = 0;
    uint64_t numBytesDecoded = 0;
    /// It has had much of its track, or all, and could make nothing of it.
    bool undecodable = false;
};

using NEXUS_AudioDecoderTrickState = NEXUS_DecoderTrickState;

/// Null while somebody else holds it.
NEXUS_SimpleAudioDecoderHandle NEXUS_SimpleAudioDecoder_Acquire(unsigned index);
void NEXUS_SimpleAudioDecoder_Release(NEXUS_SimpleAudioDecoderHandle decoder);

void NEXUS_SimpleAudioDecoder_GetSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                          NEXUS_SimpleAudioDecoderSettings *settings);
NEXUS_Error NEXUS_SimpleAudioDecoder_SetSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                                 const NEXUS_SimpleAudioDecoderSettings *settings);
void NEXUS_SimpleAudioDecoder_GetCodecSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                               NEXUS_SimpleAudioDecoderSelector selector,
                                               NEXUS_AudioCodec codec,
                                               NEXUS_AudioDecoderCodecSettings *settings);
NEXUS_Error NEXUS_SimpleAudioDecoder_SetCodecSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                                      NEXUS_SimpleAudioDecoderSelector selector,
                                                      const NEXUS_AudioDecoderCodecSettings *settings);

void NEXUS_SimpleAudioDecoder_GetDefaultStartSettings(NEXUS_SimpleAudioDecoderStartSettings *settings);
/// Fails for a codec that the chip lacks. A decoder that runs already is stopped first.
NEXUS_Error NEXUS_SimpleAudioDecoder_Start(NEXUS_SimpleAudioDecoderHandle decoder,
                                           const NEXUS_SimpleAudioDecoderStartSettings *settings);
void NEXUS_SimpleAudioDecoder_Stop(NEXUS_SimpleAudioDecoderHandle decoder);

NEXUS_Error NEXUS_SimpleAudioDecoder_GetStatus(NEXUS_SimpleAudioDecoderHandle decoder,
                                               NEXUS_AudioDecoderStatus *status);
void NEXUS_SimpleAudioDecoder_GetTrickState(NEXUS_SimpleAudioDecoderHandle decoder,
                                            NEXUS_AudioDecoderTrickState *state);
NEXUS_Error NEXUS_SimpleAudioDecoder_SetTrickState(NEXUS_SimpleAudioDecoderHandle decoder,
                                                   const NEXUS_AudioDecoderTrickState *state);
