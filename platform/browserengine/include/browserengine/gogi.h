#pragma once

/// The browser engine's screen and input. All of the engine belongs to one thread of its host, and calls
/// back only from inside the host's calls. Calls answer GOGI_OK or a negative status.

#include <cstdint>

struct _IDirectFB;
struct _IDirectFBSurface;

struct GOGI_Screen;

enum GOGI_Status { GOGI_OK = 0, GOGI_FAILED = -1, GOGI_BAD_ARGUMENT = -2, GOGI_NOT_HANDLED = -3 };

struct GOGI_Rect {
    int32_t x = 0, y = 0, width = 0, height = 0;
};

/// Named by their channels from the lowest bits up, with premultiplied alpha. RGBA16 alone is named from the
/// other end and has its alpha on top, as DirectFB's ARGB4444.
enum GOGI_PixelFormat {
    GOGI_BGRA32 = 100,
    GOGI_RGBA32,
    GOGI_ABGR32,
    GOGI_RGBA16,
    GOGI_ABGR16,
    GOGI_RGB16,
    GOGI_BGR16
};

enum GOGI_Modifier {
    GOGI_MODIFIER_CONTROL = 1,
    GOGI_MODIFIER_SHIFT = 2,
    GOGI_MODIFIER_ALT = 4,
    GOGI_MODIFIER_META = 8,
    GOGI_MODIFIER_SUPER = 16
};

/// Keys without a character; the others go by their code point.
enum GOGI_Key {
    GOGI_KEY_F1 = 0xE001, ///< and so on to F20
    GOGI_KEY_F20 = 0xE014,
    GOGI_KEY_HOME = 0xE025,
    GOGI_KEY_END,
    GOGI_KEY_PAGE_UP,
    GOGI_KEY_PAGE_DOWN,
    GOGI_KEY_UP,
    GOGI_KEY_DOWN,
    GOGI_KEY_LEFT,
    GOGI_KEY_RIGHT,
    GOGI_KEY_ESCAPE,
    GOGI_KEY_DIVIDE,
    GOGI_KEY_MULTIPLY,
    GOGI_KEY_ADD,
    GOGI_KEY_SUBTRACT,
    GOGI_KEY_INSERT,
    GOGI_KEY_DELETE,
    GOGI_KEY_BACKSPACE,
    GOGI_KEY_TAB,
    GOGI_KEY_SPACE,
    GOGI_KEY_ENTER,
    GOGI_KEY_ALT,
    GOGI_KEY_SHIFT,
    GOGI_KEY_CONTROL,
    GOGI_KEY_CAPS_LOCK = 0xE050,
    GOGI_KEY_NUM_LOCK,
    GOGI_KEY_SCROLL_LOCK,
    GOGI_KEY_PAUSE,
    GOGI_KEY_PRINT,
    /// Pages see the key "MediaPlayPause".
    GOGI_KEY_PLAY_PAUSE = 0xE060,
    /// Back, for pages that were written for other televisions. They know it by this number.
    GOGI_KEY_WEBOS_BACK = 461,
    GOGI_KEY_TIZEN_BACK = 10009
};

enum GOGI_KeyEvent { GOGI_KEY_PRESSED = 0, GOGI_KEY_RELEASED = 1 };
enum GOGI_MouseEvent { GOGI_MOUSE_MOVE = 0, GOGI_MOUSE_PRESS, GOGI_MOUSE_RELEASE, GOGI_MOUSE_WHEEL };
enum GOGI_MouseButton { GOGI_BUTTON_LEFT = 1, GOGI_BUTTON_RIGHT, GOGI_BUTTON_MIDDLE, GOGI_BUTTON_NONE };

/// These parts of the back buffer are new.
using GOGI_FlushCallback = void (*)(const GOGI_Rect *rects, int count, void *data);
/// Offers to move a part of the screen by copying. This engine repaints instead, and never asks for it.
using GOGI_ScrollCallback = int (*)(const GOGI_Rect *rect, int dx, int dy, void *data);

int gogi_init_dfb(_IDirectFB *dfb);
/// There is one screen. The engine locks the back buffer while it paints, and goes by the pitch that the
/// lock reports; where no window lies, it paints transparent black.
int gogi_new_screen(int width, int height, int stride, int format, _IDirectFBSurface *backBuffer,
                    void *callbackData, GOGI_Screen **screen);
int gogi_set_flush_callback(GOGI_FlushCallback flush, GOGI_Screen *screen);
int gogi_set_scroll_callback(GOGI_ScrollCallback scroll, GOGI_Screen *screen);
/// Paints and flushes the whole screen.
int gogi_update_screen(GOGI_Screen *screen);

/// Adds a font to those of the system; before op_create_opera. Fails when the file holds none.
int gogi_add_font(const char *path);

/// Goes to the window that has the focus.
int gogi_keyboard_evt(int event, int key, int modifiers);
/// Both go to the topmost window at that point of the screen; a press gives it the focus.
int gogi_mouse_evt(int event, int x, int y, int button, int clicks, int modifiers, GOGI_Screen *screen);
/// A delta of +1 scrolls down.
int gogi_wheel_evt(int event, int x, int y, int delta, int modifiers, GOGI_Screen *screen);

/// After op_terminate_opera. Harmless when nothing was set up.
void gogi_shutdown();
