#pragma once

/// The host's keys, as WebKit wants them.

#include <cstdint>

namespace velmo::web {

struct Key {
    /// An XKB symbol; 0 for a code that is no key.
    uint32_t symbol = 0;
    /// Its XKB key code on a US keyboard, which gives a page its event's `code`; 0 when it has none.
    uint32_t position = 0;
};

Key translateKey(int gogiKey);
/// The remote's Back has several names.
bool isBack(int gogiKey);
uint32_t translateModifiers(int gogiModifiers);

} // namespace velmo::web
