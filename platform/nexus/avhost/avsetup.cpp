/*
 * Implements the setup calls with which a host opens its audio and video parts and wires them
 * together. Most parts are mere handles whose kind is checked when they are passed on. What has an
 * effect is the creation of the simple decoders and playbacks, which offers a slot in AvHost that
 * a process can then acquire, and the mute setting of the HDMI output, which goes to the board's
 * registers. The order is therefore to open the parts first, and then create the simple ones from
 * them.
 */
#include <nexus/avsetup.h>

#include "avhost/decodernames.h"
#include "board/board.h"
#include "core/handles.h"

#include <nexus/platform.h>

using namespace velmo::nexus;

namespace {

// A PC has one mixer and one speaker however the host wires them, so these parts only vouch for their kind.

struct VideoDecoder : Object {};
struct AudioInput : Object {};

// A part that sound comes out of. Its connector is a separate object with a handle of its own,
// made along with the part, so that asking again gives the same handle.
struct AudioSource : Object {
    const NEXUS_AudioInputHandle connector =
        handles::add<NEXUS_AudioInputHandle>(std::make_shared<AudioInput>());
};
// Has a second connector for compressed sound, distinct from the inherited one.
struct AudioDecoder : AudioSource {
    const NEXUS_AudioInputHandle compressed =
        handles::add<NEXUS_AudioInputHandle>(std::make_shared<AudioInput>());
};
struct AudioMixer : AudioSource {};
struct AudioPlayback : AudioSource {};

// Unlike the other simple parts, this one keeps its server settings, since the host can read and
// replace them later.
struct SimpleAudioDecoder : Object {
    Observed<NEXUS_SimpleAudioDecoderServerSettings> settings;
};

// Makes a part and returns its handle, or null if there is no such unit or no board yet. Callers
// put all their other conditions into `exists`.
template <class Handle, class Kind>
Handle open(bool exists)
{
    return exists && Board::instance() ? handles::add<Handle>(std::make_shared<Kind>()) : nullptr;
}

// Finds the source by its exact kind, so a handle of another kind gives null instead of a
// connector.
template <class Kind>
NEXUS_AudioInputHandle connectorOf(const void *handle)
{
    const auto source = handles::find<Kind>(handle);
    return source ? source->connector : nullptr;
}

// Picks the kind of slot by a pointer to member. It succeeds once for each index, so creating the
// same simple part twice gives null the second time.
bool offer(Slots AvHost::*slots, unsigned index)
{
    const auto board = Board::instance();
    return board && (board->av.*slots).offer(index);
}

/// An audio output goes by the handle of the part that it belongs to.
NEXUS_AudioOutputHandle outputOf(void *part)
{
    // The cast only relabels the pointer, so the output can be compared with, and looked up as,
    // the part itself.
    return handles::findObject(part) ? static_cast<NEXUS_AudioOutputHandle>(part) : nullptr;
}

/// Null unless this is the HDMI output's connector.
std::shared_ptr<Board> boardBehind(NEXUS_AudioOutputHandle output)
{
    NEXUS_PlatformConfiguration configuration;
    NEXUS_Platform_GetConfiguration(&configuration);
    // The first test keeps a null output from matching an HDMI output that has no known handle, as
    // both would be null.
    return output && output == outputOf(configuration.outputs.hdmi[0]) ? Board::instance() : nullptr;
}

} // namespace

void NEXUS_VideoDecoder_GetDefaultOpenSettings(NEXUS_VideoDecoderOpenSettings *settings)
{
    *settings = {};
}

NEXUS_VideoDecoderHandle NEXUS_VideoDecoder_Open(unsigned index, const NEXUS_VideoDecoderOpenSettings *)
{
    // There is one video decoder, so any index but 0 gives null.
    return open<NEXUS_VideoDecoderHandle, VideoDecoder>(index == 0);
}

