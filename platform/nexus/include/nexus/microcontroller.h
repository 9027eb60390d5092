#pragma once

/// The commands of the front micro-controller, sent over its I2C channel.

#include <nexus/i2c.h>

/// 1: the host is up; 0: it is going down.
void SetBootState(NEXUS_I2cHandle i2c, int state);
/// The "next boot state" says which kind of reboot the front panel asked for.
uint8_t GetmicroPNBS(NEXUS_I2cHandle i2c);
void ClearmicroPNBS(NEXUS_I2cHandle i2c);
/// On a PC this runs `reboot -f`. Works after the platform server has ended.
void RebootHost(NEXUS_I2cHandle i2c);
