#pragma once

#include "base/glib.h"
#include "screen/motion.h"
#include "screen/screen.h"

#include <wpe/webkit.h>

struct wpe_fdo_shm_exported_buffer;

namespace velmo::web {

/// A window's place on the screen: takes a web view's pictures, at the screen's frame rate, and gives it
/// size, focus and input. Owned by its window.
class Viewport {
public:
    /// `painted` follows each picture.
    Viewport(Screen &screen, std::function<void()> painted);
    Viewport(const Viewport &) = delete;
    ~Viewport();

    /// Once, for the web view, which must outlive this.
    WebKitWebViewBackend *makeBackend();

    const Layer &layer() const { return m_layer; }
    void setRect(const Rect &rect);
    void setShown(bool shown);
    void setTransparent(bool transparent);
    void setFocused(bool focused);
    void raise() { m_screen.raise(&m_layer); }
    /// In the window's pixels; see Frame.
    void setFilm(std::optional<Rect> area) { m_layer.frame.setFilm(area); }

    /// How the last one has moved says nothing about this one.
    void beginPage() { m_motion = Motion(g_get_monotonic_time()); }
    void sendKey(bool pressed, int key, int modifiers);
    /// To the last key.
    Motion::Answer answer() const;
    /// Both take points of the screen.
    void sendPointer(int event, int x, int y, int button, int modifiers);
    void sendWheel(int x, int y, int delta, int modifiers);

private:
    struct Port;

    wpe_view_backend *backend() const;
    void setState(uint32_t state, bool on);
    void askForNextFrame();
    void take(wpe_fdo_shm_exported_buffer *buffer);

    Screen &m_screen;
    std::function<void()> m_painted;
    Layer m_layer;
    /// The web view's, since WebKit may keep that beyond the window's end.
    Port *m_port;
    Motion m_motion{g_get_monotonic_time()};
    /// Of the film, when the key went down.
    int m_filmPixels = 0;
    uint32_t m_heldButtons = 0;
    /// On GLib's clock.
    int64_t m_nextFrameTime = 0;
    Source m_nextFrame;
    Source m_fullScreen;
};

} // namespace velmo::web
