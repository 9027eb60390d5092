#pragma once

namespace velmo::browser {

/// The engine's key for a Linux key code on a US keyboard, with or without Shift among the engine's
/// modifiers. Numbers outside 0 to 111 are the engine's already.
int TranslateGogiKey(int key, int modifier);

} // namespace velmo::browser
