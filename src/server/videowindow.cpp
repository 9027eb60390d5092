#include "videowindow.h"

#include "display.h"
#include "displaymode.h"
#include "log.h"
#include "videoformats.h"

#include <nexus/avsetup.h>
#include <nexus/videowindow.h>

#include <cmath>
#include <limits>

namespace velmo {

namespace {

NEXUS_VideoWindowHandle g_videoWindow;

NEXUS_VideoWindowSettings windowSettings()
{
    NEXUS_VideoWindowSettings settings;
    NEXUS_VideoWindow_GetSettings(g_videoWindow, &settings);
    return settings;
}

void openVideoDecoder()
{
    NEXUS_VideoDecoderOpenSettings openSettings;
    NEXUS_VideoDecoder_GetDefaultOpenSettings(&openSettings);
    openSettings.userDataEnabled = true;
    const NEXUS_VideoDecoderHandle decoder = NEXUS_VideoDecoder_Open(0, &openSettings);

    wqLog(LOG_DEBUG, "Creating SimpleVideoDecoder.");
    NEXUS_SimpleVideoDecoderServerSettings settings;
    NEXUS_SimpleVideoDecoder_GetDefaultServerSettings(&settings);
    settings.videoDecoder = decoder;
    settings.window = g_videoWindow;
    NEXUS_SimpleVideoDecoder_Create(0, &settings);
    wqLog(LOG_DEBUG, "SimpleVideoDecoder created.");
}

bool operator==(const NEXUS_Rect &a, const NEXUS_Rect &b)
{
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
}

bool compareWindowSettings(const NEXUS_VideoWindowSettings &a, const NEXUS_VideoWindowSettings &b)
{
    const bool same = a.position == b.position && a.clipRect == b.clipRect && a.clipBase == b.clipBase &&
                      a.visible == b.visible;
    wqLog(LOG_DEBUG, "Comparing video window settings - settings are %s", same ? "identical" : "different");
    return same;
}

bool applyPlacement(const NEXUS_VideoWindowSettings &settings)
{
    if (compareWindowSettings(settings, windowSettings()))
        return true;
    const NEXUS_Error error = NEXUS_VideoWindow_SetSettings(g_videoWindow, &settings);
    wqLog(LOG_DEBUG, "NEXUS_VideoWindow_SetSettings result: %d", error);
    return !error;
}

/// False when the value does not fit.
template <typename T>
bool truncateInto(T &target, float value)
{
    value = std::trunc(value);
    if (!(value >= std::numeric_limits<T>::min() && value <= std::numeric_limits<T>::max()))
        return false;
    target = T(value);
    return true;
}

} // namespace

void openVideoWindow()
{
    g_videoWindow = NEXUS_VideoWindow_Open(g_display, 0);
    NEXUS_VideoWindowSettings settings = windowSettings();
    settings.allocateFullScreen = true;
    settings.minimumSourceWidth = 0;
    settings.minimumSourceHeight = 0;
    settings.captureBitsPerPixel = 32;
    NEXUS_VideoWindow_SetSettings(g_videoWindow, &settings);

    NEXUS_VideoWindowScalerSettings scaler;
    NEXUS_VideoWindow_GetScalerSettings(g_videoWindow, &scaler);
    scaler.bandwidthBias = 1;
    scaler.bandwidthDelta = 1000000;
    NEXUS_VideoWindow_SetScalerSettings(g_videoWindow, &scaler);

    openVideoDecoder();
}

void closeVideoWindow()
{
    wqLog(LOG_DEBUG, " -> VideoWindow_Close(g_videoWindow=0x%x)", logId(g_videoWindow));
    NEXUS_VideoWindow_Close(g_videoWindow);
}

bool placeVideoWindow(const VideoPlacement &placement)
{
    const auto scaleInto = [&](NEXUS_Rect &rect, int64_t x, int64_t y, const FrameRect &size) {
        return truncateInto(rect.x, x * placement.scaleX) && truncateInto(rect.y, y * placement.scaleY) &&
               truncateInto(rect.width, size.width * placement.scaleX) &&
               truncateInto(rect.height, size.height * placement.scaleY);
    };
    const FrameRect &picture = placement.picture, &clip = placement.clip;
    NEXUS_VideoWindowSettings settings = windowSettings();
    if (!scaleInto(settings.position, clip.x, clip.y, clip) ||
        !scaleInto(settings.clipRect, int64_t(clip.x) - picture.x, int64_t(clip.y) - picture.y, clip) ||
        !scaleInto(settings.clipBase, 0, 0, picture)) {
        wqLog(LOG_ERR, "Video window rectangle is out of range");
        return false;
    }
    // In 3D the planes hold a picture for each eye, and a small window would lie across both.
    const NEXUS_Rect display = getResolutionGeometry(resolution);
    settings.visible = orientation == NEXUS_VideoOrientation_e2D ||
                       settings.position.width >= display.width || settings.position.height >= display.height;
    return applyPlacement(settings);
}

bool hideVideoWindow()
{
    NEXUS_VideoWindowSettings settings = windowSettings();
    settings.visible = false;
    return applyPlacement(settings);
}

bool configureVideoWindow(bool stretch, bool deinterlace)
{
    wqLog(LOG_DEBUG, "Stretch video window? %s", yesNo(stretch));
    wqLog(LOG_DEBUG, "Deinterlace? %s", yesNo(deinterlace));

    const auto contentMode = stretch ? NEXUS_VideoWindowContentMode_eFull : NEXUS_VideoWindowContentMode_eBox;
    if (NEXUS_VideoWindowSettings settings = windowSettings(); settings.contentMode != contentMode) {
        wqLog(LOG_DEBUG, "Updating video window stretch setting");
        settings.contentMode = contentMode;
        if (const NEXUS_Error error = NEXUS_VideoWindow_SetSettings(g_videoWindow, &settings))
            wqLog(LOG_ERR, "NEXUS_VideoWindow_SetSettings failed. rc %d", error);
    }

    NEXUS_VideoWindowMadSettings mad;
    NEXUS_VideoWindow_GetMadSettings(g_videoWindow, &mad);
    if (mad.deinterlace == deinterlace)
        return true;
    wqLog(LOG_DEBUG, "Updating video window deinterlace setting");
    mad.deinterlace = deinterlace;
    const NEXUS_Error error = NEXUS_VideoWindow_SetMadSettings(g_videoWindow, &mad);
    if (error)
        wqLog(LOG_ERR, "NEXUS_VideoWindow_SetMadSettings failed. rc %d", error);
    return !error;
}

} // namespace velmo
