/*
 * Translates the host's key codes and modifier bits into WPE's. A key is looked up by name first,
 * then among the function keys, and is last taken as a Unicode character. Characters get their
 * symbol from WPE and their position from the rows of a US keyboard. What fits nowhere yields an
 * empty Key.
 */
#include "screen/keys.h"

#include <browserengine/gogi.h>

#include <linux/input-event-codes.h>
#include <wpe/wpe.h>

#include <cctype>
#include <string_view>

namespace velmo::web {

namespace {

// XKB key codes are Linux's plus 8: Q is 16 there and 24 here.
constexpr uint32_t linuxToXkb = 8;

// Searched before the character test in translateKey(), so an entry here wins over it.
constexpr struct {
    int gogi;
    uint32_t symbol;
    uint32_t linuxCode;
} namedKeys[] = {
    {GOGI_KEY_HOME, WPE_KEY_Home, KEY_HOME},
    {GOGI_KEY_END, WPE_KEY_End, KEY_END},
    {GOGI_KEY_PAGE_UP, WPE_KEY_Page_Up, KEY_PAGEUP},
    {GOGI_KEY_PAGE_DOWN, WPE_KEY_Page_Down, KEY_PAGEDOWN},
    {GOGI_KEY_UP, WPE_KEY_Up, KEY_UP},
    {GOGI_KEY_DOWN, WPE_KEY_Down, KEY_DOWN},
    {GOGI_KEY_LEFT, WPE_KEY_Left, KEY_LEFT},
    {GOGI_KEY_RIGHT, WPE_KEY_Right, KEY_RIGHT},
    {GOGI_KEY_ESCAPE, WPE_KEY_Escape, KEY_ESC},
    {GOGI_KEY_DIVIDE, WPE_KEY_KP_Divide, KEY_KPSLASH},
    {GOGI_KEY_MULTIPLY, WPE_KEY_KP_Multiply, KEY_KPASTERISK},
    {GOGI_KEY_ADD, WPE_KEY_KP_Add, KEY_KPPLUS},
    {GOGI_KEY_SUBTRACT, WPE_KEY_minus, KEY_MINUS},
    {GOGI_KEY_INSERT, WPE_KEY_Insert, KEY_INSERT},
    {GOGI_KEY_DELETE, WPE_KEY_Delete, KEY_DELETE},
    {GOGI_KEY_BACKSPACE, WPE_KEY_BackSpace, KEY_BACKSPACE},
    {GOGI_KEY_TAB, WPE_KEY_Tab, KEY_TAB},
    {GOGI_KEY_SPACE, WPE_KEY_space, KEY_SPACE},
    {GOGI_KEY_ENTER, WPE_KEY_Return, KEY_ENTER},
    {GOGI_KEY_ALT, WPE_KEY_Alt_L, KEY_LEFTALT},
    {GOGI_KEY_SHIFT, WPE_KEY_Shift_L, KEY_LEFTSHIFT},
    {GOGI_KEY_CONTROL, WPE_KEY_Control_L, KEY_LEFTCTRL},
    {GOGI_KEY_CAPS_LOCK, WPE_KEY_Caps_Lock, KEY_CAPSLOCK},
    {GOGI_KEY_NUM_LOCK, WPE_KEY_Num_Lock, KEY_NUMLOCK},
    {GOGI_KEY_SCROLL_LOCK, WPE_KEY_Scroll_Lock, KEY_SCROLLLOCK},
    {GOGI_KEY_PAUSE, WPE_KEY_Pause, KEY_PAUSE},
    {GOGI_KEY_PRINT, WPE_KEY_Print, KEY_SYSRQ},
    // remote.js gives these their names.
    {GOGI_KEY_PLAY_PAUSE, WPE_KEY_AudioPlay, KEY_PLAYPAUSE},
    {GOGI_KEY_WEBOS_BACK, WPE_KEY_F21, KEY_F21},
    {GOGI_KEY_TIZEN_BACK, WPE_KEY_F22, KEY_F22},
};

// The characters must stand in the order of Linux's codes, without gaps, because a position is the
// first code plus the index.
constexpr struct {
    std::string_view characters;
    uint32_t firstLinuxCode;
} rows[] = {{"1234567890-=", KEY_1}, {"qwertyuiop[]", KEY_Q}, {"asdfghjkl;'`", KEY_A}, {"zxcvbnm,./", KEY_Z}};

constexpr struct {
    int gogi;
    uint32_t wpe;
} modifiers[] = {
    {GOGI_MODIFIER_CONTROL, wpe_input_keyboard_modifier_control},
    {GOGI_MODIFIER_SHIFT, wpe_input_keyboard_modifier_shift},
    {GOGI_MODIFIER_ALT, wpe_input_keyboard_modifier_alt},
    {GOGI_MODIFIER_META | GOGI_MODIFIER_SUPER, wpe_input_keyboard_modifier_meta},
};

uint32_t positionOf(int character)
{
    for (const auto &row : rows) {
        // The test keeps larger characters out of tolower() and the cast: cut to a byte, 0x141
        // would pass for 0x41, an A.
        const size_t index =
            character < 128 ? row.characters.find(char(std::tolower(character))) : row.characters.npos;
        // An E becomes e, at index 2 of the second row: 16 + 2 + 8 = 26.
        if (index != row.characters.npos)
            return row.firstLinuxCode + index + linuxToXkb;
    }
    return 0;
}

} // namespace

Key translateKey(int key)
{
    for (const auto &named : namedKeys) {
        if (named.gogi == key)
            return {named.symbol, named.linuxCode + linuxToXkb};
    }
    // Relies on both sets numbering their function keys in sequence: F5 is the first symbol plus
    // 4. These get no position.
    if (key >= GOGI_KEY_F1 && key <= GOGI_KEY_F20)
        return {uint32_t(WPE_KEY_F1 + key - GOGI_KEY_F1), 0};
    // Leaves out control codes, and from 0xD800 to 0xF8FF the surrogates and the private use area,
    // which stand for no character. Such a code gives symbol 0 unless it was named above.
    const bool isCharacter = key >= ' ' && key <= 0x10FFFF && (key < 0xD800 || key > 0xF8FF);
    return isCharacter ? Key{wpe_unicode_to_key_code(key), positionOf(key)} : Key();
}

bool isBack(int key)
{
    return key == GOGI_KEY_ESCAPE || key == GOGI_KEY_BACKSPACE || key == GOGI_KEY_WEBOS_BACK ||
           key == GOGI_KEY_TIZEN_BACK;
}

uint32_t translateModifiers(int gogiModifiers)
{
    uint32_t translated = 0;
    // One common bit is enough, so Meta, Super or both give meta. Bits without an entry are
    // dropped.
    for (const auto &[gogi, wpe] : modifiers)
        translated |= gogiModifiers & gogi ? wpe : 0;
    return translated;
}

} // namespace velmo::web
