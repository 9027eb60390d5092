#pragma once

#include <browserengine/gogi.h>

namespace velmo::videoplane {

/// Has `server` put the picture there, unless it lies there already, and waits a while for its answer. A clip
/// of less than 6 pixels hides it. On the engine's thread only.
bool placeVideoWindow(const GOGI_Rect &display, const GOGI_Rect &clip);

} // namespace velmo::videoplane