void NEXUS_SimpleVideoDecoder_GetDefaultServerSettings(NEXUS_SimpleVideoDecoderServerSettings *settings)
{
    *settings = {};
}

NEXUS_SimpleVideoDecoderHandle
NEXUS_SimpleVideoDecoder_Create(unsigned index, const NEXUS_SimpleVideoDecoderServerSettings *settings)
{
    // Checked before the offer: `&&` stops at an incomplete wiring, so a failed call doesn't use
    // up the slot.
    const bool complete = settings && handles::find<VideoDecoder>(settings->videoDecoder) &&
                          handles::findObject(settings->window);
    return open<NEXUS_SimpleVideoDecoderHandle, Object>(complete && offer(&AvHost::videoDecoders, index));
}

NEXUS_AudioDecoderHandle NEXUS_AudioDecoder_Open(unsigned index, const NEXUS_AudioDecoderOpenSettings *)
{
    // Two decoders can be opened, though AvHost has one slot for a simple audio decoder to offer.
    return open<NEXUS_AudioDecoderHandle, AudioDecoder>(index < 2);
}

NEXUS_AudioInputHandle NEXUS_AudioDecoder_GetConnector(NEXUS_AudioDecoderHandle handle,
                                                       NEXUS_AudioConnectorType type)
{
    const auto decoder = handles::find<AudioDecoder>(handle);
    if (!decoder)
        return nullptr;
    // Every type other than compressed gets the ordinary connector.
    return type == NEXUS_AudioConnectorType_eCompressed ? decoder->compressed : decoder->connector;
}

bool NEXUS_AudioDecoder_IsCodecSupported(NEXUS_AudioDecoderHandle decoder, NEXUS_AudioCodec codec)
{
    // The answer comes from the table that names the codecs, so adding a row there also changes
    // what the host is told.
    return handles::find<AudioDecoder>(decoder) && audioDecoderName(codec);
}

NEXUS_AudioMixerHandle NEXUS_AudioMixer_Open(const NEXUS_AudioMixerSettings *)
{
    return open<NEXUS_AudioMixerHandle, AudioMixer>(true);
}

NEXUS_Error NEXUS_AudioMixer_AddInput(NEXUS_AudioMixerHandle mixer, NEXUS_AudioInputHandle input)
{
    // Nothing is recorded about the wiring: the call only checks that both handles are of the
    // right kind.
    return handles::find<AudioMixer>(mixer) && handles::find<AudioInput>(input) ? NEXUS_SUCCESS
                                                                                : NEXUS_INVALID_PARAMETER;
}

NEXUS_AudioInputHandle NEXUS_AudioMixer_GetConnector(NEXUS_AudioMixerHandle mixer)
{
    return connectorOf<AudioMixer>(mixer);
}

void NEXUS_AudioPlayback_GetDefaultOpenSettings(NEXUS_AudioPlaybackOpenSettings *settings)
{
    *settings = {};
}

NEXUS_AudioPlaybackHandle NEXUS_AudioPlayback_Open(unsigned index, const NEXUS_AudioPlaybackOpenSettings *)
{
    // NEXUS_ANY_ID is let through as well, since the part has no number of its own to settle;
    // index 2 gives null.
    return open<NEXUS_AudioPlaybackHandle, AudioPlayback>(index < 2 || index == NEXUS_ANY_ID);
}

NEXUS_AudioInputHandle NEXUS_AudioPlayback_GetConnector(NEXUS_AudioPlaybackHandle playback)
{
    return connectorOf<AudioPlayback>(playback);
}

NEXUS_AudioOutputHandle NEXUS_AudioDac_GetConnector(NEXUS_AudioDacHandle dac)
{
    return outputOf(dac);
}

NEXUS_AudioOutputHandle NEXUS_HdmiOutput_GetAudioConnector(NEXUS_HdmiOutputHandle output)
{
    return outputOf(output);
}

