#pragma once

#include "screen/frame.h"

namespace velmo::web {

/// What the screen shows of a window.
struct Layer {
    Rect rect;
    bool shown = true;
    bool transparent = false;
    Frame frame;
};

/// Puts the windows' pictures together in the host's back buffer. On the engine's thread.
class Screen {
public:
    static bool knowsFormat(int format);

    /// The back buffer stays the host's.
    Screen(int width, int height, int format, _IDirectFBSurface *backBuffer, void *callbackData);

    const Rect &rect() const { return m_rect; }
    void setFlushCallback(GOGI_FlushCallback flush) { m_flush = flush; }

    /// Adds the layer, if it is new.
    void raise(const Layer *layer);
    void remove(const Layer *layer);
    /// The topmost that shows there; null for none.
    const Layer *layerAt(int x, int y) const;

    void invalidate(const Rect &area);
    /// Paints what is invalid, and has the host flush it.
    void present();

private:
    bool paint(const std::vector<Rect> &areas);

    const Rect m_rect;
    const int m_format;
    _IDirectFBSurface *const m_backBuffer;
    void *const m_callbackData;
    GOGI_FlushCallback m_flush = nullptr;
    /// From the bottom.
    std::vector<const Layer *> m_layers;
    std::vector<Rect> m_invalid;
};

} // namespace velmo::web
