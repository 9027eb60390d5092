/*
 * Sets up the host's screen and fonts, and passes its keys, pointer and wheel on to windows. All
 * calls share the one state(): a painter has to be given before a screen, and fonts before
 * op_create_opera(), which hands the list over as it is then. Input goes through actOn(), which
 * answers GOGI_BAD_ARGUMENT when there is no window for it.
 */
#include "calls/state.h"

#include <fontconfig/fontconfig.h>

#include <fontconfig/fcfreetype.h>

using namespace velmo::web;

namespace {

Window *windowAt(GOGI_Screen *screen, int x, int y)
{
    return state().engine && state().owns(screen) ? state().engine->windowAt(x, y) : nullptr;
}

} // namespace

int gogi_init_dfb(_IDirectFB *dfb)
{
    state().hasPainter = dfb;
    return dfb ? GOGI_OK : GOGI_BAD_ARGUMENT;
}

int gogi_new_screen(int width, int height, int, int format, _IDirectFBSurface *backBuffer, void *callbackData,
                    GOGI_Screen **screen)
{
    // A second screen is refused until gogi_shutdown() has reset the state, after which a painter
    // has to be given again.
    if (!state().hasPainter || state().screen)
        return GOGI_FAILED;
    if (std::min(width, height) <= 0 || std::max(width, height) > largestSide ||
        !Screen::knowsFormat(format) || !backBuffer || !screen)
        return GOGI_BAD_ARGUMENT;
    state().screen = std::make_unique<Screen>(width, height, format, backBuffer, callbackData);
    *screen = state().screenHandle();
    return GOGI_OK;
}

int gogi_set_flush_callback(GOGI_FlushCallback flush, GOGI_Screen *screen)
{
    if (!state().owns(screen))
        return GOGI_BAD_ARGUMENT;
    state().screen->setFlushCallback(flush);
    return GOGI_OK;
}

int gogi_set_scroll_callback(GOGI_ScrollCallback, GOGI_Screen *screen)
{
    return state().owns(screen) ? GOGI_OK : GOGI_BAD_ARGUMENT;
}

int gogi_update_screen(GOGI_Screen *screen)
{
    if (!state().owns(screen))
        return GOGI_BAD_ARGUMENT;
    state().screen->invalidate(state().screen->rect());
    state().screen->present();
    return GOGI_OK;
}

int gogi_add_font(const char *path)
{
    if (!path || !g_file_test(path, G_FILE_TEST_IS_REGULAR))
        return GOGI_BAD_ARGUMENT;
    int faces = 0;
    // Asks for the first face, index 0; an answer shows that fontconfig can read the file.
    const Owned<FcPattern, FcPatternDestroy> font(
        FcFreeTypeQuery(reinterpret_cast<const FcChar8 *>(path), 0, nullptr, &faces));
    if (!font)
        return GOGI_FAILED;
    state().fontFiles.push_back(realPath(path));
    return GOGI_OK;
}

int gogi_keyboard_evt(int event, int key, int modifiers)
{
    return actOn(state().engine ? state().engine->focusedWindow() : nullptr,
                 [&](Window &window) { window.sendKey(event == GOGI_KEY_PRESSED, key, modifiers); });
}

int gogi_mouse_evt(int event, int x, int y, int button, int, int modifiers, GOGI_Screen *screen)
{
    return actOn(windowAt(screen, x, y), [&](Window &window) {
        // The focus moves before the press is sent, so the window has it when the press arrives.
        if (event == GOGI_MOUSE_PRESS)
            state().engine->focus(window);
        window.viewport().sendPointer(event, x, y, button, modifiers);
    });
}

int gogi_wheel_evt(int, int x, int y, int delta, int modifiers, GOGI_Screen *screen)
{
    return actOn(windowAt(screen, x, y),
                 [&](Window &window) { window.viewport().sendWheel(x, y, delta, modifiers); });
}

void gogi_shutdown()
{
    // The engine refers to the screen, and the assignment below replaces the screen before the
    // engine, in the order of State's members. So the engine has to end first.
    if (state().engine)
        op_terminate_opera(state().engine->handle());
    state() = {};
}
