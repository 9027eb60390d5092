#pragma once

#include "graphics/rect.h"

#include <nexus/hdmioutput.h>
#include <nexus/surfacecompositor.h>
#include <nexus/videowindow.h>

#include <map>
#include <set>

namespace velmo::nexus {

/// The television at the other end of the HDMI cable, as tvctl has set it up.
struct HdmiSink {
    bool connected = true;
    bool powered = true;
    bool dvi = false;
    /// A fault: its status can't be read.
    bool unreadable = false;
    std::set<NEXUS_VideoFormat> formats = {NEXUS_VideoFormat_e480p, NEXUS_VideoFormat_e720p,
                                           NEXUS_VideoFormat_e1080i, NEXUS_VideoFormat_e1080p};
    std::set<NEXUS_Hdmi3DStructure> structures = {NEXUS_Hdmi3DStructure_eTopAndBottom,
                                                  NEXUS_Hdmi3DStructure_eSideBySideHalf};
    /// The compressed sound that it takes besides PCM, as audio codec numbers.
    std::set<unsigned> audioCodecs;
    unsigned hotplugCount = 0;
};

/// All that decides how picture and sound leave the board. The calls only write here; the parts of the
/// board observe it, and are told of every write, also of those that don't concern them.
struct Registers {
    struct {
        bool open = false;
        NEXUS_VideoFormat format = NEXUS_VideoFormat_e720p;
        bool hdmiAttached = false;
        /// A fault, set through tvctl.
        std::set<NEXUS_VideoFormat> refusedFormats;
    } display;

    struct {
        bool open = false;
        /// Until then it fills the display.
        bool placed = false;
        NEXUS_VideoWindowSettings settings;
        NEXUS_VideoWindowScalerSettings scaler;
        NEXUS_VideoWindowMadSettings mad;
    } window;

    struct {
        HdmiSink sink;
        bool avMute = false;
        bool audioMuted = false;
        NEXUS_HdmiVendorSpecificInfoFrame infoFrame;
    } hdmi;

    struct {
        bool open = false;
        NEXUS_SurfaceCompositorSettings settings;
        std::map<unsigned, NEXUS_SurfaceCompositorClientSettings> clients;
    } compositor;

    Rect displayArea() const;
    NEXUS_VideoOrientation orientation() const;
    /// The window's settings as they hold now.
    NEXUS_VideoWindowSettings windowSettings() const;
    bool showsGraphics() const;
    /// Whether what the board sends is seen, and heard, on the television.
    bool pictureArrives() const;
    bool soundArrives() const;
};

/// Empty for a format that the display can't send.
Rect areaOf(NEXUS_VideoFormat format);

} // namespace velmo::nexus
