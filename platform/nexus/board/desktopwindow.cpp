/*
 * Shows the screen's picture in an SDL window and passes its keys to the remote control. The
 * window is opened, served and destroyed on one thread, and other threads reach it only by posting
 * events. A change of the screen posts a draw request; the window's thread then fetches what
 * changed into its own copy of the picture, scales it and updates those parts of the window. An
 * exposed or resized window is drawn anew from that copy. The constructor waits until the window
 * is open or has failed; the destructor ends the event loop and joins the thread.
 */
#include "board/desktopwindow.h"

#include "board/remotecontrol.h"
#include "core/log.h"
#include "core/thread.h"
#include "graphics/screen.h"

#include <SDL.h>
#include <libyuv/scale_argb.h>

#include <future>

namespace velmo::nexus {

namespace {

const std::map<SDL_Keycode, const char *> remoteKeys = {
    {SDLK_UP, "Up"},       {SDLK_DOWN, "Down"},       {SDLK_LEFT, "Left"},
    {SDLK_RIGHT, "Right"}, {SDLK_RETURN, "Select"},   {SDLK_KP_ENTER, "Select"},
    {SDLK_ESCAPE, "Back"}, {SDLK_BACKSPACE, "Back"},  {SDLK_HOME, "Home"},
    {SDLK_TAB, "Info"},    {SDLK_SPACE, "PlayPause"}, {SDLK_AUDIOPLAY, "PlayPause"},
    {SDLK_PAUSE, "Pause"}, {SDLK_F1, "F1"},           {SDLK_F2, "F2"},
};

bool isSet(const char *variable)
{
    // A variable that is set but empty counts as unset.
    const char *value = std::getenv(variable);
    return value && *value;
}

/// The largest rectangle of a television's shape in the middle of an area; all modes are widescreen.
Rect fitInto(int width, int height)
{
    // Both divisions round up, and the smaller limit wins. An area of 1280 by 800 gives 1280 by
    // 720 at y 40; one of 1000 by 500 gives 889 by 500 at x 55.
    const int fittedWidth = std::min(width, (height * 16 + 8) / 9);
    const int fittedHeight = std::min(height, (width * 9 + 15) / 16);
    return {(width - fittedWidth) / 2, (height - fittedHeight) / 2, fittedWidth, fittedHeight};
}

/// Scales what has changed of the picture to the whole target; the result is the part that was drawn.
Rect scaleChange(const Pixels &picture, const Rect &changed, const Pixels &target)
{
    if (picture.area() == target.area()) {
        target.part(changed).copyFrom(picture.part(changed));
        return changed;
    }
    // Two pixels more on each side, for the filter and for rounding.
    const Rect dirty =
        target.area() & Rect::between((changed.x - 2) * target.width / picture.width,
                                      (changed.y - 2) * target.height / picture.height,
                                      (changed.right() + 2) * target.width / picture.width + 1,
                                      (changed.bottom() + 2) * target.height / picture.height + 1);
    // Scales as if for the whole target but writes only the dirty part, so that it fits seamlessly
    // to what was drawn before. A change from x 100 to 150 in a picture 1280 wide makes x 147 to
    // 229 dirty on a target 1920 wide. Strides count pixels here and bytes in libyuv, hence the 4.
    libyuv::ARGBScaleClip(reinterpret_cast<const uint8_t *>(picture.data), picture.stride * 4, picture.width,
                          picture.height, reinterpret_cast<uint8_t *>(target.data), target.stride * 4,
                          target.width, target.height, dirty.x, dirty.y, dirty.width, dirty.height,
                          libyuv::kFilterBilinear);
    return dirty;
}

} // namespace

DesktopWindow::DesktopWindow(Screen &screen, RemoteControl &remote) : m_screen(screen), m_remote(remote)
{
    if (!isSet("DISPLAY") && !isSet("WAYLAND_DISPLAY"))
        return;

    // SDL's subsystems must not be started side by side, and the sound comes next.
    std::promise<bool> opening;
    // Fetched before the promise moves into the thread.
    std::future<bool> opened = opening.get_future();
    m_thread = startThread("nexus window", [this, opening = std::move(opening)]() mutable {
        const bool ok = open();
        opening.set_value(ok);
        if (ok)
            run();
        // SDL didn't create this thread, so its thread-local data must be freed by hand.
        SDL_TLSCleanup();
    });
    // Joined at once after a failure, so the destructor finds no thread and does nothing.
    if (!opened.get())
        m_thread.join();
}

DesktopWindow::~DesktopWindow()
{
    if (!m_thread.joinable())
        return;
    // The viewer refers to this object, so it is removed before the thread is told to end.
    m_screen.setViewer(nullptr);
    post(End);
    m_thread.join();
}

bool DesktopWindow::open()
{
    // Otherwise SDL turns SIGINT and SIGTERM into SDL_QUIT, which powers the box off here.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // Named, or SDL takes an off-screen driver without a word when the desktop can't be reached.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, isSet("DISPLAY") ? "x11" : "wayland");
    // The box has no graphics card, and OpenGL in software takes half a core; but on Wayland SDL has no other
    // way.
    if (isSet("DISPLAY"))
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");

    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
        SDL_Rect desktop = {0, 0, 1920, 1080};
        SDL_GetDisplayUsableBounds(0, &desktop);
        // At most 95% of the desktop's height is used. A desktop of 1920 by 1080 gets a window of
        // 1280 by 720, one of 3840 by 2160 gets 1920 by 1080.
        const Rect size = fitInto(std::min(desktop.w > 2560 ? 1920 : 1280, desktop.w), desktop.h * 19 / 20);
        m_window = SDL_CreateWindow("Velmo", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width,
                                    size.height, SDL_WINDOW_RESIZABLE);
    }
    // Asking for the surface already here lets a window that can't be drawn to count as a failure
    // to open.
    if (!m_window || !SDL_GetWindowSurface(m_window)) {
        logFailure(std::string("cannot open the television's window, going on without: ") + SDL_GetError());
        SDL_DestroyWindow(m_window);
        return false;
    }
    SDL_SetWindowMinimumSize(m_window, 320, 180);
    // SDL 2 may start text input by itself, and an input method could then swallow keys.
    SDL_StopTextInput();
    m_screen.setViewer([this] {
        // At most one draw request waits in the queue; it covers the changes that come before it
        // is handled.
        if (!m_drawPosted.exchange(true))
            post(Draw);
    });
    return true;
}

