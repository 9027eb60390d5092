/*
 * Translates DirectFB's key symbols, key identifiers and modifier masks into the engine's numbers.
 * engineKey() asks from the most specific rule to the most general, and the first that fits
 * decides, so the order of its steps matters.
 */
#include "keytranslation.h"

#include <browserengine/gogi.h>

#include <map>

namespace velmo::browser {

namespace {

// Goes before the other rules, and so can overrule them. The zeros are needed: without them the
// power keys would fall through to a later rule and reach the engine.
const std::map<int, int> bySymbol = {
    {DIKS_RETURN, GOGI_KEY_ENTER},
    {DIKS_OK, GOGI_KEY_ENTER},
    {DIKS_SELECT, GOGI_KEY_ENTER},
    {DIKS_CURSOR_LEFT, GOGI_KEY_LEFT},
    {DIKS_CURSOR_RIGHT, GOGI_KEY_RIGHT},
    {DIKS_CURSOR_UP, GOGI_KEY_UP},
    {DIKS_CURSOR_DOWN, GOGI_KEY_DOWN},
    {DIKS_CLEAR, GOGI_KEY_BACKSPACE},
    {DIKS_POWER, 0},
    {DIKS_POWER2, 0},
};

// Left and right variants share one code. The keypad's operators have codes of their own, while a
// plus typed elsewhere goes out as its symbol.
const std::map<int, int> byIdentifier = {
    {DIKI_SHIFT_L, GOGI_KEY_SHIFT},
    {DIKI_SHIFT_R, GOGI_KEY_SHIFT},
    {DIKI_CONTROL_L, GOGI_KEY_CONTROL},
    {DIKI_CONTROL_R, GOGI_KEY_CONTROL},
    {DIKI_ALT_L, GOGI_KEY_ALT},
    {DIKI_ALT_R, GOGI_KEY_ALT},
    {DIKI_CAPS_LOCK, GOGI_KEY_CAPS_LOCK},
    {DIKI_NUM_LOCK, GOGI_KEY_NUM_LOCK},
    {DIKI_SCROLL_LOCK, GOGI_KEY_SCROLL_LOCK},
    {DIKI_ESCAPE, GOGI_KEY_ESCAPE},
    {DIKI_LEFT, GOGI_KEY_LEFT},
    {DIKI_RIGHT, GOGI_KEY_RIGHT},
    {DIKI_UP, GOGI_KEY_UP},
    {DIKI_DOWN, GOGI_KEY_DOWN},
    {DIKI_TAB, GOGI_KEY_TAB},
    {DIKI_ENTER, GOGI_KEY_ENTER},
    {DIKI_KP_ENTER, GOGI_KEY_ENTER},
    {DIKI_SPACE, GOGI_KEY_SPACE},
    {DIKI_BACKSPACE, GOGI_KEY_BACKSPACE},
    {DIKI_INSERT, GOGI_KEY_INSERT},
    {DIKI_DELETE, GOGI_KEY_DELETE},
    {DIKI_HOME, GOGI_KEY_HOME},
    {DIKI_END, GOGI_KEY_END},
    {DIKI_PAGE_UP, GOGI_KEY_PAGE_UP},
    {DIKI_PAGE_DOWN, GOGI_KEY_PAGE_DOWN},
    {DIKI_PRINT, GOGI_KEY_PRINT},
    {DIKI_PAUSE, GOGI_KEY_PAUSE},
    {DIKI_KP_DIV, GOGI_KEY_DIVIDE},
    {DIKI_KP_MULT, GOGI_KEY_MULTIPLY},
    {DIKI_KP_MINUS, GOGI_KEY_SUBTRACT},
    {DIKI_KP_PLUS, GOGI_KEY_ADD},
};

constexpr std::pair<int, int> modifierBits[] = {
    {DIMM_SHIFT, GOGI_MODIFIER_SHIFT}, {DIMM_CONTROL, GOGI_MODIFIER_CONTROL}, {DIMM_ALT, GOGI_MODIFIER_ALT},
    {DIMM_META, GOGI_MODIFIER_META},   {DIMM_SUPER, GOGI_MODIFIER_SUPER},
};

} // namespace

int engineKey(DFBInputDeviceKeySymbol symbol, DFBInputDeviceKeyIdentifier identifier)
{
    if (const auto known = bySymbol.find(symbol); known != bySymbol.end())
        return known->second;
    // The upper byte tells the type of symbol, and only the lower one is passed on.
    if ((symbol & 0xff00) == DIKT_SPECIAL)
        return symbol & 0xff;
    // Relies on both rows of function keys being numbered without gaps: DIKI_F3 gives GOGI_KEY_F1
    // + 2.
    if (identifier >= DIKI_F1 && identifier <= DIKI_F12)
        return GOGI_KEY_F1 + (identifier - DIKI_F1);
    const auto known = byIdentifier.find(identifier);
    // What no rule knows, such as a letter, keeps its symbol as its code.
    return known != byIdentifier.end() ? known->second : int(symbol);
}

int ConvertModifiers(DFBInputDeviceModifierMask modifiers)
{
    int converted = 0;
    // Bits are moved one by one, as the two sides may number them differently. A modifier without
    // a row in the table is dropped.
    for (const auto &[theirs, ours] : modifierBits)
        converted |= modifiers & theirs ? ours : 0;
    return converted;
}

} // namespace velmo::browser
