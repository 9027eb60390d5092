#pragma once

/// What all calls of the chip's interface share. A handle is a token, never an address: null and stale
/// ones are refused. Any call may be made from any thread, also from a callback.

#include <cstddef>
#include <cstdint>

/// 0 is success.
using NEXUS_Error = int;
constexpr NEXUS_Error NEXUS_SUCCESS = 0;
constexpr NEXUS_Error NEXUS_NOT_INITIALIZED = 1;
constexpr NEXUS_Error NEXUS_INVALID_PARAMETER = 2;
constexpr NEXUS_Error NEXUS_OUT_OF_MEMORY = 3;
constexpr NEXUS_Error NEXUS_TIMEOUT = 5;
constexpr NEXUS_Error NEXUS_OS_ERROR = 6;
constexpr NEXUS_Error NEXUS_NOT_SUPPORTED = 8;
constexpr NEXUS_Error NEXUS_NOT_AVAILABLE = 10;

/// As the index of an Open call: whichever is free.
constexpr unsigned NEXUS_ANY_ID = 0xFEFEFEFE;

using NEXUS_Callback = void (*)(void *context, int param);

/// Each installed callback runs on a thread of its own, never inside the call that installs it. Events that
/// come while it waits for its turn are merged into one call. Replacing or clearing it, and closing its
/// handle, return after a running call has ended (unless made from that call), and none follows.
struct NEXUS_CallbackDesc {
    NEXUS_Callback callback = nullptr;
    void *context = nullptr;
    int param = 0;
};

/// Holds back all callbacks of a handle, after waiting for those that run.
void NEXUS_StopCallbacks(void *handle);
/// Lets them run again; what happened in between is reported now.
void NEXUS_StartCallbacks(void *handle);

struct NEXUS_Rect {
    int16_t x = 0;
    int16_t y = 0;
    uint16_t width = 0;
    uint16_t height = 0;
};

enum NEXUS_VideoFormat : int {
    NEXUS_VideoFormat_eUnknown = 0,
    NEXUS_VideoFormat_e480p = 24,
    NEXUS_VideoFormat_e1080i = 26,
    NEXUS_VideoFormat_e1080p = 32,
    NEXUS_VideoFormat_e720p = 34,
    NEXUS_VideoFormat_eMax
};

enum NEXUS_VideoOrientation : int {
    NEXUS_VideoOrientation_e2D,
    NEXUS_VideoOrientation_e3D_LeftRight,
    NEXUS_VideoOrientation_e3D_OverUnder
};

/// The size of tables that are indexed by an audio codec.
constexpr unsigned NEXUS_MAX_AUDIO_CODECS = 35;

using NEXUS_AudioDacHandle = struct NEXUS_AudioDac *;
using NEXUS_AudioOutputHandle = struct NEXUS_AudioOutput *;
using NEXUS_DisplayHandle = struct NEXUS_Display *;
using NEXUS_FrontendHandle = struct NEXUS_Frontend *;
using NEXUS_HdmiOutputHandle = struct NEXUS_HdmiOutput *;
using NEXUS_HeapHandle = struct NEXUS_Heap *;
using NEXUS_VideoOutputHandle = struct NEXUS_VideoOutput *;
using NEXUS_VideoWindowHandle = struct NEXUS_VideoWindow *;
