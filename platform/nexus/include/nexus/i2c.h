#pragma once

/// The I2C channels, from any process. The front micro-controller listens on channel 3. On channel 1 sit
/// the MxL603 chips of frontend 0 (address 0x63) and frontend 1 (0x60), which need no board.

#include <nexus/types.h>

using NEXUS_I2cHandle = struct NEXUS_I2c *;

struct NEXUS_I2cSettings {
    /// In Hz.
    unsigned clockRate = 100000;
};

void NEXUS_I2c_GetDefaultSettings(NEXUS_I2cSettings *settings);
/// Null for the micro-controller's channel without a platform server.
NEXUS_I2cHandle NEXUS_I2c_Open(unsigned channel, const NEXUS_I2cSettings *settings);
void NEXUS_I2c_Close(NEXUS_I2cHandle i2c);

/// Both fail when no device answers at that 7-bit address.
NEXUS_Error NEXUS_I2c_Write(NEXUS_I2cHandle i2c, uint16_t address, uint8_t subAddress, const uint8_t *data,
                            size_t length);
NEXUS_Error NEXUS_I2c_ReadNoAddr(NEXUS_I2cHandle i2c, uint16_t address, uint8_t *data, size_t length);
