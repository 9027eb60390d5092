#pragma once

/// How the process that hosts the board wires up decoders, mixer and audio outputs, and offers them to
/// its clients as "simple" decoders and playbacks. A client can acquire only what was created here.
/// All of it lasts until NEXUS_Platform_Uninit.

#include <nexus/codecs.h>
#include <nexus/types.h>

using NEXUS_VideoDecoderHandle = struct NEXUS_VideoDecoder *;
using NEXUS_AudioDecoderHandle = struct NEXUS_AudioDecoder *;
using NEXUS_AudioMixerHandle = struct NEXUS_AudioMixer *;
using NEXUS_AudioPlaybackHandle = struct NEXUS_AudioPlayback *;
using NEXUS_AudioInputHandle = struct NEXUS_AudioInput *;
using NEXUS_SimpleVideoDecoderHandle = struct NEXUS_SimpleVideoDecoder *;
using NEXUS_SimpleAudioDecoderHandle = struct NEXUS_SimpleAudioDecoder *;
using NEXUS_SimpleAudioPlaybackHandle = struct NEXUS_SimpleAudioPlayback *;

// The video decoder; the chip has one.

struct NEXUS_VideoDecoderOpenSettings {
    bool userDataEnabled = false;
};

void NEXUS_VideoDecoder_GetDefaultOpenSettings(NEXUS_VideoDecoderOpenSettings *settings);
NEXUS_VideoDecoderHandle NEXUS_VideoDecoder_Open(unsigned index,
                                                 const NEXUS_VideoDecoderOpenSettings *settings);

struct NEXUS_SimpleVideoDecoderServerSettings {
    NEXUS_VideoDecoderHandle videoDecoder = nullptr;
    NEXUS_VideoWindowHandle window = nullptr;
};

void NEXUS_SimpleVideoDecoder_GetDefaultServerSettings(NEXUS_SimpleVideoDecoderServerSettings *settings);
NEXUS_SimpleVideoDecoderHandle
NEXUS_SimpleVideoDecoder_Create(unsigned index, const NEXUS_SimpleVideoDecoderServerSettings *settings);

// Two audio decoders, a mixer and two PCM playbacks. Their settings may be null.

struct NEXUS_AudioDecoderOpenSettings;
struct NEXUS_AudioMixerSettings;

enum NEXUS_AudioConnectorType {
    NEXUS_AudioConnectorType_eStereo = 0,
    NEXUS_AudioConnectorType_eCompressed = 2,
};

NEXUS_AudioDecoderHandle NEXUS_AudioDecoder_Open(unsigned index,
                                                 const NEXUS_AudioDecoderOpenSettings *settings);
NEXUS_AudioInputHandle NEXUS_AudioDecoder_GetConnector(NEXUS_AudioDecoderHandle decoder,
                                                       NEXUS_AudioConnectorType type);
bool NEXUS_AudioDecoder_IsCodecSupported(NEXUS_AudioDecoderHandle decoder, NEXUS_AudioCodec codec);

NEXUS_AudioMixerHandle NEXUS_AudioMixer_Open(const NEXUS_AudioMixerSettings *settings);
NEXUS_Error NEXUS_AudioMixer_AddInput(NEXUS_AudioMixerHandle mixer, NEXUS_AudioInputHandle input);
NEXUS_AudioInputHandle NEXUS_AudioMixer_GetConnector(NEXUS_AudioMixerHandle mixer);

struct NEXUS_AudioPlaybackOpenSettings {
    NEXUS_HeapHandle heap = nullptr;
};

void NEXUS_AudioPlayback_GetDefaultOpenSettings(NEXUS_AudioPlaybackOpenSettings *settings);
NEXUS_AudioPlaybackHandle NEXUS_AudioPlayback_Open(unsigned index,
                                                   const NEXUS_AudioPlaybackOpenSettings *settings);
NEXUS_AudioInputHandle NEXUS_AudioPlayback_GetConnector(NEXUS_AudioPlaybackHandle playback);

// The outputs. A PC plays what the HDMI output carries.

struct NEXUS_AudioOutputSettings {
    bool muted = false;
};

NEXUS_AudioOutputHandle NEXUS_AudioDac_GetConnector(NEXUS_AudioDacHandle dac);
NEXUS_Error NEXUS_AudioOutput_AddInput(NEXUS_AudioOutputHandle output, NEXUS_AudioInputHandle input);
void NEXUS_AudioOutput_GetSettings(NEXUS_AudioOutputHandle output, NEXUS_AudioOutputSettings *settings);
NEXUS_Error NEXUS_AudioOutput_SetSettings(NEXUS_AudioOutputHandle output,
                                          const NEXUS_AudioOutputSettings *settings);

// What clients acquire.

struct NEXUS_SimpleAudioDecoderServerSettings {
    NEXUS_AudioDecoderHandle primary = nullptr;
    NEXUS_AudioDecoderHandle secondary = nullptr;
    struct {
        NEXUS_HdmiOutputHandle output = nullptr;
        /// What feeds the output while a track of each codec plays. A PC decodes and mixes them all.
        NEXUS_AudioInputHandle input[NEXUS_AudioCodec_eMax] = {};
    } hdmi;
};

void NEXUS_SimpleAudioDecoder_GetDefaultServerSettings(NEXUS_SimpleAudioDecoderServerSettings *settings);
NEXUS_SimpleAudioDecoderHandle
NEXUS_SimpleAudioDecoder_Create(unsigned index, const NEXUS_SimpleAudioDecoderServerSettings *settings);
void NEXUS_SimpleAudioDecoder_GetServerSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                                NEXUS_SimpleAudioDecoderServerSettings *settings);
NEXUS_Error
NEXUS_SimpleAudioDecoder_SetServerSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                           const NEXUS_SimpleAudioDecoderServerSettings *settings);

struct NEXUS_SimpleAudioPlaybackServerSettings {
    NEXUS_SimpleAudioDecoderHandle decoder = nullptr;
    NEXUS_AudioPlaybackHandle playback = nullptr;
};

void NEXUS_SimpleAudioPlayback_GetDefaultServerSettings(NEXUS_SimpleAudioPlaybackServerSettings *settings);
NEXUS_SimpleAudioPlaybackHandle
NEXUS_SimpleAudioPlayback_Create(unsigned index, const NEXUS_SimpleAudioPlaybackServerSettings *settings);