void DesktopWindow::run()
{
    draw(true);
    SDL_Event event;
    // End stops the loop here, so the user events that reach handle() are requests to draw.
    while (SDL_WaitEvent(&event) && !(event.type == SDL_USEREVENT && event.user.code == End))
        handle(event);
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void DesktopWindow::handle(const SDL_Event &event)
{
    switch (event.type) {
    case SDL_USEREVENT:
        // Cleared before the changes are copied, so that one arriving during the copy posts a new
        // request. The other way round it could stay undrawn until the next change.
        m_drawPosted = false;
        return draw(false);
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED ||
            event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            draw(true);
        return;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return handleKey(event);
    case SDL_QUIT:
        if (std::system("poweroff") != 0)
            logFailure("cannot run poweroff");
        return;
    }
}

/// SDL releases all keys when the window loses the focus, so none stays held.
void DesktopWindow::handleKey(const SDL_Event &event)
{
    const auto key = remoteKeys.find(event.key.keysym.sym);
    if (key == remoteKeys.end() || event.key.repeat)
        return;
    // A release passes whatever the modifiers are, so a key pressed alone and let go with Ctrl
    // down isn't left held.
    if (event.type == SDL_KEYUP)
        m_remote.release(key->second);
    else if (!(event.key.keysym.mod & (KMOD_ALT | KMOD_CTRL | KMOD_GUI))) // those are the desktop's
        m_remote.press(key->second);
}

void DesktopWindow::draw(bool everything)
{
    std::vector<Rect> changes = m_screen.copyChanges(m_picture);
    // Fetched for each drawing, because a change of size makes the old surface invalid.
    SDL_Surface *surface = SDL_GetWindowSurface(m_window);
    if (!surface || surface->format->BytesPerPixel != 4)
        return;
    const Pixels window = {static_cast<uint32_t *>(surface->pixels), surface->w, surface->h,
                           surface->pitch / 4};
    const Rect place = fitInto(window.width, window.height);

    std::vector<SDL_Rect> drawn;
    if (everything) {
        // Blackens the bars around the picture too, so the whole window counts as drawn and the
        // single parts needn't be listed.
        window.fill(0);
        changes = {m_picture.area()};
        drawn.push_back({0, 0, window.width, window.height});
    }
    for (const Rect &changed : changes) {
        const Rect dirty = scaleChange(m_picture.pixels(), changed, window.part(place));
        // The dirty part is relative to the picture's place: with bars of 40 rows, its row 10 is
        // the window's row 50.
        if (!everything)
            drawn.push_back({place.x + dirty.x, place.y + dirty.y, dirty.width, dirty.height});
    }
    SDL_UpdateWindowSurfaceRects(m_window, drawn.data(), int(drawn.size()));
}

void DesktopWindow::post(Request request)
{
    SDL_Event event = {};
    event.type = SDL_USEREVENT;
    // SDL copies the event into its queue, so a local one will do.
    event.user.code = request;
    SDL_PushEvent(&event);
}

} // namespace velmo::nexus