NEXUS_Error NEXUS_AudioOutput_AddInput(NEXUS_AudioOutputHandle output, NEXUS_AudioInputHandle input)
{
    // Any known part will do as the output, because outputOf() hands out the part's own handle.
    return handles::findObject(output) && handles::find<AudioInput>(input) ? NEXUS_SUCCESS
                                                                           : NEXUS_INVALID_PARAMETER;
}

void NEXUS_AudioOutput_GetSettings(NEXUS_AudioOutputHandle output, NEXUS_AudioOutputSettings *settings)
{
    // Outputs other than HDMI read as not muted.
    const auto board = boardBehind(output);
    *settings = {board && board->registers.get().hdmi.audioMuted};
}

NEXUS_Error NEXUS_AudioOutput_SetSettings(NEXUS_AudioOutputHandle output,
                                          const NEXUS_AudioOutputSettings *settings)
{
    const auto board = boardBehind(output);
    if (!board)
        return NEXUS_INVALID_PARAMETER;
    // This is how muting reaches the sound: AvHost observes the registers and passes each change
    // on to the mixer.
    board->registers.update([&](Registers &registers) { registers.hdmi.audioMuted = settings->muted; });
    return NEXUS_SUCCESS;
}

void NEXUS_SimpleAudioDecoder_GetDefaultServerSettings(NEXUS_SimpleAudioDecoderServerSettings *settings)
{
    *settings = {};
}

NEXUS_SimpleAudioDecoderHandle
NEXUS_SimpleAudioDecoder_Create(unsigned index, const NEXUS_SimpleAudioDecoderServerSettings *settings)
{
    const bool complete = settings && handles::find<AudioDecoder>(settings->primary);
    // The slot is offered before the settings are stored just below, so a process may acquire it
    // in between.
    const auto decoder = open<NEXUS_SimpleAudioDecoderHandle, SimpleAudioDecoder>(
        complete && offer(&AvHost::audioDecoders, index));
    // After a failed creation the handle is null, and the call returns before it reads the
    // settings, which may be null then too.
    NEXUS_SimpleAudioDecoder_SetServerSettings(decoder, settings);
    return decoder;
}

void NEXUS_SimpleAudioDecoder_GetServerSettings(NEXUS_SimpleAudioDecoderHandle handle,
                                                NEXUS_SimpleAudioDecoderServerSettings *settings)
{
    // An unknown handle gives empty settings, so the caller's structure is filled in either case.
    const auto decoder = handles::find<SimpleAudioDecoder>(handle);
    *settings = decoder ? decoder->settings.get() : NEXUS_SimpleAudioDecoderServerSettings();
}

NEXUS_Error NEXUS_SimpleAudioDecoder_SetServerSettings(NEXUS_SimpleAudioDecoderHandle handle,
                                                       const NEXUS_SimpleAudioDecoderServerSettings *settings)
{
    const auto decoder = handles::find<SimpleAudioDecoder>(handle);
    if (!decoder)
        return NEXUS_INVALID_PARAMETER;
    decoder->settings.update([&](auto &stored) { stored = *settings; });
    return NEXUS_SUCCESS;
}

void NEXUS_SimpleAudioPlayback_GetDefaultServerSettings(NEXUS_SimpleAudioPlaybackServerSettings *settings)
{
    *settings = {};
}

NEXUS_SimpleAudioPlaybackHandle
NEXUS_SimpleAudioPlayback_Create(unsigned index, const NEXUS_SimpleAudioPlaybackServerSettings *settings)
{
    // Needs a simple audio decoder, not a plain one, so NEXUS_SimpleAudioDecoder_Create() has to
    // come first.
    const bool complete = settings && handles::find<SimpleAudioDecoder>(settings->decoder) &&
                          handles::find<AudioPlayback>(settings->playback);
    return open<NEXUS_SimpleAudioPlaybackHandle, Object>(complete && offer(&AvHost::audioPlaybacks, index));
}
