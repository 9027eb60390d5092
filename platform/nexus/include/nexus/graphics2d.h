#pragma once

/// The 2D engine, which libraries are handed to draw with. On a PC they draw with the processor instead.

using NEXUS_Graphics2DHandle = struct NEXUS_Graphics2D *;

struct NEXUS_Graphics2DOpenSettings {};

inline void NEXUS_Graphics2D_GetDefaultOpenSettings(NEXUS_Graphics2DOpenSettings *) {}
/// There is only the engine 0.
NEXUS_Graphics2DHandle NEXUS_Graphics2D_Open(unsigned index, const NEXUS_Graphics2DOpenSettings *settings);
inline void NEXUS_Graphics2D_Close(NEXUS_Graphics2DHandle) {}
