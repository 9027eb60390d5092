#pragma once

/// Reads the input router's codes, from any process.

#include <nexus/inputrouter.h>

using NEXUS_InputClientHandle = struct NEXUS_InputClient *;

struct NEXUS_InputClientSettings {
    /// One bit for each NEXUS_InputRouterDevice whose codes are wanted.
    uint32_t filterMask = 0xFFFFFFFF;
    NEXUS_CallbackDesc codeAvailable;
};

/// Null without a platform server, and while somebody else holds the client. The handle outlives its
/// server and joins the next one.
NEXUS_InputClientHandle NEXUS_InputClient_Acquire(unsigned id);
void NEXUS_InputClient_Release(NEXUS_InputClientHandle client);
void NEXUS_InputClient_GetSettings(NEXUS_InputClientHandle client, NEXUS_InputClientSettings *settings);
NEXUS_Error NEXUS_InputClient_SetSettings(NEXUS_InputClientHandle client,
                                          const NEXUS_InputClientSettings *settings);
/// Never waits: succeeds with *count 0 when no code is there.
NEXUS_Error NEXUS_InputClient_GetCodes(NEXUS_InputClientHandle client, NEXUS_InputRouterCode *codes,
                                       unsigned capacity, unsigned *count);
