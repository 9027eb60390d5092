#pragma once

/// The I2C channels, from any process. The front micro-controller listens on channel 3, the only one wired.

#include <nexus/types.h>

using NEXUS_I2cHandle = struct NEXUS_I2c *;

struct NEXUS_I2cSettings {
    /// In Hz.
    unsigned clockRate = 100000;
};

void NEXUS_I2c_GetDefaultSettings(NEXUS_I2cSettings *settings);
/// Null without a platform server.
NEXUS_I2cHandle NEXUS_I2c_Open(unsigned channel, const NEXUS_I2cSettings *settings);
void NEXUS_I2c_Close(NEXUS_I2cHandle i2c);
