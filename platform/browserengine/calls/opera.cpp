/*
 * Turns the host's calls into work on the one engine in state(). The helpers withEngine() and
 * withWindow() look up what a handle stands for, run an action on it, and answer GOGI_BAD_ARGUMENT
 * if it stands for nothing. Window calls also wake the loop through actOn(), so that a coming
 * slice carries on with them, and tellPage() reaches the page's scripts. The engine is created
 * once, after the screen; from then on the host calls op_run_slice() and waits on the descriptor
 * from op_get_wakeup_fd() in between.
 */
#include "calls/state.h"

using namespace velmo::web;

namespace {

// Compares the handle with the running engine's and never dereferences it, so one from an engine
// that has ended is refused. Unlike withWindow(), it doesn't wake the loop.
template <typename Action>
int withEngine(GOGI_Opera *handle, Action action)
{
    if (!state().owns(handle))
        return GOGI_BAD_ARGUMENT;
    action(*state().engine);
    return GOGI_OK;
}

// Window numbers start at 1, so a null handle matches no window. Callers use this: they pass null
// in place of the handle when another argument is missing, and get GOGI_BAD_ARGUMENT without a
// check of their own.
template <typename Action>
int withWindow(GOGI_OperaWindow *handle, Action action)
{
    return actOn(state().engine ? state().engine->window(handle) : nullptr, action);
}

// Answers GOGI_FAILED both when there is no such window and when the window couldn't tell its
// page; the status of withWindow() is dropped.
int tellPage(GOGI_OperaWindow *handle, const char *name, Fields fields = {})
{
    bool told = false;
    withWindow(handle, [&](Window &window) { told = window.tellPage(name, std::move(fields)); });
    return told ? GOGI_OK : GOGI_FAILED;
}

/// What HTTP allows in a header.
bool isPrintable(const char *text)
{
    // Spaces pass, while tabs, line breaks and bytes beyond ASCII don't. Null is refused, but an
    // empty text passes, since all_of() holds for no characters.
    return text && std::all_of(text, text + strlen(text), [](char c) { return g_ascii_isprint(c); });
}

} // namespace

int op_create_opera(GOGI_Opera **opera, GOGI_NotificationCallback notify, const GOGI_FontFamilies *fonts, int)
{
    static bool created = false;
    if (!opera || !notify)
        return GOGI_BAD_ARGUMENT;
    // The order matters: a call made before there is a screen doesn't use up the one start. A
    // start that fails does, and so does an engine that has been terminated, since `created` is
    // never reset.
    if (!state().screen || std::exchange(created, true))
        return GOGI_FAILED;
    state().engine =
        Engine::start(*state().screen, notify, fonts ? *fonts : GOGI_FontFamilies{}, state().fontFiles);
    *opera = state().engine ? state().engine->handle() : nullptr;
    return *opera ? GOGI_OK : GOGI_FAILED;
}

int op_terminate_opera(GOGI_Opera *opera)
{
    // The pointer is emptied before the engine is destroyed, so calls that the host makes from a
    // notification meanwhile find no engine. The action's reference is dead afterwards, which is
    // why it has no name.
    return withEngine(opera, [](Engine &) { state().engine.reset(); });
}

int op_run_slice(GOGI_Opera *opera)
{
    // Without an engine there is nothing to hurry for: the host is told to come back in a second,
    // not at once.
    constexpr int withoutEngineMs = 1000;
    return state().owns(opera) ? state().engine->runSlice() : withoutEngineMs;
}

int op_get_wakeup_fd(GOGI_Opera *opera)
{
    return state().owns(opera) ? state().engine->wakeupDescriptor() : -1;
}

int op_get_pref(GOGI_Opera *opera, const char *section, const char *key, const char **value)
{
    // The text belongs to the engine's profile, so the host may use it until the engine ends and
    // mustn't free it. A missing or empty preference sets it to null and answers GOGI_FAILED.
    if (!state().owns(opera) || !section || !key || !value)
        return GOGI_BAD_ARGUMENT;
    *value = state().engine->profile().preference(section, key);
    return *value ? GOGI_OK : GOGI_FAILED;
}

int op_set_uastring_extension(GOGI_Opera *opera, const char *text)
{
    if (!isPrintable(text))
        return GOGI_BAD_ARGUMENT;
    return withEngine(opera, [&](Engine &engine) { engine.webKit().setUserAgentExtension(text); });
}

int op_set_uastring_suffix(GOGI_Opera *opera, const char *text)
{
    if (!isPrintable(text))
        return GOGI_BAD_ARGUMENT;
    return withEngine(opera, [&](Engine &engine) { engine.webKit().setUserAgentSuffix(text); });
}

int op_add_protocol(GOGI_Opera *opera, const char *scheme, int)
{
    // The colon makes an address of the bare scheme, so that partsOf() can parse it: "app" is read
    // as "app:". What is registered is the parsed scheme, not the host's text.
    const UrlParts parts = partsOf(orEmpty(scheme) + ':');
    if (parts.scheme.empty() || parts.isWeb() || parts.scheme == "file")
        return GOGI_BAD_ARGUMENT;
    return withEngine(opera, [&](Engine &engine) { engine.addProtocol(parts.scheme); });
}

int op_protocol_finished(GOGI_ProtocolRequest *request, int status)
{
    // This call doesn't go through actOn(), so it wakes the loop itself, even if no window knows
    // the request.
    SliceLoop::wake();
    return state().engine && state().engine->finishRequest(request, status) ? GOGI_OK : GOGI_BAD_ARGUMENT;
}

int op_feeds_subscribe(const char *)
{
    return GOGI_FAILED;
}

