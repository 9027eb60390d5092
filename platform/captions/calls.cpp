/*
 * Offers the caption canvases and engines as plain functions on handles, with the objects
 * themselves kept in two tables. A canvas is opened first and an engine then on its handle; what
 * the engine makes of the caption data reaches the canvas through a callback. The functions that
 * return an int answer 0 for success and another value for failure, which includes an unknown
 * handle.
 */
#include "canvas.h"
#include "engine.h"
#include "handles.h"

using namespace velmo::captions;

struct bwin_engine {};

namespace {

constexpr int interfaceVersion = 1;

Handles<BDCC_WINLIB_Handle, Canvas> canvases;
Handles<B_Dcc_Handle, Engine> engines;

} // namespace

void bwin_engine_settings_init(bwin_engine_settings *) {}

bwin_engine_t bwin_open_engine(const bwin_engine_settings *)
{
    // All callers share this one object, which holds nothing. Closing it does nothing, so the
    // pointer stays valid.
    static bwin_engine engine;
    return &engine;
}

void bwin_close_engine(bwin_engine_t) {}

int BDCC_WINLIB_GetInterface(BDCC_WINLIB_Interface *interface)
{
    interface->version = interfaceVersion;
    return 0;
}

int BDCC_WINLIB_Open(BDCC_WINLIB_Handle *winlib, NEXUS_Graphics2DHandle graphics, int display,
                     bwin_engine_t engine, NEXUS_SurfaceHandle surface1, NEXUS_SurfaceHandle surface2,
                     unsigned width, unsigned height, BDCC_WINLIB_UpdateCallback update)
{
    // Both surfaces are needed because the canvas draws on one while the other is shown. No
    // display but number 0 is accepted.
    if (!graphics || display || !engine || !surface1 || !surface2 || !update)
        return 1;
    *winlib =
        canvases.add(std::make_shared<Canvas>(surface1, surface2, QSize(int(width), int(height)), update));
    return 0;
}

void BDCC_WINLIB_Close(BDCC_WINLIB_Handle winlib)
{
    canvases.remove(winlib);
}

int BDCC_WINLIB_LoadFont(BDCC_WINLIB_Handle winlib, const char *path, int pixelSize, int style, int penSize,
                         bool italic)
{
    const auto canvas = canvases.find(winlib);
    // Canvas answers true for success, so its answer is turned round here.
    return !canvas || !canvas->loadFont(path, pixelSize, style, penSize, italic);
}

void BDCC_WINLIB_UnloadFonts(BDCC_WINLIB_Handle winlib)
{
    if (const auto canvas = canvases.find(winlib))
        canvas->unloadFonts();
}

int B_Dcc_Open(B_Dcc_Handle *engine, BDCC_WINLIB_Handle winlib, const BDCC_WINLIB_Interface *interface)
{
    if (!canvases.find(winlib) || interface->version != interfaceVersion)
        return 1;
    *engine = engines.add(std::make_shared<Engine>([winlib](const Windows &windows) {
        if (const auto canvas = canvases.find(winlib))
            canvas->show(windows);
    }));
    return 0;
}

int B_Dcc_Close(B_Dcc_Handle engine)
{
    return !engines.remove(engine);
}

int B_Dcc_GetDefaultSettings(B_Dcc_Settings *settings)
{
    *settings = {};
    return 0;
}

int B_Dcc_SetSettings(B_Dcc_Handle engine, const B_Dcc_Settings *settings)
{
    const auto self = engines.find(engine);
    if (self)
        self->settings = *settings;
    return !self;
}

int B_Dcc_Init(B_Dcc_Handle engine, int service, B_Dcc_Type standard)
{
    const auto self = engines.find(engine);
    return !self || !self->init(service, standard);
}

int B_Dcc_Process(B_Dcc_Handle engine, const uint8_t *triplets, unsigned count)
{
    const auto self = engines.find(engine);
    // The order matters: the engine is used only after both it and the data are known to be there.
    return !self || !triplets || !self->process(triplets, count);
}

int B_Dcc_Override(B_Dcc_Handle engine, uint32_t mask, const B_Dcc_OverRides *overrides)
{
    const auto self = engines.find(engine);
    if (self)
        self->setOverrides(mask, *overrides);
    return !self;
}

std::string B_Dcc_GetText(B_Dcc_Handle engine)
{
    const auto self = engines.find(engine);
    return self ? self->text() : "";
}
