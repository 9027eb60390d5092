#pragma once

/// The HDMI output and the television at its other end. The handle comes from
/// NEXUS_Platform_GetConfiguration. Host process only.

#include <nexus/types.h>

struct NEXUS_HdmiOutputSettings {
    /// Runs when the sink changes, and once after it was installed while a sink is connected.
    NEXUS_CallbackDesc hotplugCallback;
};

void NEXUS_HdmiOutput_GetSettings(NEXUS_HdmiOutputHandle output, NEXUS_HdmiOutputSettings *settings);
NEXUS_Error NEXUS_HdmiOutput_SetSettings(NEXUS_HdmiOutputHandle output,
                                         const NEXUS_HdmiOutputSettings *settings);
NEXUS_VideoOutputHandle NEXUS_HdmiOutput_GetVideoConnector(NEXUS_HdmiOutputHandle output);
NEXUS_AudioOutputHandle NEXUS_HdmiOutput_GetAudioConnector(NEXUS_HdmiOutputHandle output);
NEXUS_Error NEXUS_HdmiOutput_SetAVMute(NEXUS_HdmiOutputHandle output, bool mute);

/// The 3D_Structure values of HDMI 1.4a, which are also the bit numbers of its 3D_Structure_ALL mask.
enum NEXUS_Hdmi3DStructure : int {
    NEXUS_Hdmi3DStructure_eFramePacking = 0,
    NEXUS_Hdmi3DStructure_eSideBySideFull = 3,
    NEXUS_Hdmi3DStructure_eTopAndBottom = 6,
    NEXUS_Hdmi3DStructure_eSideBySideHalf = 8
};

/// Without a sink, all of it is zero.
struct NEXUS_HdmiOutputStatus {
    bool connected = false;
    bool rxPowered = false;
    /// False for a DVI device.
    bool hdmiDevice = false;
    bool videoFormatSupported[NEXUS_VideoFormat_eMax] = {};
    /// For each format, a mask of NEXUS_Hdmi3DStructure bits.
    uint16_t hdmi3DFormatsSupported[NEXUS_VideoFormat_eMax] = {};
    bool audioCodecSupported[NEXUS_MAX_AUDIO_CODECS] = {};
    char monitorName[14] = {};
    struct {
        int minVertical = 0;
        int maxVertical = 0;
        int minHorizontal = 0;
        int maxHorizontal = 0;
        int maxPixelClock = 0;
        int secondaryTiming = 0;
    } monitorRange;
    NEXUS_VideoFormat preferredVideoFormat = NEXUS_VideoFormat_eUnknown;
    int maxAudioPcmChannels = 0;
    int aspectRatio = 0;
    int colorSpace = 0;
    int audioSamplingRate = 0;
    int audioSamplingSize = 0;
    int audioChannelCount = 0;
    /// In milliseconds.
    struct {
        int videoLatency = 0;
        int audioLatency = 0;
        int interlacedAudioLatency = 0;
        int interlacedVideoLatency = 0;
    } autoLipsyncInfo;
};

NEXUS_Error NEXUS_HdmiOutput_GetStatus(NEXUS_HdmiOutputHandle output, NEXUS_HdmiOutputStatus *status);

struct NEXUS_HdmiOutputBasicEdidData {
    uint8_t version = 0;
    uint8_t revision = 0;
    uint8_t vendorId[2] = {};
    uint8_t productId[2] = {};
    uint8_t serialNumber[4] = {};
    uint8_t manufacturedWeek = 0;
    /// Since 1990.
    uint8_t manufacturedYear = 0;
    /// In centimetres.
    uint8_t maxHorizontalSize = 0;
    uint8_t maxVerticalSize = 0;
};

/// Fails without a sink.
NEXUS_Error NEXUS_HdmiOutput_GetBasicEdidData(NEXUS_HdmiOutputHandle output,
                                              NEXUS_HdmiOutputBasicEdidData *data);

struct NEXUS_HdmiAviInfoFrame {
    bool overrideDefaults = false;
    int colorSpace = 0;
    int colorimetry = 0;
    int extendedColorimetry = 0;
    int pictureAspectRatio = 0;
    int activeFormatAspectRatio = 0;
    int scaling = 0;
    int topBarEndLine = 0;
    int bottomBarStartLine = 0;
    int leftBarEndPixel = 0;
    int rightBarEndPixel = 0;
};

NEXUS_Error NEXUS_HdmiOutput_GetAviInfoFrame(NEXUS_HdmiOutputHandle output, NEXUS_HdmiAviInfoFrame *frame);

enum NEXUS_HdmiVideoFormat : int { NEXUS_HdmiVideoFormat_eNone = 0, NEXUS_HdmiVideoFormat_e3D = 2 };

struct NEXUS_HdmiVendorSpecificInfoFrame {
    NEXUS_HdmiVideoFormat hdmiVideoFormat = NEXUS_HdmiVideoFormat_eNone;
    NEXUS_Hdmi3DStructure structure3D = NEXUS_Hdmi3DStructure_eFramePacking;
};

NEXUS_Error NEXUS_HdmiOutput_GetVendorSpecificInfoFrame(NEXUS_HdmiOutputHandle output,
                                                        NEXUS_HdmiVendorSpecificInfoFrame *frame);
NEXUS_Error NEXUS_HdmiOutput_SetVendorSpecificInfoFrame(NEXUS_HdmiOutputHandle output,
                                                        const NEXUS_HdmiVendorSpecificInfoFrame *frame);
