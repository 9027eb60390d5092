/*
 * Sets up DirectFB's full-screen surface and a back buffer of equal size and format, and moves
 * pixels between them. The constructor's steps build on each other: the primary surface yields the
 * size and format from which the engine's format and the back buffer follow. Later the engine
 * paints into bsurface and calls flush_buffer with the changed rectangles, or scroll_buffer to
 * shift what is already shown. Both take the overlay off first, draw it again last, and end with a
 * flip.
 */
#include "screen.h"

#include "dfbcheck.h"
#include "log.h"

#include <dfbplane/module.h>
#include <nexus/surfaceclient.h>

#include <directfb_util.h>

#include <map>

namespace velmo::browser {

namespace {

const std::map<DFBSurfacePixelFormat, GOGI_PixelFormat> engineFormats = {{DSPF_ARGB, GOGI_BGRA32},
                                                                         {DSPF_RGB32, GOGI_BGRA32},
                                                                         {DSPF_RGB16, GOGI_BGR16},
                                                                         {DSPF_ARGB4444, GOGI_RGBA16}};

DFBSurfaceDescription describe(int capabilities, int width, int height, DFBSurfacePixelFormat format)
{
    DFBSurfaceDescription description{};
    // Only what is given gets a flag; a width, height or format of 0 is left for DirectFB to
    // choose.
    description.flags =
        DFBSurfaceDescriptionFlags(DSDESC_CAPS | (width > 0 ? DSDESC_WIDTH : 0) |
                                   (height > 0 ? DSDESC_HEIGHT : 0) | (format ? DSDESC_PIXELFORMAT : 0));
    description.caps = DFBSurfaceCapabilities(capabilities);
    description.width = width;
    description.height = height;
    description.pixelformat = format;
    return description;
}

// Tries a real lock, because a surface that could be created is not necessarily one that the
// processor can write to.
bool isWritable(IDirectFBSurface *surface)
{
    void *pixels = nullptr;
    int pitch = 0;
    return surface->Lock(surface, DSLF_WRITE, &pixels, &pitch) == DFB_OK &&
           surface->Unlock(surface) == DFB_OK;
}

/// DirectFB leaves a thread behind when it can't start, and the process crashes at its end.
bool screenIsFree()
{
    // Held only for a moment, and given back before DirectFB starts. Afterwards the handle serves
    // just to tell whether it was null.
    const NEXUS_SurfaceClientHandle plane = NEXUS_SurfaceClient_Acquire(dfbplane::clientId());
    NEXUS_SurfaceClient_Release(plane);
    return plane;
}

} // namespace

// Delegating makes the destructor run when a later step throws.
Screen::Screen(const HostSettings &settings) : Screen()
{
    if (!screenIsFree())
        FAIL_START(255, "The screen is taken, or there is no server.");
    DFBCHECK(DirectFBCreate(&dfb));
    DFBCHECK(dfb->SetCooperativeLevel(dfb, DFSCL_FULLSCREEN));
    createPrimarySurface(settings);
    chooseEngineFormat(settings);
    createBackBuffer();
}

Screen::~Screen()
{
    // Either surface may still be null when a step of the constructor has thrown.
    for (IDirectFBSurface *held : {surface, bsurface}) {
        if (held)
            held->Release(held);
    }
}

void Screen::createPrimarySurface(const HostSettings &settings)
{
    const DFBSurfaceDescription dsc =
        describe(DSCAPS_PRIMARY | DSCAPS_FLIPPING, settings.width, settings.height, settings.dfb_format);
    DFBCHECK(dfb->CreateSurface(dfb, &dsc, &surface));
    DFBCHECK(surface->Clear(surface, 0xff, 0xff, 0xff, 0xff));
    DFBCHECK(surface->SetBlittingFlags(surface, DSBLIT_NOFX));
    // Size and format are read back, since the settings may have left them open. Everything after
    // this goes by the members, not by the settings.
    DFBCHECK(surface->GetSize(surface, &width, &height));
    LOG_NOTE("Got screen size %dx%d from DirectFB.", width, height);
    DFBCHECK(surface->GetPixelFormat(surface, &dfb_format));
    LOG_NOTE("Got a surface with format %s (%x) from DirectFB.", get_format(dfb_format), dfb_format);
}

void Screen::chooseEngineFormat(const HostSettings &settings)
{
    // A forced format skips the table and works with any screen format. operaStride takes the
    // bytes per pixel from it, so it has to be set before the engine's screen is created.
    if (settings.forced_opera_format) {
        gogiFormat = *settings.forced_opera_format;
        LOG_NOTE("Forcing Opera format %s", gogiFormatName(gogiFormat));
    } else if (const auto match = engineFormats.find(dfb_format); match != engineFormats.end()) {
        gogiFormat = match->second;
    } else {
        FAIL_START(255, "Error, got %s from DirectFB, wanted ARGB, RGB32, RGB16 or ARGB4444.",
                   get_format(dfb_format));
    }
}

void Screen::createBackBuffer()
{
    DFBSurfaceDescription bdsc = describe(DSCAPS_VIDEOONLY, width, height, dfb_format);
    // A surface in video memory that can't be locked is given up and the pointer cleared, which
    // leads to the fallback below.
    if (dfb->CreateSurface(dfb, &bdsc, &bsurface) == DFB_OK && !isWritable(bsurface)) {
        bsurface->Release(bsurface);
        bsurface = nullptr;
        LOG_ERROR("Unable to allocate backbuffer surface in video memory!");
    }
    if (!bsurface) {
        // Only the kind of memory changes; size and format stay those of the screen, so that
        // flush_buffer can copy rectangles unscaled. A failure here ends the process.
        bdsc.caps = DSCAPS_SYSTEMONLY;
        DFBCHECK(dfb->CreateSurface(dfb, &bdsc, &bsurface));
    }
    DFBCHECK(bsurface->SetBlittingFlags(bsurface, DSBLIT_NOFX));
    LOG_NOTE("Got a surface with format %s (%x) from DirectFB that Opera will use.", get_format(dfb_format),
             dfb_format);
}

void Screen::flush_buffer(const GOGI_Rect *rects, int count)
{
    // Taken off before the copy and drawn after it, so that the overlay ends up above the new
    // picture. The single flip at the end shows both changes together.
    if (overlay)
        overlay->restoreBackBuffer();
    DFBCHECK(surface->SetBlittingFlags(surface, DSBLIT_NOFX));
    for (int i = 0; i < count; ++i) {
        const DFBRectangle rect = {rects[i].x, rects[i].y, rects[i].width, rects[i].height};
        DFBCHECK(surface->Blit(surface, bsurface, &rect, rect.x, rect.y));
    }
    if (overlay)
        overlay->draw();
    flip();
}

void Screen::scroll_buffer(const GOGI_Rect *rect, int dx, int dy)
{
    dfb->WaitForSync(dfb);
    if (overlay) {
        // A blit reads the front buffer, and would take the overlay along.
        overlay->restoreBackBuffer();
        flip();
    }
    // With dy = -20, a rectangle at y = 100 is filled from y = 120, so the content moves up by 20.
    const DFBRectangle source_rect = {rect->x - dx, rect->y - dy, rect->width, rect->height};
    DFBCHECK(surface->SetBlittingFlags(surface, DSBLIT_NOFX));
    // This reads the front buffer and writes the back one, so source and target may overlap
    // without spoiling pixels that are still to be read.
    DFBCHECK(surface->Blit(surface, surface, &source_rect, rect->x, rect->y));
    if (overlay)
        overlay->draw();
    flip();
}

// Always by copying: after a swap, the next changes would land on an old picture.
void Screen::flip()
{
    // DSFLIP_ONSYNC holds the copy back until the display's vertical sync.
    DFBCHECK(surface->Flip(surface, NULL, (DFBSurfaceFlipFlags)(DSFLIP_BLIT | DSFLIP_ONSYNC)));
}

const char *get_format(DFBSurfacePixelFormat format)
{
    // DSPF_UNKNOWN and formats with an index above that of DSPF_NV21 are not looked up.
    const bool named = format && DFB_PIXELFORMAT_INDEX(format) <= DFB_PIXELFORMAT_INDEX(DSPF_NV21);
    return named ? dfb_pixelformat_name(format) : "UNKNOWN";
}

} // namespace velmo::browser
