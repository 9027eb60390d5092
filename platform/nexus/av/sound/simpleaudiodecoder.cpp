/*
 * Maps the C interface of the simple audio decoder onto AudioDecoder objects behind handles.
 * Acquire claims the decoder and registers the object; the other calls look it up by handle and
 * run a lambda on it, and release closes it. Settings, codec settings and trick state are plain
 * fields that are stored and read back here, while start, stop and status go to the decoder's own
 * methods.
 */
#include <nexus/audiodecoder.h>

#include "avhost/decodernames.h"
#include "sound/audiodecoder.h"

using namespace velmo::nexus;

NEXUS_SimpleAudioDecoderHandle NEXUS_SimpleAudioDecoder_Acquire(unsigned index)
{
    const auto decoder = AudioDecoder::acquire(index);
    // Null when the decoder can't be had, for instance because somebody else holds it; then
    // nothing is registered.
    return decoder ? handles::add<NEXUS_SimpleAudioDecoderHandle>(decoder) : nullptr;
}

void NEXUS_SimpleAudioDecoder_Release(NEXUS_SimpleAudioDecoderHandle decoder)
{
    handles::close<AudioDecoder>(decoder);
}

void NEXUS_SimpleAudioDecoder_GetSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                          NEXUS_SimpleAudioDecoderSettings *settings)
{
    *settings = {};
    with<AudioDecoder>(decoder, [&](AudioDecoder &self) { *settings = self.settings; });
}

NEXUS_Error NEXUS_SimpleAudioDecoder_SetSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                                 const NEXUS_SimpleAudioDecoderSettings *settings)
{
    // A new PTS offset counts from the next time that the decoder works out its reserve, which
    // reads this field.
    return with<AudioDecoder>(decoder, [&](AudioDecoder &self) { self.settings = *settings; });
}

void NEXUS_SimpleAudioDecoder_GetCodecSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                               NEXUS_SimpleAudioDecoderSelector selector,
                                               NEXUS_AudioCodec codec,
                                               NEXUS_AudioDecoderCodecSettings *settings)
{
    *settings = {};
    // A pair that was never set gets a fresh entry in the map just by being asked for.
    with<AudioDecoder>(decoder, [&](AudioDecoder &self) {
        *settings = self.codecSettings[{selector, codec}];
    });
    // Such a fresh entry doesn't know its codec, and the setter takes its key from this field;
    // filled in, the result can be changed and passed straight back.
    settings->codec = codec;
}

NEXUS_Error NEXUS_SimpleAudioDecoder_SetCodecSettings(NEXUS_SimpleAudioDecoderHandle decoder,
                                                      NEXUS_SimpleAudioDecoderSelector selector,
                                                      const NEXUS_AudioDecoderCodecSettings *settings)
{
    return with<AudioDecoder>(decoder, [&](AudioDecoder &self) {
        // The selector is part of the key, so one codec can have different settings under each
        // selector.
        self.codecSettings[{selector, settings->codec}] = *settings;
    });
}

void NEXUS_SimpleAudioDecoder_GetDefaultStartSettings(NEXUS_SimpleAudioDecoderStartSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_SimpleAudioDecoder_Start(NEXUS_SimpleAudioDecoderHandle decoder,
                                           const NEXUS_SimpleAudioDecoderStartSettings *settings)
{
    return with<AudioDecoder>(decoder, [&](AudioDecoder &self) {
        // Whatever start returns goes back to the caller.
        return self.start(settings->pidChannel, settings->stcChannel, audioDecoderName(settings->codec));
    });
}

void NEXUS_SimpleAudioDecoder_Stop(NEXUS_SimpleAudioDecoderHandle decoder)
{
    with<AudioDecoder>(decoder, [](AudioDecoder &self) { self.stop(); });
}

NEXUS_Error NEXUS_SimpleAudioDecoder_GetStatus(NEXUS_SimpleAudioDecoderHandle decoder,
                                               NEXUS_AudioDecoderStatus *status)
{
    return with<AudioDecoder>(decoder, [&](AudioDecoder &self) { *status = self.status(); });
}

void NEXUS_SimpleAudioDecoder_GetTrickState(NEXUS_SimpleAudioDecoderHandle decoder,
                                            NEXUS_AudioDecoderTrickState *state)
{
    *state = {};
    with<AudioDecoder>(decoder, [&](AudioDecoder &self) { *state = self.trickState; });
}

NEXUS_Error NEXUS_SimpleAudioDecoder_SetTrickState(NEXUS_SimpleAudioDecoderHandle decoder,
                                                   const NEXUS_AudioDecoderTrickState *state)
{
    return with<AudioDecoder>(decoder, [&](AudioDecoder &self) { self.trickState = *state; });
}
