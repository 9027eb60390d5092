#pragma once

/// Hands input codes from the host process to the processes that hold its input clients.

#include <nexus/types.h>

using NEXUS_InputRouterHandle = struct NEXUS_InputRouter *;
using NEXUS_InputRouterClientHandle = struct NEXUS_InputRouterClient *;

enum NEXUS_InputRouterDevice : unsigned {
    NEXUS_InputRouterDevice_eIrInput,
    NEXUS_InputRouterDevice_eUhfInput,
    NEXUS_InputRouterDevice_eKeypad,
    NEXUS_InputRouterDevice_eKeyboard,
    NEXUS_InputRouterDevice_eMouse,
    NEXUS_InputRouterDevice_eGeneric,
    NEXUS_InputRouterDevice_eMax
};

struct NEXUS_InputRouterCode {
    /// The code reaches the clients that have this bit, by its number, in their acceptedGroups.
    unsigned group = 0;
    NEXUS_InputRouterDevice deviceType = NEXUS_InputRouterDevice_eIrInput;
    unsigned index = 0;
    uint32_t code = 0;
    bool repeat = false;
};

struct NEXUS_InputRouterClientSettings {
    uint32_t acceptedGroups = 0xFFFFFFFF;
};

NEXUS_InputRouterHandle NEXUS_InputRouter_Create(unsigned index);
void NEXUS_InputRouter_Destroy(NEXUS_InputRouterHandle router);
/// Makes the client that NEXUS_InputClient_Acquire(id) reads.
NEXUS_InputRouterClientHandle NEXUS_InputRouter_CreateClient(NEXUS_InputRouterHandle router, unsigned id);
void NEXUS_InputRouter_DestroyClient(NEXUS_InputRouterClientHandle client);
void NEXUS_InputRouter_GetClientSettings(NEXUS_InputRouterClientHandle client,
                                         NEXUS_InputRouterClientSettings *settings);
NEXUS_Error NEXUS_InputRouter_SetClientSettings(NEXUS_InputRouterClientHandle client,
                                                const NEXUS_InputRouterClientSettings *settings);
void NEXUS_InputRouter_GetDefaultCode(NEXUS_InputRouterCode *code);
/// Never waits for a client.
NEXUS_Error NEXUS_InputRouter_SendCode(NEXUS_InputRouterHandle router, const NEXUS_InputRouterCode *code);
