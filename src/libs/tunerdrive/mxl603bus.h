#pragma once

/// How the MxL603's register driver reaches its chips. Nothing here locks: each tuner has a slot of its own
/// and uses it from one thread at a time. Failures are printed on standard output.

#include <nexus/i2c.h>

extern "C" {

/// The flags below, ORed over all accesses of a call.
using MxL603Status = uint8_t;
constexpr MxL603Status MxL603Success = 0;
constexpr MxL603Status MxL603Failed = 1;
constexpr MxL603Status MxL603InvalidParameter = 4;
constexpr MxL603Status MxL603UnknownDevice = 8;

/// On the I2C channel, by tuner index.
constexpr uint8_t MxL603Addresses[] = {0x63, 0x60};

struct MxL603I2cContext {
    NEXUS_I2cHandle i2c;
};

/// Both by tuner index.
extern MxL603I2cContext gs_pI2C_Contexts[6];
extern void *MxL603_OEM_DataPtr[4];

MxL603Status MxLWare603_GetID(uint8_t address, uint8_t *index);

/// Registers can be reached between these two. 0, or -1 when the channel can't be opened.
int MxLWare603_AcquireI2c(uint8_t index);
void MxLWare603_ReleaseI2c(uint8_t index);

/// Leaves the value alone when it fails.
MxL603Status MxLWare603_OEM_ReadRegister(uint8_t address, uint8_t reg, uint8_t *value);
MxL603Status MxLWare603_OEM_WriteRegister(uint8_t address, uint8_t reg, uint8_t value);
void MxLWare603_OEM_Sleep(uint16_t milliseconds);

/// Drives the tuners' power line: high for 1, else low. Always succeeds.
MxL603Status MxLWare603_gpioSetPower(uint8_t level);
/// That line's interrupt: sets the event that the context is.
void callback(void *context, int, int);
}
