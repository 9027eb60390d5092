#pragma once

/// The general-purpose lines, from any process. Only the micro-controller's interrupt line is wired: pin 4
/// of type 4, high at rest.

#include <nexus/types.h>

using NEXUS_GpioHandle = struct NEXUS_Gpio *;

enum NEXUS_GpioMode : int { NEXUS_GpioMode_eInput = 0 };
enum NEXUS_GpioInterrupt : int { NEXUS_GpioInterrupt_eDisabled = 0, NEXUS_GpioInterrupt_eEdge = 3 };

struct NEXUS_GpioSettings {
    NEXUS_GpioMode mode = NEXUS_GpioMode_eInput;
    NEXUS_GpioInterrupt interruptMode = NEXUS_GpioInterrupt_eDisabled;
    NEXUS_CallbackDesc interrupt;
    /// What an output is driven to: 0 or 1.
    int value = 0;
};

struct NEXUS_GpioStatus {
    int value = 1;
    /// An interrupt came since the status was last read.
    bool interruptPending = false;
};

void NEXUS_Gpio_GetDefaultSettings(unsigned type, NEXUS_GpioSettings *settings);
/// typeAndPin is type << 16 | pin. Null without a platform server.
NEXUS_GpioHandle NEXUS_Gpio_OpenAux(unsigned typeAndPin, const NEXUS_GpioSettings *settings);
void NEXUS_Gpio_Close(NEXUS_GpioHandle gpio);
NEXUS_Error NEXUS_Gpio_GetStatus(NEXUS_GpioHandle gpio, NEXUS_GpioStatus *status);
void NEXUS_Gpio_GetSettings(NEXUS_GpioHandle gpio, NEXUS_GpioSettings *settings);
NEXUS_Error NEXUS_Gpio_SetSettings(NEXUS_GpioHandle gpio, const NEXUS_GpioSettings *settings);
