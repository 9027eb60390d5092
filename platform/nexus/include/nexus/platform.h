#pragma once

/// Starting the chip. The one process that calls NEXUS_Platform_Init hosts the board, and only it can drive
/// display, HDMI, compositor, infrared receiver, input router, LED and watchdog. Once it has started the
/// platform server, other processes join by themselves at their first call, and join again when a new
/// server takes the place of one that ended.

#include <nexus/types.h>

constexpr unsigned NEXUS_MAX_HEAPS = 8;
constexpr unsigned NEXUS_MAX_FRONTENDS = 2;

struct NEXUS_PlatformSettings {
    /// False leaves the frontends to NEXUS_Platform_InitFrontend.
    bool openFrontend = true;
    // The sizing of the chip's own buffers and buses, which has no effect on a PC.
    unsigned videoBufferCount = 0;
    unsigned transportInputCount = 0;
    unsigned maxParserRate = 0;
    unsigned maxPlaybackRate = 0;
};

void NEXUS_Platform_GetDefaultSettings(NEXUS_PlatformSettings *settings);
/// Fails at once while another process hosts the board. Starts threads: fork before, not after.
NEXUS_Error NEXUS_Platform_Init(const NEXUS_PlatformSettings *settings);
NEXUS_Error NEXUS_Platform_InitFrontend();
/// Closes every handle that the process left open.
void NEXUS_Platform_Uninit();

/// Any slot may be empty.
struct NEXUS_PlatformConfiguration {
    struct {
        NEXUS_HdmiOutputHandle hdmi[1] = {};
        NEXUS_AudioDacHandle audioDacs[1] = {};
    } outputs;
    NEXUS_HeapHandle heap[NEXUS_MAX_HEAPS] = {};
    NEXUS_FrontendHandle frontend[NEXUS_MAX_FRONTENDS] = {};
};

void NEXUS_Platform_GetConfiguration(NEXUS_PlatformConfiguration *configuration);
NEXUS_HeapHandle NEXUS_Platform_GetFramebufferHeap(unsigned displayIndex);

enum NEXUS_ClientMode : int { NEXUS_ClientMode_eUnprotected, NEXUS_ClientMode_eProtected };

struct NEXUS_ClientConfiguration {
    NEXUS_ClientMode mode = NEXUS_ClientMode_eProtected;
    NEXUS_HeapHandle heap[NEXUS_MAX_HEAPS] = {};
};

struct NEXUS_PlatformStartServerSettings {
    /// Must be set: the board knows no other kind of client.
    bool allowUnauthenticatedClients = false;
    NEXUS_ClientConfiguration unauthenticatedConfiguration;
};

void NEXUS_Platform_GetDefaultStartServerSettings(NEXUS_PlatformStartServerSettings *settings);
NEXUS_Error NEXUS_Platform_StartServer(const NEXUS_PlatformStartServerSettings *settings);
void NEXUS_Platform_StopServer();

struct NEXUS_ClientAuthenticationSettings;

/// Succeeds when a platform server runs. The settings are null.
NEXUS_Error NEXUS_Platform_AuthenticatedJoin(const NEXUS_ClientAuthenticationSettings *settings);
void NEXUS_Platform_GetClientConfiguration(NEXUS_ClientConfiguration *configuration);
