#pragma once

#include <browserengine/events.h>

#include <functional>

namespace velmo::web {

/// Tells the host of an event in one window, and answers whether the host has handled it.
using Notifier = std::function<bool(GOGI_Event event, GogiOperaEventData data)>;

/// What a page has written is cut to this before the host sees it.
constexpr size_t maxTextSize = 4096;

} // namespace velmo::web
