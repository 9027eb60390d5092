#pragma once

/// The display formats and 3D orientations that the box offers, with their names and codes.

#include <nexus/hdmioutput.h>

namespace velmo {

struct VideoFormat {
    NEXUS_VideoFormat format;
    const char *name;
    /// As requests, the settings file and the command line give it.
    int code;
    uint16_t width;
    uint16_t height;
};

/// The best one first.
inline constexpr VideoFormat VideoFormats[] = {
    {NEXUS_VideoFormat_e1080p, "1080p", 1, 1920, 1080},
    {NEXUS_VideoFormat_e720p, "720p", 0, 1280, 720},
    {NEXUS_VideoFormat_e480p, "480p", 2, 720, 480},
};

const char *getResolutionStr(NEXUS_VideoFormat format);
/// -1 for a format that the box does not offer.
int getResolutionCode(NEXUS_VideoFormat format);
/// The whole display; empty for a format that the box does not offer.
NEXUS_Rect getResolutionGeometry(NEXUS_VideoFormat format);

const char *getOrientationStr(NEXUS_VideoOrientation orientation);

bool supports3d(const NEXUS_HdmiOutputStatus &sink, NEXUS_VideoFormat format,
                NEXUS_Hdmi3DStructure structure);

} // namespace velmo
