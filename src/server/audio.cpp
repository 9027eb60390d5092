/*
 * Builds the sound path and decides, codec by codec, what goes out on HDMI. The primary decoder
 * and the playbacks meet in a mixer that feeds the DAC, while the secondary decoder supplies
 * undecoded streams. A simple audio decoder ties these together, and its settings hold the table
 * of HDMI inputs, indexed by codec. openAudio() has to run first: it creates that decoder with a
 * provisional table, which configureHdmiAudio() then adapts to the connected television.
 */
#include "audio.h"

#include "log.h"
#include "platform.h"

#include <nexus/avsetup.h>
#include <nexus/hdmioutput.h>

#include <algorithm>

namespace velmo {

namespace {

constexpr unsigned PlaybackCount = 2;
constexpr unsigned PlaybackHeap = 7;

/// Until the television has said what it takes, these reach it undecoded.
constexpr NEXUS_AudioCodec PassedThrough[] = {
    NEXUS_AudioCodec_eAacPlus, NEXUS_AudioCodec_eAc3,       NEXUS_AudioCodec_eAc3Plus, NEXUS_AudioCodec_eDts,
    NEXUS_AudioCodec_eDtsHd,   NEXUS_AudioCodec_eDtsLegacy, NEXUS_AudioCodec_eTrueHd,
};

// Serves the log alone; a codec listed here gets no routing from it.
constexpr struct {
    NEXUS_AudioCodec codec;
    const char *name;
} LoggedCodecs[] = {
    {NEXUS_AudioCodec_eAc3, "Dolby Digital"},   {NEXUS_AudioCodec_eAc3Plus, "Dolby Digital Plus"},
    {NEXUS_AudioCodec_eTrueHd, "Dolby TrueHD"}, {NEXUS_AudioCodec_eDts, "DTS"},
    {NEXUS_AudioCodec_eDtsHd, "DTS HD"},
};

// Created by openAudio() and needed by configureHdmiAudio(), which reads and rewrites its
// settings.
NEXUS_SimpleAudioDecoderHandle g_simpleAudioDecoder;

// The decoded sound, in contrast to compressed(), which hands on the stream for the receiver to
// decode.
NEXUS_AudioInputHandle stereo(NEXUS_AudioDecoderHandle decoder)
{
    return NEXUS_AudioDecoder_GetConnector(decoder, NEXUS_AudioConnectorType_eStereo);
}

NEXUS_AudioInputHandle compressed(NEXUS_AudioDecoderHandle decoder)
{
    return NEXUS_AudioDecoder_GetConnector(decoder, NEXUS_AudioConnectorType_eCompressed);
}

// Called once with what the television takes and once with what the primary decoder supports, so
// the two lists in the log can be compared line by line.
template <typename Predicate>
void logCodecs(const char *title, Predicate isSupported)
{
    wqLog(LOG_INFO, "%s", title);
    for (const auto &[codec, name] : LoggedCodecs)
        wqLog(LOG_INFO, "%s: %s", name, isSupported(codec) ? "Supported" : "Unsupported");
}

} // namespace

void openAudio()
{
    wqLog(LOG_DEBUG, "Creating SimpleAudioDecoder.");
    NEXUS_SimpleAudioDecoderServerSettings settings;
    NEXUS_SimpleAudioDecoder_GetDefaultServerSettings(&settings);
    settings.primary = NEXUS_AudioDecoder_Open(0, nullptr);
    settings.secondary = NEXUS_AudioDecoder_Open(1, nullptr);

    const NEXUS_AudioMixerHandle mixer = NEXUS_AudioMixer_Open(nullptr);
    NEXUS_AudioMixer_AddInput(mixer, stereo(settings.primary));
    // Kept until the end of the function, because the simple playbacks that wrap them can't be
    // created before the simple decoder exists.
    NEXUS_AudioPlaybackHandle playbacks[PlaybackCount];
    for (NEXUS_AudioPlaybackHandle &playback : playbacks) {
        NEXUS_AudioPlaybackOpenSettings openSettings;
        NEXUS_AudioPlayback_GetDefaultOpenSettings(&openSettings);
        openSettings.heap = platformConfig.heap[PlaybackHeap];
        playback = NEXUS_AudioPlayback_Open(NEXUS_ANY_ID, &openSettings);
        NEXUS_AudioMixer_AddInput(mixer, NEXUS_AudioPlayback_GetConnector(playback));
    }
    const NEXUS_AudioInputHandle mixed = NEXUS_AudioMixer_GetConnector(mixer);
    NEXUS_AudioOutput_AddInput(NEXUS_AudioDac_GetConnector(platformConfig.outputs.audioDacs[0]), mixed);

    settings.hdmi.output = hdmiOutput();
    // The order matters: every codec first gets the mixed sound, then the entries for the
    // passed-through ones are overwritten. PCM, for example, stays on the mixer.
    std::fill_n(settings.hdmi.input, NEXUS_AudioCodec_eMax, mixed);
    for (const NEXUS_AudioCodec codec : PassedThrough)
        settings.hdmi.input[codec] = compressed(settings.secondary);
    g_simpleAudioDecoder = NEXUS_SimpleAudioDecoder_Create(0, &settings);

    for (unsigned i = 0; i < PlaybackCount; ++i) {
        NEXUS_SimpleAudioPlaybackServerSettings playbackSettings;
        NEXUS_SimpleAudioPlayback_GetDefaultServerSettings(&playbackSettings);
        // Each simple playback refers to the simple decoder, so this loop has to follow its
        // creation. The index is also the number under which the playback is created: 0 or 1.
        playbackSettings.decoder = g_simpleAudioDecoder;
        playbackSettings.playback = playbacks[i];
        NEXUS_SimpleAudioPlayback_Create(i, &playbackSettings);
    }
    wqLog(LOG_DEBUG, "SimpleAudioDecoder created.");
}

void configureHdmiAudio()
{
    wqLog(LOG_INFO, "Configuring audio:");
    NEXUS_HdmiOutputStatus sink;
    // The status is looked at only if the call succeeded. Without a connected television the
    // routing stays as it was.
    if (NEXUS_HdmiOutput_GetStatus(hdmiOutput(), &sink) || !sink.connected) {
        wqLog(LOG_ERR, "Configure audio: unable to get HDMI status.");
        return;
    }
    const auto sinkTakes = [&](NEXUS_AudioCodec codec) { return sink.audioCodecSupported[codec]; };
    logCodecs("### HDMI Audio caps:", sinkTakes);

    NEXUS_SimpleAudioDecoderServerSettings settings;
    // Starts from the current settings, so entries not assigned below, such as the one for Dolby
    // TrueHD, keep their route.
    NEXUS_SimpleAudioDecoder_GetServerSettings(g_simpleAudioDecoder, &settings);
    logCodecs("#### System audio codecs:", [&](NEXUS_AudioCodec codec) {
        return NEXUS_AudioDecoder_IsCodecSupported(settings.primary, codec);
    });

    // The primary decoder turns Dolby Digital Plus into Dolby Digital for a television that has only that.
    NEXUS_AudioInputHandle *input = settings.hdmi.input;
    const bool takesDolbyDigital = sinkTakes(NEXUS_AudioCodec_eAc3);
    // Both Dolby entries start afresh on each call, so nothing remains from a previous television.
    // One that takes only Dolby Digital gets that codec from the secondary decoder and Dolby
    // Digital Plus through the primary. One that takes both gets both from the secondary, and one
    // that takes neither gets decoded stereo.
    input[NEXUS_AudioCodec_eAc3] = stereo(settings.primary);
    input[NEXUS_AudioCodec_eAc3Plus] =
        takesDolbyDigital ? compressed(settings.primary) : stereo(settings.primary);
    for (const auto codec : {NEXUS_AudioCodec_eAc3, NEXUS_AudioCodec_eAc3Plus, NEXUS_AudioCodec_eDts}) {
        if (sinkTakes(codec))
            input[codec] = compressed(settings.secondary);
    }

    wqLog(LOG_DEBUG, "Configuring HDMI audio settings.");
    if (const NEXUS_Error error = NEXUS_SimpleAudioDecoder_SetServerSettings(g_simpleAudioDecoder, &settings))
        wqLog(LOG_WARNING, "HDMI audio settings failed: %d.", error);
}

void muteHdmiAudio(bool mute)
{
    const NEXUS_AudioOutputHandle output = NEXUS_HdmiOutput_GetAudioConnector(hdmiOutput());
    NEXUS_AudioOutputSettings settings;
    // Read first, so that writing back changes nothing but the mute. The DAC is a separate output
    // and isn't affected.
    NEXUS_AudioOutput_GetSettings(output, &settings);
    settings.muted = mute;
    if (const NEXUS_Error error = NEXUS_AudioOutput_SetSettings(output, &settings))
        wqLog(LOG_ERR, "Failed NEXUS_AudioOutput_SetSettings, %d", error);
}

} // namespace velmo
