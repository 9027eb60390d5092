/*
 * Offers the simple video decoder as C functions that find the VideoDecoder behind a handle and
 * work on it. Settings and trick state are stored in that object; a start hands it the frame time,
 * the channels and the name of the codec. One table of frame rates serves both to tell how long a
 * frame lasts and to recognise a rate given as a number.
 */
#include <nexus/videodecoder.h>

#include "avhost/decodernames.h"
#include "video/videodecoder.h"

using namespace velmo::nexus;

namespace {

constexpr struct {
    NEXUS_VideoFrameRate rate;
    unsigned milliFramesPerSecond;
} frameRates[] = {
    {NEXUS_VideoFrameRate_e23_976, 23976}, {NEXUS_VideoFrameRate_e24, 24000},
    {NEXUS_VideoFrameRate_e25, 25000},     {NEXUS_VideoFrameRate_e29_97, 29970},
    {NEXUS_VideoFrameRate_e30, 30000},     {NEXUS_VideoFrameRate_e50, 50000},
    {NEXUS_VideoFrameRate_e59_94, 59940},  {NEXUS_VideoFrameRate_e60, 60000},
};

// The table counts the frames in a thousand seconds, so 25000 makes 40 ms a frame. A rate that is
// not in the table is taken as 29.97, which is in it, so the recursion ends after one step.
Micros frameTimeOf(NEXUS_VideoFrameRate rate)
{
    for (const auto &each : frameRates)
        if (each.rate == rate)
            return Micros(1000s) / each.milliFramesPerSecond;
    return frameTimeOf(NEXUS_VideoFrameRate_e29_97);
}

void stop(NEXUS_SimpleVideoDecoderHandle decoder, bool clear)
{
    with<VideoDecoder>(decoder, [=](VideoDecoder &self) {
        self.stop();
        // Otherwise the last picture stays on the screen after the stop.
        if (clear || self.settings.channelChangeMode == NEXUS_VideoDecoderChannelChangeMode_eMute)
            self.clear();
    });
    if (const auto self = handles::find<VideoDecoder>(decoder))
        self->firstPtsPassed.cancel();
}

} // namespace

NEXUS_VideoFrameRate NEXUS_LookupFrameRate(unsigned milliFramesPerSecond)
{
    // The ranges cannot overlap: 23965 to 23987 is taken as 23.976 and 23989 to 24011 as 24, while
    // 23988 is unknown. The signed type lets the difference fall below zero before std::abs.
    constexpr int64_t tolerance = 11; // less than half of what parts 23.976 from 24
    for (const auto &each : frameRates)
        if (std::abs(int64_t(each.milliFramesPerSecond) - milliFramesPerSecond) <= tolerance)
            return each.rate;
    return NEXUS_VideoFrameRate_eUnknown;
}

NEXUS_SimpleVideoDecoderHandle NEXUS_SimpleVideoDecoder_Acquire(unsigned index)
{
    const auto decoder = VideoDecoder::acquire(index);
    return decoder ? handles::add<NEXUS_SimpleVideoDecoderHandle>(decoder) : nullptr;
}

void NEXUS_SimpleVideoDecoder_Release(NEXUS_SimpleVideoDecoderHandle decoder)
{
    handles::close<VideoDecoder>(decoder);
}

void NEXUS_SimpleVideoDecoder_GetSettings(NEXUS_SimpleVideoDecoderHandle decoder,
                                          NEXUS_VideoDecoderSettings *settings)
{
    *settings = {};
    // The defaults are already filled in, and remain should the lambda not run.
    with<VideoDecoder>(decoder, [&](VideoDecoder &self) { *settings = self.settings; });
}

NEXUS_Error NEXUS_SimpleVideoDecoder_SetSettings(NEXUS_SimpleVideoDecoderHandle decoder,
                                                 const NEXUS_VideoDecoderSettings *settings)
{
    // Callbacks are fired from objects of their own and not from the stored settings, so both have
    // to be brought up to date.
    if (const auto self = handles::find<VideoDecoder>(decoder)) {
        self->firstPtsPassed.set(settings->firstPtsPassed);
        self->streamChanged.set(settings->streamChanged);
        self->userDataReady.set(settings->userDataReady);
    }
    return with<VideoDecoder>(decoder, [&](VideoDecoder &self) { self.settings = *settings; });
}

void NEXUS_SimpleVideoDecoder_GetDefaultStartSettings(NEXUS_SimpleVideoDecoderStartSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_SimpleVideoDecoder_Start(NEXUS_SimpleVideoDecoderHandle decoder,
                                           const NEXUS_SimpleVideoDecoderStartSettings *settings)
{
    return with<VideoDecoder>(decoder, [&](VideoDecoder &self) {
        // Set before the start, since begin() builds the PictureMaker with it. It is only a first
        // value, which the stream's decoding stamps may replace.
        self.frameTime = frameTimeOf(settings->frameRate);
        return self.start(settings->pidChannel, settings->stcChannel, videoDecoderName(settings->codec));
    });
}

void NEXUS_SimpleVideoDecoder_Stop(NEXUS_SimpleVideoDecoderHandle decoder)
{
    stop(decoder, false);
}

void NEXUS_SimpleVideoDecoder_StopAndFree(NEXUS_SimpleVideoDecoderHandle decoder)
{
    stop(decoder, true);
}

NEXUS_Error NEXUS_SimpleVideoDecoder_GetStatus(NEXUS_SimpleVideoDecoderHandle decoder,
                                               NEXUS_VideoDecoderStatus *status)
{
    return with<VideoDecoder>(decoder, [&](VideoDecoder &self) { *status = self.status(); });
}

NEXUS_Error NEXUS_SimpleVideoDecoder_ReadUserDataBuffer(NEXUS_SimpleVideoDecoderHandle decoder, void *buffer,
                                                        unsigned capacity, unsigned *bytesRead)
{
    // Zero bytes can mean that nothing waits, but also that the first record is larger than the
    // buffer.
    return with<VideoDecoder>(decoder, [&](VideoDecoder &self) {
        *bytesRead = self.userData.read(static_cast<uint8_t *>(buffer), capacity);
    });
}

void NEXUS_SimpleVideoDecoder_GetTrickState(NEXUS_SimpleVideoDecoderHandle decoder,
                                            NEXUS_VideoDecoderTrickState *state)
{
    *state = {};
    with<VideoDecoder>(decoder, [&](VideoDecoder &self) { *state = self.trickState; });
}

NEXUS_Error NEXUS_SimpleVideoDecoder_SetTrickState(NEXUS_SimpleVideoDecoderHandle decoder,
                                                   const NEXUS_VideoDecoderTrickState *state)
{
    // Replaces the state as a whole, so a caller that wants to change one field has to read the
    // state first.
    return with<VideoDecoder>(decoder, [&](VideoDecoder &self) { self.trickState = *state; });
}