int op_dragonfly_connect(const char *, int)
{
    return GOGI_FAILED;
}

int op_create_window(GOGI_Opera *opera, GOGI_OperaWindow **window, void *windowData, GOGI_Screen *screen)
{
    if (!window || !state().owns(screen))
        return GOGI_BAD_ARGUMENT;
    // The handle is the window's number cast to a pointer, 1 for the first window. It must never
    // be dereferenced.
    return withEngine(
        opera, [&](Engine &engine) { *window = Engine::handleOf(engine.createWindow(windowData).number()); });
}

int op_close_window(GOGI_Opera *, GOGI_OperaWindow *handle)
{
    // The window is destroyed inside the action. That works because actOn() doesn't touch it
    // again, but just wakes the loop.
    return withWindow(handle, [](Window &window) { state().engine->closeWindow(window); });
}

int op_get_window_data(GOGI_OperaWindow *handle, void **windowData)
{
    return withWindow(windowData ? handle : nullptr,
                      [&](Window &window) { *windowData = window.hostData(); });
}

int op_set_window_rect(GOGI_OperaWindow *handle, const GOGI_Rect *rect)
{
    // A window may lie outside the screen on any side, but not without limit: an x of -8192
    // passes, -8193 doesn't. With both at most 8192, x + width stays within 16384, far from
    // overflowing an int.
    if (!rect || isEmpty(*rect) || std::min(rect->x, rect->y) < -largestSide ||
        std::max({rect->x, rect->y, rect->width, rect->height}) > largestSide)
        return GOGI_BAD_ARGUMENT;
    return withWindow(handle, [&](Window &window) { window.viewport().setRect(*rect); });
}

int op_get_window_rect(GOGI_OperaWindow *handle, GOGI_Rect *rect)
{
    return withWindow(rect ? handle : nullptr,
                      [&](Window &window) { *rect = window.viewport().layer().rect; });
}

int op_set_window_transparent(GOGI_OperaWindow *handle, int transparent)
{
    return withWindow(handle, [&](Window &window) { window.setTransparent(transparent); });
}

int op_raise_window(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.viewport().raise(); });
}

int op_set_focus(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { state().engine->focus(window); });
}

int op_show_window(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.viewport().setShown(true); });
}

int op_hide_window(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.viewport().setShown(false); });
}

int op_set_rendering_mode(GOGI_OperaWindow *handle, int)
{
    // The mode has no effect. The empty action still checks the handle, so a stale one is
    // reported.
    return withWindow(handle, [](Window &) {});
}

int op_set_true_zoom(GOGI_OperaWindow *handle, int)
{
    return withWindow(handle, [](Window &) {});
}

int op_set_zoom(GOGI_OperaWindow *handle, double percent)
{
    return withWindow(handle, [&](Window &window) { window.setZoom(percent); });
}

int op_hide_scrollbars(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.hideScrollbars(); });
}

int op_open_url(GOGI_OperaWindow *handle, const char *url)
{
    return withWindow(url ? handle : nullptr, [&](Window &window) { window.open(url); });
}

int op_prev_page(GOGI_OperaWindow *handle)
{
    // Stays false both when the handle is unknown and when the loader didn't go back, so the host
    // gets GOGI_FAILED for either.
    bool went = false;
    withWindow(handle, [&](Window &window) { went = window.loader().goBack(); });
    return went ? GOGI_OK : GOGI_FAILED;
}

int op_next_page(GOGI_OperaWindow *handle)
{
    bool went = false;
    withWindow(handle, [&](Window &window) { went = window.loader().goForward(); });
    return went ? GOGI_OK : GOGI_FAILED;
}

int op_stop(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.loader().stop(); });
}

int op_reload(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.loader().reload(); });
}

int op_execute_atvef_javascript(GOGI_OperaWindow *handle, const char *script)
{
    return withWindow(script ? handle : nullptr, [&](Window &window) { window.loader().run(script); });
}

int op_get_document_icon_url(GOGI_OperaWindow *handle, const char **url)
{
    const int status =
        withWindow(url ? handle : nullptr, [&](Window &window) { *url = window.iconUrl().c_str(); });
    // The status is tested first, because *url has been set only if it is GOGI_OK; `url` itself
    // may be null otherwise. An empty address counts as no icon.
    return status == GOGI_OK && !**url ? GOGI_FAILED : status;
}

int op_set_spatial_navigation(GOGI_Opera *opera, int on)
{
    // Holds for all windows, as they share these settings. Document::serve() reads the same
    // setting when a page asks "page.navigates".
    return withEngine(opera, [&](Engine &engine) {
        webkit_settings_set_enable_spatial_navigation(engine.webKit().settings(), on);
    });
}

int op_set_sn_leave_listener(GOGI_OperaWindow *handle)
{
    return withWindow(handle, [](Window &window) { window.reportLeaving(); });
}

int op_clear_highlight(GOGI_OperaWindow *handle)
{
    return tellPage(handle, "highlight.clear");
}

int op_reset_navigation(GOGI_OperaWindow *handle)
{
    return tellPage(handle, "highlight.clear");
}

int op_mark_next_item_in_direction(GOGI_OperaWindow *handle, int direction, int x, int y, int, int)
{
    // The host gives the point in window pixels and the page gets it divided by the zoom: at a
    // zoom of 2, (640, 360) becomes (320, 180). The 1 remains only if there is no window, and then
    // tellPage() fails anyway.
    double zoom = 1;
    withWindow(handle, [&](Window &window) { zoom = window.zoom(); });
    return tellPage(handle, "highlight.next", {double(direction), x / zoom, y / zoom});
}
