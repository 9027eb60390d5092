#pragma once

#include "settings.h"

#include <browserengine/gogi.h>

namespace velmo::browser {

/// Something that stays on top of whatever the engine paints.
class Overlay {
public:
    virtual ~Overlay() = default;
    /// Takes it off the screen's surface, and puts it back; neither flips.
    virtual void restoreBackBuffer() = 0;
    virtual void draw() = 0;
};

/// DirectFB's full-screen surface, and the back buffer from which the engine's painting is copied to it.
/// Owned by the host; a DirectFB call that fails ends the process.
class Screen {
public:
    /// Throws StartFailure when the engine can't paint in the format that DirectFB chose.
    explicit Screen(const HostSettings &settings);
    ~Screen();
    Screen(const Screen &) = delete;
    Screen &operator=(const Screen &) = delete;

    void flush_buffer(const GOGI_Rect *rects, int count);
    /// Fills the rectangle with what lay dx to the left of it and dy above.
    void scroll_buffer(const GOGI_Rect *rect, int dx, int dy);

    /// Bytes in a row of the back buffer.
    int operaStride() const { return width * (gogiFormat <= GOGI_ABGR32 ? 4 : 2); }

    IDirectFB *dfb = nullptr;
    IDirectFBSurface *surface = nullptr;
    IDirectFBSurface *bsurface = nullptr;
    int width = 0;
    int height = 0;
    DFBSurfacePixelFormat dfb_format = DSPF_UNKNOWN;
    int gogiFormat = GOGI_BGRA32;
    Overlay *overlay = nullptr;

private:
    Screen() = default;
    void createPrimarySurface(const HostSettings &settings);
    void chooseEngineFormat(const HostSettings &settings);
    void createBackBuffer();
    void flip();
};

/// "ARGB" for DSPF_ARGB.
const char *get_format(DFBSurfacePixelFormat format);

} // namespace velmo::browser
