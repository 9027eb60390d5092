#include "keycodes.h"

#include <browserengine/gogi.h>

#include <iterator>
#include <string_view>

namespace velmo::browser {

namespace {

constexpr int F(int number)
{
    return GOGI_KEY_F1 + number - 1;
}

// clang-format off
constexpr int basic_US_keycodes[] = {
    0, GOGI_KEY_ESCAPE,
    '1', '2', '3', '4', '5', '6', '7', '8', '9', '0', GOGI_KEY_SUBTRACT, '=', GOGI_KEY_BACKSPACE,
    GOGI_KEY_TAB, 'q', 'w', 'e', 'r', 't', 'y', 'u', 'i', 'o', 'p', '[', ']', GOGI_KEY_ENTER,
    GOGI_KEY_CONTROL, 'a', 's', 'd', 'f', 'g', 'h', 'j', 'k', 'l', ';', '\'', '`',
    GOGI_KEY_SHIFT, '\\', 'z', 'x', 'c', 'v', 'b', 'n', 'm', ',', '.', '/', GOGI_KEY_SHIFT,
    /* 55 */ GOGI_KEY_MULTIPLY, GOGI_KEY_ALT, GOGI_KEY_SPACE, GOGI_KEY_CAPS_LOCK,
    /* 59 */ F(1), F(2), F(3), F(4), F(5), F(6), F(7), F(8), F(9), F(10),
    /* 69 */ GOGI_KEY_NUM_LOCK, GOGI_KEY_SCROLL_LOCK,
    /* 71 */ '7', '8', '9', GOGI_KEY_SUBTRACT, '4', '5', '6', GOGI_KEY_ADD, '1', '2', '3', '0', '.',
    /* 84 */ GOGI_KEY_ADD, F(13), GOGI_KEY_SHIFT, F(11), F(12),
    /* 89 */ F(14), F(15), F(16), F(17), F(18), F(19), F(20),
    /* 96 */ GOGI_KEY_ENTER, GOGI_KEY_CONTROL, GOGI_KEY_DIVIDE, GOGI_KEY_PRINT, GOGI_KEY_ALT, 0,
    /* 102 */ GOGI_KEY_HOME, GOGI_KEY_UP, GOGI_KEY_PAGE_UP, GOGI_KEY_LEFT, GOGI_KEY_RIGHT,
    /* 107 */ GOGI_KEY_END, GOGI_KEY_DOWN, GOGI_KEY_PAGE_DOWN, GOGI_KEY_INSERT, GOGI_KEY_DELETE,
};
// clang-format on
static_assert(std::size(basic_US_keycodes) == 112);

/// Only the typewriter's keys change with Shift; a blank stands for one that doesn't.
constexpr std::string_view basic_shift_US_keycodes =
    R"(  !@#$%^&*()_+  QWERTYUIOP{}  ASDFGHJKL:"~ |ZXCVBNM<>?)";

} // namespace

int TranslateGogiKey(int key, int modifier)
{
    const size_t index = size_t(key);
    if (index >= std::size(basic_US_keycodes))
        return key;
    const bool shifted = (modifier & GOGI_MODIFIER_SHIFT) && index < basic_shift_US_keycodes.size() &&
                         basic_shift_US_keycodes[index] != ' ';
    return shifted ? basic_shift_US_keycodes[index] : basic_US_keycodes[index];
}

} // namespace velmo::browser
