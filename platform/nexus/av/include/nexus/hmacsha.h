#pragma once

/// The chip's hash engine, as far as SHA-1 of one block of its own memory. Any thread; needs no board.

#include <nexus/types.h>

struct NEXUS_HMACSHA_OpSettings {
    const void *dataAddress = nullptr;
    size_t dataSize = 0;
    /// Which of the engine's contexts does the work; callers that hash at the same time use different ones.
    unsigned context = 0;
};

struct NEXUS_HMACSHA_DigestOutput {
    uint8_t digestData[32] = {};
    unsigned digestSize = 0;
};

void NEXUS_HMACSHA_GetDefaultOpSettings(NEXUS_HMACSHA_OpSettings *settings);
/// Returns with the digest.
NEXUS_Error NEXUS_HMACSHA_PerformOp(const NEXUS_HMACSHA_OpSettings *settings,
                                    NEXUS_HMACSHA_DigestOutput *output);
