/*
 * Ties a web view's WPE backend to one layer of the screen. Pictures come in through the
 * exportable's callback to take(), which schedules the next one, updates the layer's frame, tells
 * Motion what changed and invalidates those places. Size, state and input go the other way, as
 * dispatches on backend(). The C callbacks get a Port, which stays until the web view's backend is
 * released; its `viewport` is null once the window has gone.
 */
#include "screen/viewport.h"

#include "screen/keys.h"

#include <wayland-server.h>
#include <wpe/fdo.h>

namespace velmo::web {

namespace {

constexpr int64_t framePeriodUs = 1000000 / 60;
/// In pixels. The smallest controls of a film cover more, and its clock less.
constexpr int smallestControls = 1000;

// In milliseconds, which wrap to 0 after 2^32 of them, about 49.7 days on the monotonic clock.
uint32_t eventTime()
{
    return uint32_t(g_get_monotonic_time() / 1000);
}

} // namespace

struct Viewport::Port {
    Viewport *viewport = nullptr;
    wpe_view_backend_exportable_fdo *exportable = nullptr;
};

Viewport::Viewport(Screen &screen, std::function<void()> painted)
    : m_screen(screen), m_painted(std::move(painted)), m_port(new Port{this})
{
    // One table serves all viewports, since `data` tells them apart. It is static because the
    // exportables go on using it after the constructor.
    static const wpe_view_backend_exportable_fdo_client client = [] {
        wpe_view_backend_exportable_fdo_client made = {};
        made.export_shm_buffer = [](void *data, wpe_fdo_shm_exported_buffer *buffer) {
            const auto *port = static_cast<Port *>(data);
            if (port->viewport)
                port->viewport->take(buffer);
            // The buffer goes back even without a viewport, so take() can't keep pointers into it.
            wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(port->exportable, buffer);
        };
        return made;
    }();
    m_layer.rect = screen.rect();
    m_port->exportable =
        wpe_view_backend_exportable_fdo_create(&client, m_port, m_layer.rect.width, m_layer.rect.height);
    setState(wpe_view_activity_state_visible | wpe_view_activity_state_in_window, true);

    // An element that asks for the full screen gets its window.
    const auto grant = [](void *data, bool enter) {
        Viewport *self = static_cast<Port *>(data)->viewport;
        if (self) {
            // Deferred, so that the handler has returned its consent before WebKit hears that the
            // change is done.
            self->m_fullScreen.after({}, [self, enter] {
                (enter ? wpe_view_backend_dispatch_did_enter_fullscreen
                       : wpe_view_backend_dispatch_did_exit_fullscreen)(self->backend());
            });
        }
        return self != nullptr;
    };
    wpe_view_backend_set_fullscreen_handler(backend(), grant, m_port);
    raise();
}

Viewport::~Viewport()
{
    // Port and exportable remain for the web view. A picture that still comes is released without
    // being taken.
    m_port->viewport = nullptr;
    m_screen.remove(&m_layer);
}

WebKitWebViewBackend *Viewport::makeBackend()
{
    const auto release = [](void *data) {
        const std::unique_ptr<Port> port(static_cast<Port *>(data));
        wpe_view_backend_exportable_fdo_destroy(port->exportable);
    };
    return webkit_web_view_backend_new(backend(), release, m_port);
}

void Viewport::setRect(const Rect &rect)
{
    m_screen.invalidate(m_layer.rect);
    m_screen.invalidate(rect);
    m_layer.rect = rect;
    wpe_view_backend_dispatch_set_size(backend(), rect.width, rect.height);
}

void Viewport::setShown(bool shown)
{
    // take() goes on updating a hidden layer's frame, so the latest picture is at hand when it
    // shows again.
    m_layer.shown = shown;
    m_screen.invalidate(m_layer.rect);
    setState(wpe_view_activity_state_visible, shown);
}

void Viewport::setTransparent(bool transparent)
{
    m_layer.transparent = transparent;
    m_screen.invalidate(m_layer.rect);
}

void Viewport::setFocused(bool focused)
{
    setState(wpe_view_activity_state_focused, focused);
}

void Viewport::sendKey(bool pressed, int key, int modifiers)
{
    const Key translated = translateKey(key);
    wpe_input_keyboard_event event = {eventTime(), translated.symbol, translated.position, pressed,
                                      translateModifiers(modifiers)};
    if (pressed) {
        // Before the dispatch, so that whatever the key sets off is seen after it.
        m_motion.keyDown(isBack(key), g_get_monotonic_time());
        m_filmPixels = m_layer.frame.filmPixels();
    }
    if (translated.symbol)
        wpe_view_backend_dispatch_keyboard_event(backend(), &event);
}

Motion::Answer Viewport::answer() const
{
    const Frame &frame = m_layer.frame;
    // With 500000 pixels of film at the key press, 501000 now still give Motion the film's
    // rectangle, but 501001 give it an empty one.
    const bool hasMoreOfFilm = frame.filmPixels() > m_filmPixels + smallestControls;
    return m_motion.answer(hasMoreOfFilm ? Rect() : frame.film());
}

void Viewport::sendPointer(int kind, int x, int y, int button, int modifiers)
{
    const bool moves = kind == GOGI_MOUSE_MOVE;
    if (!moves && (button < GOGI_BUTTON_LEFT || button > GOGI_BUTTON_MIDDLE))
        return;
    // Button 2 shifts by one, to the second button's bit. A move has no bit, so the next line
    // leaves the held buttons as they are.
    const uint32_t bit = moves ? 0 : wpe_input_pointer_modifier_button1 << (button - 1);
    m_heldButtons = kind == GOGI_MOUSE_PRESS ? m_heldButtons | bit : m_heldButtons & ~bit;
    // For a move, button and state say only whether some button is held. The modifiers have the
    // buttons as they are after the event: a press includes its own, a release doesn't.
    wpe_input_pointer_event event = {moves ? wpe_input_pointer_event_type_motion
                                           : wpe_input_pointer_event_type_button,
                                     eventTime(),
                                     x - m_layer.rect.x,
                                     y - m_layer.rect.y,
                                     uint32_t(moves ? m_heldButtons != 0 : button),
                                     moves ? m_heldButtons != 0 : kind == GOGI_MOUSE_PRESS,
                                     translateModifiers(modifiers) | m_heldButtons};
    wpe_view_backend_dispatch_pointer_event(backend(), &event);
}

void Viewport::sendWheel(int x, int y, int delta, int modifiers)
{
    constexpr uint32_t verticalAxis = 0;
    // Whatever its size, a turn becomes one step with the opposite sign: 120 gives -1, and -120
    // gives 1.
    wpe_input_axis_event event = {wpe_input_axis_event_type_motion,
                                  eventTime(),
                                  x - m_layer.rect.x,
                                  y - m_layer.rect.y,
                                  verticalAxis,
                                  delta > 0 ? -1 : 1,
                                  translateModifiers(modifiers)};
    wpe_view_backend_dispatch_axis_event(backend(), &event);
}

wpe_view_backend *Viewport::backend() const
{
    return wpe_view_backend_exportable_fdo_get_view_backend(m_port->exportable);
}

void Viewport::setState(uint32_t state, bool on)
{
    (on ? wpe_view_backend_add_activity_state : wpe_view_backend_remove_activity_state)(backend(), state);
}

/// WebKit starts on its next picture when it hears that this one is done. After a late picture the
/// next may follow at once, which keeps the average rate.
void Viewport::askForNextFrame()
{
    const int64_t now = g_get_monotonic_time();
    // If the last picture was due at 100000, this one is due at 116666: at 110000 it waits for
    // 6666, at 130000 it completes at once. After a pause, at 1000000, the time becomes 983334
    // instead, so that no more than one period is caught up.
    m_nextFrameTime = std::max(m_nextFrameTime + framePeriodUs, now - framePeriodUs);
    const auto complete = [this] {
        wpe_view_backend_exportable_fdo_dispatch_frame_complete(m_port->exportable);
    };
    if (m_nextFrameTime <= now)
        complete();
    else
        m_nextFrame.after(std::chrono::microseconds(m_nextFrameTime - now), complete);
}

void Viewport::take(wpe_fdo_shm_exported_buffer *exported)
{
    askForNextFrame();
    wl_shm_buffer *buffer = wpe_fdo_shm_exported_buffer_get_shm_buffer(exported);
    const int stride = wl_shm_buffer_get_stride(buffer);
    // After setRect() a buffer may still have the old size, so only what fits the layer is read.
    // At four bytes per pixel, a stride of 2560 allows 640 pixels.
    const int width = std::min({wl_shm_buffer_get_width(buffer), stride / 4, m_layer.rect.width});
    const int height = std::min(wl_shm_buffer_get_height(buffer), m_layer.rect.height);
    // The pixels are read between these two calls because the client could shrink the shared
    // memory meanwhile; libwayland then handles the SIGBUS.
    wl_shm_buffer_begin_access(buffer);
    const auto *picture = static_cast<const uint8_t *>(wl_shm_buffer_get_data(buffer));
    const std::vector<Rect> changes = m_layer.frame.update(picture, width, height, stride);
    wl_shm_buffer_end_access(buffer);
    m_motion.see(changes, m_layer.frame.changedPixels(), g_get_monotonic_time());
    if (m_layer.shown) {
        for (const Rect &change : changes)
            m_screen.invalidate(moved(change, m_layer.rect.x, m_layer.rect.y));
    }
    // Last, so that the callback finds the frame, the motion and the invalid areas up to date.
    m_painted();
}

} // namespace velmo::web
