#pragma once

/// From DirectFB's keys to the engine's.

#include <directfb.h>

namespace velmo::browser {

/// 0 for a key that the engine shall not get.
int engineKey(DFBInputDeviceKeySymbol symbol, DFBInputDeviceKeyIdentifier identifier);
int ConvertModifiers(DFBInputDeviceModifierMask modifiers);

} // namespace velmo::browser
