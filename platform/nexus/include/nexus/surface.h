#pragma once

/// Pixels that a process draws and hands to the compositor. Works without a board.

#include <nexus/types.h>

using NEXUS_SurfaceHandle = struct NEXUS_Surface *;

enum NEXUS_PixelFormat : int {
    /// 0xAARRGGBB in the processor's byte order, premultiplied.
    NEXUS_PixelFormat_eA8_R8_G8_B8 = 19
};

struct NEXUS_SurfaceCreateSettings {
    NEXUS_PixelFormat pixelFormat = NEXUS_PixelFormat_eA8_R8_G8_B8;
    /// 1 to 4096 each.
    unsigned width = 0;
    unsigned height = 0;
};

struct NEXUS_SurfaceMemory {
    void *buffer = nullptr;
    /// Bytes from one row to the next.
    unsigned pitch = 0;
};

void NEXUS_Surface_GetDefaultCreateSettings(NEXUS_SurfaceCreateSettings *settings);
/// A new surface is transparent.
NEXUS_SurfaceHandle NEXUS_Surface_Create(const NEXUS_SurfaceCreateSettings *settings);
/// What a surface client shows of it stays on the display.
void NEXUS_Surface_Destroy(NEXUS_SurfaceHandle surface);
NEXUS_Error NEXUS_Surface_GetMemory(NEXUS_SurfaceHandle surface, NEXUS_SurfaceMemory *memory);
/// Writes the processor's cache back, which a PC does not need.
inline void NEXUS_Surface_Flush(NEXUS_SurfaceHandle) {}
