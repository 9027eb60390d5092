#pragma once

/// The infrared receiver. Host process only.

#include <nexus/types.h>

using NEXUS_IrInputHandle = struct NEXUS_IrInput *;

/// The only protocol that the box's remote control speaks.
enum NEXUS_IrInputMode : int { NEXUS_IrInputMode_eNone = 0, NEXUS_IrInputMode_eRc6 = 22 };

struct NEXUS_IrInputSettings {
    NEXUS_IrInputMode mode = NEXUS_IrInputMode_eNone;
    NEXUS_CallbackDesc dataReady;
};

struct NEXUS_IrInputEvent {
    uint32_t code = 0;
    bool repeat = false;
};

void NEXUS_IrInput_GetDefaultSettings(NEXUS_IrInputSettings *settings);
NEXUS_IrInputHandle NEXUS_IrInput_Open(unsigned index, const NEXUS_IrInputSettings *settings);
void NEXUS_IrInput_Close(NEXUS_IrInputHandle input);
/// Never waits. *overflow tells that events were lost since the last call.
NEXUS_Error NEXUS_IrInput_GetEvents(NEXUS_IrInputHandle input, NEXUS_IrInputEvent *events, size_t capacity,
                                    size_t *count, bool *overflow);
