/*
 * Works out from the raw registers what is really in effect, so that callers needn't combine the
 * flags themselves.
 */
#include "board/registers.h"

namespace velmo::nexus {

Rect areaOf(NEXUS_VideoFormat format)
{
    switch (format) {
    case NEXUS_VideoFormat_e480p:
        return {0, 0, 720, 480};
    case NEXUS_VideoFormat_e720p:
        return {0, 0, 1280, 720};
    case NEXUS_VideoFormat_e1080p:
        return {0, 0, 1920, 1080};
    // 1080i ends here too: a television can list it, but the display can't be set to it.
    default:
        return {};
    }
}

Rect Registers::displayArea() const
{
    return areaOf(display.format);
}

NEXUS_VideoOrientation Registers::orientation() const
{
    const auto &settings = compositor.settings.display[0].display3DSettings;
    return settings.overrideOrientation ? settings.orientation : NEXUS_VideoOrientation_e2D;
}

NEXUS_VideoWindowSettings Registers::windowSettings() const
{
    NEXUS_VideoWindowSettings settings = window.settings;
    // Computed at each call, so an unplaced window follows a change of format.
    if (!window.placed)
        settings.position = {0, 0, uint16_t(displayArea().width), uint16_t(displayArea().height)};
    return settings;
}

bool Registers::showsGraphics() const
{
    const auto &settings = compositor.settings;
    return compositor.open && settings.enabled && settings.display[0].enabled && settings.display[0].display;
}

bool Registers::pictureArrives() const
{
    // Sound asks for less: with the display at 1080p and a sink that takes just 720p,
    // soundArrives() can be true while this is false.
    return display.open && display.hdmiAttached && soundArrives() && hdmi.sink.formats.count(display.format);
}

bool Registers::soundArrives() const
{
    return hdmi.sink.connected && hdmi.sink.powered && !hdmi.avMute;
}

} // namespace velmo::nexus
