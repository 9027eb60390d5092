#include <nexus/hdmioutput.h>

#include "calls/fixtures.h"
#include "calls/hostobject.h"

using namespace velmo::nexus;

namespace {

constexpr int widescreen = 2;

struct VideoConnector : Object {};

struct HdmiOutput : HostObject {
    HdmiOutput()
    {
        watching = board->registers.observe([this](const Registers &registers) {
            const unsigned count = registers.hdmi.sink.hotplugCount;
            if (std::exchange(hotplugCount, count) != count)
                hotplug.fire();
        });
    }

    const NEXUS_VideoOutputHandle connector =
        handles::add<NEXUS_VideoOutputHandle>(std::make_shared<VideoConnector>());
    Callback hotplug{*this};
    unsigned hotplugCount = 0;
    Subscription watching;
};

/// Nothing for a wrong handle, or while the sink can't be read.
std::optional<HdmiSink> readSink(NEXUS_HdmiOutputHandle handle)
{
    const auto output = handles::find<HdmiOutput>(handle);
    if (!output)
        return std::nullopt;
    const HdmiSink sink = output->board->registers.get().hdmi.sink;
    return sink.unreadable ? std::nullopt : std::optional(sink);
}

NEXUS_HdmiOutputStatus statusOf(const HdmiSink &sink)
{
    NEXUS_HdmiOutputStatus status;
    status.connected = true;
    status.rxPowered = sink.powered;
    status.hdmiDevice = !sink.dvi;
    std::strcpy(status.monitorName, "Simulated TV");
    status.monitorRange = {24, 60, 15, 68, 150, 0};
    status.aspectRatio = widescreen;

    uint16_t structures = 0;
    for (const NEXUS_Hdmi3DStructure structure : sink.structures)
        structures |= 1 << structure;
    for (const NEXUS_VideoFormat format : sink.formats) {
        status.videoFormatSupported[format] = true;
        if (format != NEXUS_VideoFormat_e480p && !sink.dvi)
            status.hdmi3DFormatsSupported[format] = structures;
        if (areaOf(format).width > areaOf(status.preferredVideoFormat).width)
            status.preferredVideoFormat = format;
    }

    if (!sink.dvi) {
        for (const unsigned codec : sink.audioCodecs)
            status.audioCodecSupported[codec] = true;
        status.maxAudioPcmChannels = status.audioChannelCount = 2;
        status.audioSamplingRate = 48000;
        status.audioSamplingSize = 16;
    }
    return status;
}

} // namespace

NEXUS_HdmiOutputHandle velmo::nexus::makeHdmiOutput()
{
    return handles::add<NEXUS_HdmiOutputHandle>(std::make_shared<HdmiOutput>());
}

bool velmo::nexus::isHdmiConnector(NEXUS_VideoOutputHandle output)
{
    return handles::find<VideoConnector>(output) != nullptr;
}

void NEXUS_HdmiOutput_GetSettings(NEXUS_HdmiOutputHandle handle, NEXUS_HdmiOutputSettings *settings)
{
    const auto output = handles::find<HdmiOutput>(handle);
    *settings = {output ? output->hotplug.get() : NEXUS_CallbackDesc()};
}

NEXUS_Error NEXUS_HdmiOutput_SetSettings(NEXUS_HdmiOutputHandle handle,
                                         const NEXUS_HdmiOutputSettings *settings)
{
    const auto output = handles::find<HdmiOutput>(handle);
    if (!output)
        return NEXUS_INVALID_PARAMETER;
    if (output->hotplug.set(settings->hotplugCallback) && output->board->registers.get().hdmi.sink.connected)
        output->hotplug.fire();
    return NEXUS_SUCCESS;
}

NEXUS_VideoOutputHandle NEXUS_HdmiOutput_GetVideoConnector(NEXUS_HdmiOutputHandle handle)
{
    const auto output = handles::find<HdmiOutput>(handle);
    return output ? output->connector : nullptr;
}

NEXUS_Error NEXUS_HdmiOutput_SetAVMute(NEXUS_HdmiOutputHandle output, bool mute)
{
    return writeRegisters<HdmiOutput>(output, [&](Registers &registers) {
        registers.hdmi.avMute = mute;
        return true;
    });
}

NEXUS_Error NEXUS_HdmiOutput_GetStatus(NEXUS_HdmiOutputHandle output, NEXUS_HdmiOutputStatus *status)
{
    const auto sink = readSink(output);
    *status = sink && sink->connected ? statusOf(*sink) : NEXUS_HdmiOutputStatus();
    return sink ? NEXUS_SUCCESS : NEXUS_NOT_AVAILABLE;
}

NEXUS_Error NEXUS_HdmiOutput_GetBasicEdidData(NEXUS_HdmiOutputHandle output,
                                              NEXUS_HdmiOutputBasicEdidData *data)
{
    const auto sink = readSink(output);
    if (!sink || !sink->connected)
        return NEXUS_NOT_AVAILABLE;
    // Version 1.3, of a 46-inch set from the first week of 2012.
    *data = {1, 3, {0x4d, 0x2d}, {0, 1}, {0, 0, 0, 1}, 1, 22, 102, 57};
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_HdmiOutput_GetAviInfoFrame(NEXUS_HdmiOutputHandle output, NEXUS_HdmiAviInfoFrame *frame)
{
    return readRegisters<HdmiOutput>(output, frame, [](const Registers &registers) {
        constexpr int bt601 = 1, bt709 = 2, sameAsPicture = 8;
        NEXUS_HdmiAviInfoFrame sent;
        sent.colorimetry = registers.display.format == NEXUS_VideoFormat_e480p ? bt601 : bt709;
        sent.pictureAspectRatio = widescreen;
        sent.activeFormatAspectRatio = sameAsPicture;
        return sent;
    });
}

NEXUS_Error NEXUS_HdmiOutput_GetVendorSpecificInfoFrame(NEXUS_HdmiOutputHandle output,
                                                        NEXUS_HdmiVendorSpecificInfoFrame *frame)
{
    return readRegisters<HdmiOutput>(output, frame,
                                     [](const Registers &registers) { return registers.hdmi.infoFrame; });
}

NEXUS_Error NEXUS_HdmiOutput_SetVendorSpecificInfoFrame(NEXUS_HdmiOutputHandle output,
                                                        const NEXUS_HdmiVendorSpecificInfoFrame *frame)
{
    return writeRegisters<HdmiOutput>(output, [&](Registers &registers) {
        registers.hdmi.infoFrame = *frame;
        return true;
    });
}
