#include "sinkreport.h"

#include "log.h"
#include "videoformats.h"

#include <cstring>
#include <initializer_list>

namespace velmo {

namespace {

void logStatus(const NEXUS_HdmiOutputStatus &sink)
{
    const auto &range = sink.monitorRange;
    wqLog(LOG_DEBUG, "### HDMI Status:");
    wqLog(LOG_DEBUG, "Device Type: %s", sink.hdmiDevice ? "HDMI" : "DVI");
    wqLog(LOG_DEBUG, "Monitor Name: %.*s", int(sizeof sink.monitorName), sink.monitorName);
    wqLog(LOG_DEBUG, "Monitor Range: minV %d maxV %d minH %d maxH %d maxPC %d secT %d", range.minVertical,
          range.maxVertical, range.minHorizontal, range.maxHorizontal, range.maxPixelClock,
          range.secondaryTiming);
    wqLog(LOG_DEBUG, "Preferred Video Format: %d", sink.preferredVideoFormat);
    wqLog(LOG_DEBUG, "Max Audio PCM Channels: %d", sink.maxAudioPcmChannels);
    wqLog(LOG_DEBUG, "Aspect Ratio: %d", sink.aspectRatio);
    wqLog(LOG_DEBUG, "Color Space: %d", sink.colorSpace);
    if (sink.maxAudioPcmChannels == 0)
        return;

    const auto &sync = sink.autoLipsyncInfo;
    wqLog(LOG_DEBUG, "Audio Sampling Rate: %d", sink.audioSamplingRate);
    wqLog(LOG_DEBUG, "Audio Sampling Size: %d", sink.audioSamplingSize);
    wqLog(LOG_DEBUG, "Audio Channel Count: %d", sink.audioChannelCount);
    wqLog(LOG_DEBUG, "Auto Lipsync Info: vL %dms aL %dms iAL %dms iVL %dms", sync.videoLatency,
          sync.audioLatency, sync.interlacedAudioLatency, sync.interlacedVideoLatency);
}

void logFormats(const NEXUS_HdmiOutputStatus &sink)
{
    wqLog(LOG_DEBUG, "### HDMI Resolutions:");
    wqLog(LOG_DEBUG, "    480p: %s", yesNo(sink.videoFormatSupported[NEXUS_VideoFormat_e480p]));
    wqLog(LOG_DEBUG, "    720p: %s", yesNo(sink.videoFormatSupported[NEXUS_VideoFormat_e720p]));
    wqLog(LOG_DEBUG, "    1080p: %s", yesNo(sink.videoFormatSupported[NEXUS_VideoFormat_e1080p]));
    wqLog(LOG_DEBUG, "    1080i: %s", yesNo(sink.videoFormatSupported[NEXUS_VideoFormat_e1080i]));

    constexpr struct {
        NEXUS_Hdmi3DStructure structure;
        const char *name;
    } Structures[] = {
        {NEXUS_Hdmi3DStructure_eFramePacking, "FramePacking"},
        {NEXUS_Hdmi3DStructure_eSideBySideFull, "SbSFull"},
        {NEXUS_Hdmi3DStructure_eSideBySideHalf, "SbSHalf"},
        {NEXUS_Hdmi3DStructure_eTopAndBottom, "TopBottom"},
    };
    wqLog(LOG_DEBUG, "### HDMI 3D Resolutions:");
    for (const NEXUS_VideoFormat format : {NEXUS_VideoFormat_e720p, NEXUS_VideoFormat_e1080p}) {
        const char *heading = getResolutionStr(format);
        const int width = int(std::strlen(heading));
        for (const auto &entry : Structures) {
            wqLog(LOG_DEBUG, "    %*s %s: %d", width, heading, entry.name,
                  supports3d(sink, format, entry.structure));
            heading = "";
        }
    }
}

void logEdid(NEXUS_HdmiOutputHandle hdmi)
{
    NEXUS_HdmiOutputBasicEdidData edid;
    if (NEXUS_HdmiOutput_GetBasicEdidData(hdmi, &edid)) {
        wqLog(LOG_WARNING, "Failed getting HDMI EDID");
        return;
    }
    const uint8_t *serial = edid.serialNumber;
    wqLog(LOG_DEBUG, "### HDMI EDID:");
    wqLog(LOG_DEBUG, "EDID Version: %d.%d", edid.version, edid.revision);
    wqLog(LOG_DEBUG, "Vendor ID: %d%d", edid.vendorId[0], edid.vendorId[1]);
    wqLog(LOG_DEBUG, "Product ID: %d%d", edid.productId[0], edid.productId[1]);
    wqLog(LOG_DEBUG, "Serial Number: %d%d%d%d", serial[0], serial[1], serial[2], serial[3]);
    wqLog(LOG_DEBUG, "Manufactured: %d wk %d", 1990 + edid.manufacturedYear, edid.manufacturedWeek);
    wqLog(LOG_DEBUG, "Maximal Size: %dx%d", edid.maxHorizontalSize, edid.maxVerticalSize);
}

void logAviInfoFrame(NEXUS_HdmiOutputHandle hdmi)
{
    NEXUS_HdmiAviInfoFrame frame;
    if (NEXUS_HdmiOutput_GetAviInfoFrame(hdmi, &frame)) {
        wqLog(LOG_WARNING, "Failed getting HDMI AviInfoFrame");
        return;
    }
    wqLog(LOG_DEBUG, "### HDMI AviInfoFrame:");
    wqLog(LOG_DEBUG, "Override Defaults: %s", yesNo(frame.overrideDefaults));
    wqLog(LOG_DEBUG, "Color Space: %d", frame.colorSpace);
    wqLog(LOG_DEBUG, "Colorimetry: %d", frame.colorimetry);
    wqLog(LOG_DEBUG, "Extentended Colorimetry: %d", frame.extendedColorimetry);
    wqLog(LOG_DEBUG, "Picture Aspect Ratio: %d", frame.pictureAspectRatio);
    wqLog(LOG_DEBUG, "Active Format Aspect Ratio: %d", frame.activeFormatAspectRatio);
    wqLog(LOG_DEBUG, "Scaling: %d", frame.scaling);
    wqLog(LOG_DEBUG, "Top Bar End Line Number: %d", frame.topBarEndLine);
    wqLog(LOG_DEBUG, "Bottom Bar Start Line Number: %d", frame.bottomBarStartLine);
    wqLog(LOG_DEBUG, "Left Bar End Pixel Number: %d", frame.leftBarEndPixel);
    wqLog(LOG_DEBUG, "Right Bar End Pixel Number: %d", frame.rightBarEndPixel);
}

} // namespace

void logSink(NEXUS_HdmiOutputHandle hdmi, const NEXUS_HdmiOutputStatus &sink)
{
    logStatus(sink);
    logFormats(sink);
    logEdid(hdmi);
    logAviInfoFrame(hdmi);
}

} // namespace velmo
