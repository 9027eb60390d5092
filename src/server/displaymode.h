#pragma once

/// The resolution and 3D orientation in force, and changing them.

#include <nexus/types.h>

#include <atomic>
#include <optional>

namespace velmo {

/// Any thread reads these; they change under the DisplayLock.
inline std::atomic<NEXUS_VideoFormat> resolution = NEXUS_VideoFormat_e720p;
inline std::atomic<NEXUS_VideoOrientation> orientation = NEXUS_VideoOrientation_e2D;

/// The code of the resolution to start with.
inline int g_settingsResolution = -1;

/// Takes the command line's choices, each -1 when not given, over the settings file's.
void setInitialResolution(int resolutionCode, int mode3d);

/// Applies a mode; what is left out stays as it was last asked for. A format that the television can't show
/// is replaced by the best one that it can. Any thread; blocks for a tenth of a second, at worst for 5
/// seconds.
bool setResolution(std::optional<NEXUS_VideoFormat> newFormat,
                   std::optional<NEXUS_VideoOrientation> newOrientation);

} // namespace velmo
