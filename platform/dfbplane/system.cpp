// DirectFB's system module "nexus": one screen with one layer, which is a plane of the surface compositor.
// Surfaces lie in ordinary memory and DirectFB's software renderer draws them.

#include "module.h"
#include "plane.h"

#include <directfb.h>

extern "C" {
#include <core/layers.h>
#include <core/screens.h>
#include <core/surface.h>
#include <core/surface_buffer.h>
#include <core/system.h>
#include <gfx/convert.h>
}

#include <cstdio>

namespace velmo::dfbplane {

namespace {

// In pixels, for width and height alike; testRegion still accepts exactly this much.
constexpr int longestSide = 4096;

/// From initialize to shutdown, which may come after static objects have been destroyed.
Plane *g_plane;

// A null region means the whole picture. Otherwise only its rows are passed on, both ends
// included, and the plane finds the changed columns itself.
void present(const CoreSurface &surface, const CoreSurfaceBufferLock &buffer, const DFBRegion *changed)
{
    const auto [width, height] = surface.config.size;
    const int top = changed ? changed->y1 : 0;
    const int bottom = changed ? changed->y2 : height - 1;
    // ARGB is what show takes, so it goes there without a conversion. The pitch counts bytes and
    // the stride pixels: 5120 bytes are 1280 pixels.
    if (surface.config.format == DSPF_ARGB) {
        g_plane->show(static_cast<const uint32_t *>(buffer.addr), buffer.pitch / 4, width, height, top,
                      bottom);
        return;
    }
    // Any other format is converted as a whole, even for a small region, since show expects row y
    // to lie y strides from the start. The converted rows have no padding, so their stride is the
    // width.
    std::vector<uint32_t> argb(size_t(width) * height);
    dfb_convert_to_argb(surface.config.format, buffer.addr, buffer.pitch, nullptr, 0, nullptr, 0, height,
                        argb.data(), width * 4, width, height);
    g_plane->show(argb.data(), width, width, height, top, bottom);
}

DFBResult initLayer(CoreLayer *, void *, void *, DFBDisplayLayerDescription *description,
                    DFBDisplayLayerConfig *config, DFBColorAdjustment *)
{
    description->type = DLTF_GRAPHICS;
    description->caps = DFBDisplayLayerCapabilities(DLCAPS_SURFACE | DLCAPS_ALPHACHANNEL);
    // The plane compares and copies the pixels with the processor, so it must be able to reach the
    // surface's buffers.
    description->surface_accessor = CSAID_CPU;
    std::snprintf(description->name, sizeof description->name, "Compositor client %u", clientId());

    config->flags =
        DFBDisplayLayerConfigFlags(DLCONF_WIDTH | DLCONF_HEIGHT | DLCONF_PIXELFORMAT | DLCONF_BUFFERMODE);
    // The layer starts at the display's size. This needs the plane, which initialize makes before
    // it registers the layer.
    config->width = int(g_plane->display().width);
    config->height = int(g_plane->display().height);
    config->pixelformat = DSPF_ARGB;
    config->buffermode = DLBM_FRONTONLY;
    return DFB_OK;
}

/// The compositor scales any size to the display.
DFBResult testRegion(CoreLayer *, void *, void *, CoreLayerRegionConfig *config,
                     CoreLayerRegionConfigFlags *failed)
{
    // Gathers a flag for each property that is refused, so that the caller learns of them all:
    // 5000 by 720 in a YUV format gives both width and format. present hands no separate chroma
    // planes to the conversion, so planar YUV couldn't be shown.
    const int refused = (config->width > longestSide ? CLRCF_WIDTH : 0) |
                        (config->height > longestSide ? CLRCF_HEIGHT : 0) |
                        (DFB_COLOR_IS_YUV(config->format) ? CLRCF_FORMAT : 0);
    if (failed)
        *failed = CoreLayerRegionConfigFlags(refused);
    return refused ? DFB_UNSUPPORTED : DFB_OK;
}

DisplayLayerFuncs layerFunctions()
{
    DisplayLayerFuncs layer{};
    layer.InitLayer = initLayer;
    layer.TestRegion = testRegion;
    layer.SetRegion = nothing;
    layer.RemoveRegion = [](CoreLayer *, void *, void *, void *) {
        g_plane->clear();
        return DFB_OK;
    };
    layer.FlipRegion = [](CoreLayer *, void *, void *, void *, CoreSurface *surface, DFBSurfaceFlipFlags,
                          const DFBRegion *, CoreSurfaceBufferLock *buffer, auto...) {
        // All rows are compared here, whatever region the caller gives. The locked buffer is shown
        // first, before the flip changes the roles of the surface's buffers.
        present(*surface, *buffer, nullptr);
        return dfb_surface_flip(surface, false);
    };
    layer.UpdateRegion = [](CoreLayer *, void *, void *, void *, CoreSurface *surface,
                            const DFBRegion *changed, CoreSurfaceBufferLock *buffer, auto...) {
        // There is no flip here, so the surface's buffers keep their roles; only the rows of the
        // changed region are compared.
        present(*surface, *buffer, changed);
        return DFB_OK;
    };
    return layer;
}

ScreenFuncs screenFunctions()
{
    ScreenFuncs screen{};
    screen.InitScreen = nothing;
    // The compositor takes its own copy and shows it at the next frame: nothing can tear.
    screen.WaitVSync = nothing;
    // The display is asked at each call, so a change of its size shows up here without any stored
    // value to refresh.
    screen.GetScreenSize = [](CoreScreen *, void *, void *, int *width, int *height) {
        *width = int(g_plane->display().width);
        *height = int(g_plane->display().height);
        return DFB_OK;
    };
    return screen;
}

// Also cleans up after an initialize that failed. With the pointer set to null, a second call does
// nothing.
DFBResult shutdown(bool)
{
    delete g_plane;
    g_plane = nullptr;
    return DFB_OK;
}

DFBResult initialize(CoreDFB *, void **)
{
    // The plane comes first, since the screen and layer functions use g_plane without a check and
    // can be called once they are registered.
    g_plane = new Plane(clientId());
    if (!g_plane->isHeld()) {
        std::fprintf(stderr, "Compositor client %u is taken, or there is no server.\n", clientId());
        shutdown(false);
        return DFB_BUSY;
    }
    // Both tables are registered by address, so they are static. The screen goes first because the
    // layer is registered on it.
    static const ScreenFuncs screen = screenFunctions();
    static const DisplayLayerFuncs layer = layerFunctions();
    dfb_layers_register(dfb_screens_register(nullptr, nullptr, &screen), nullptr, &layer);
    return DFB_OK;
}

CoreSystemFuncs systemFunctions()
{
    CoreSystemFuncs system{};
    system.GetSystemInfo = [](CoreSystemInfo *info) {
        info->type = CORE_ANY;
        info->caps = CSCAPS_SYSMEM_EXTERNAL;
        std::snprintf(info->name, sizeof info->name, "Nexus");
    };
    system.Initialize = initialize;
    system.Shutdown = shutdown;
    // In a chain, the last slot decides which signature the template takes, so only slots of the
    // same type can share a line.
    system.Suspend = system.Resume = system.ThreadInit = nothing;
    system.GetModes = system.GetCurrentMode = nothing;
    system.InputFilter = nothing;
    system.GetAccelerator = system.SurfaceDataSize = nothing;
    system.VideoRamLength = system.AuxRamLength = nothing;
    system.GetBusID = nothing;
    system.GetDeviceID = nothing;
    system.SurfaceDataInit = system.SurfaceDataDestroy = nothing;
    return system;
}

[[gnu::constructor]] void registerModule()
{
    static const CoreSystemFuncs system = systemFunctions();
    direct_modules_register(&dfb_core_systems, DFB_CORE_SYSTEM_ABI_VERSION, "nexus", &system);
}

} // namespace

} // namespace velmo::dfbplane
