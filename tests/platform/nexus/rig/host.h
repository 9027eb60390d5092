#pragma once

#include <nexus/hdmioutput.h>
#include <nexus/inputrouter.h>
#include <nexus/irinput.h>
#include <nexus/surfacecompositor.h>
#include <nexus/videowindow.h>

namespace velmo::test {

/// Hosts the board in this process, with no more set up than a picture needs: display, video window, planes
/// 0 and 1, and the remote's codes passed on to input client 0. Throws when there is a board already.
struct Host {
    explicit Host(NEXUS_VideoFormat format = NEXUS_VideoFormat_e720p);
    ~Host();

    NEXUS_Error setFormat(NEXUS_VideoFormat format) const;
    void setOrientation(NEXUS_VideoOrientation orientation) const;

    template <class Change>
    void changeCompositor(Change change) const
    {
        NEXUS_SurfaceCompositorSettings settings;
        NEXUS_SurfaceCompositor_GetSettings(compositor, &settings);
        change(settings);
        NEXUS_SurfaceCompositor_SetSettings(compositor, &settings);
    }

    template <class Change>
    void changePlane(unsigned id, Change change) const
    {
        NEXUS_SurfaceCompositorClientSettings settings;
        NEXUS_SurfaceCompositor_GetClientSettings(compositor, planes[id], &settings);
        change(settings);
        NEXUS_SurfaceCompositor_SetClientSettings(compositor, planes[id], &settings);
    }

    NEXUS_HdmiOutputHandle hdmi;
    NEXUS_DisplayHandle display;
    NEXUS_VideoWindowHandle window;
    NEXUS_SurfaceCompositorHandle compositor;
    NEXUS_SurfaceCompositorClientHandle planes[2];
    NEXUS_InputRouterHandle router;
    NEXUS_InputRouterClientHandle routerClient;
    NEXUS_IrInputHandle infrared;
};

} // namespace velmo::test
