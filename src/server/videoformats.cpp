#include "videoformats.h"

namespace velmo {

namespace {

VideoFormat lookUp(NEXUS_VideoFormat format)
{
    for (const VideoFormat &entry : VideoFormats) {
        if (entry.format == format)
            return entry;
    }
    return {format, "Unknown", -1, 0, 0};
}

} // namespace

const char *getResolutionStr(NEXUS_VideoFormat format)
{
    return lookUp(format).name;
}

int getResolutionCode(NEXUS_VideoFormat format)
{
    return lookUp(format).code;
}

NEXUS_Rect getResolutionGeometry(NEXUS_VideoFormat format)
{
    const VideoFormat entry = lookUp(format);
    return {0, 0, entry.width, entry.height};
}

const char *getOrientationStr(NEXUS_VideoOrientation orientation)
{
    switch (orientation) {
    case NEXUS_VideoOrientation_e2D:
        return "2D";
    case NEXUS_VideoOrientation_e3D_LeftRight:
        return "3D L/R";
    case NEXUS_VideoOrientation_e3D_OverUnder:
        return "3D O/U";
    }
    return "Unknown";
}

bool supports3d(const NEXUS_HdmiOutputStatus &sink, NEXUS_VideoFormat format, NEXUS_Hdmi3DStructure structure)
{
    return sink.hdmi3DFormatsSupported[format] & (1 << structure);
}

} // namespace velmo
