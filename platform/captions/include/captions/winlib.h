#pragma once

/// Draws the caption engine's windows on two surfaces in turn. It needs a QGuiApplication. One thread at a
/// time may use a handle; calls answer 0 on success.

#include <nexus/graphics2d.h>
#include <nexus/surface.h>

/// The text engine, which has nothing to set here.
struct bwin_engine_settings {};
using bwin_engine_t = struct bwin_engine *;

void bwin_engine_settings_init(bwin_engine_settings *settings);
bwin_engine_t bwin_open_engine(const bwin_engine_settings *settings);
void bwin_close_engine(bwin_engine_t engine);

using BDCC_WINLIB_Handle = struct BDCC_WINLIB *;
/// Comes inside the engine's call that has changed the picture, with the part that differs from the last one.
using BDCC_WINLIB_UpdateCallback = void (*)(NEXUS_Surface *surface, NEXUS_Rect *changed);

/// Names this window library to the engine.
struct BDCC_WINLIB_Interface {
    int version = 0;
};
int BDCC_WINLIB_GetInterface(BDCC_WINLIB_Interface *interface);

/// It can't show the surfaces itself: the display must be 0.
int BDCC_WINLIB_Open(BDCC_WINLIB_Handle *winlib, NEXUS_Graphics2DHandle graphics, int display,
                     bwin_engine_t engine, NEXUS_SurfaceHandle surface1, NEXUS_SurfaceHandle surface2,
                     unsigned width, unsigned height, BDCC_WINLIB_UpdateCallback update);
void BDCC_WINLIB_Close(BDCC_WINLIB_Handle winlib);

/// For one of CEA-708's eight styles and three pen sizes. Where none is loaded, a font of the system stands
/// in.
int BDCC_WINLIB_LoadFont(BDCC_WINLIB_Handle winlib, const char *path, int pixelSize, int style, int penSize,
                         bool italic);
void BDCC_WINLIB_UnloadFonts(BDCC_WINLIB_Handle winlib);
