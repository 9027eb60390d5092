#include "mxl603bus.h"

#include <nexus/bkni.h>
#include <nexus/gpio.h>

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <unistd.h>
#include <utility>

MxL603I2cContext gs_pI2C_Contexts[6];
void *MxL603_OEM_DataPtr[4];

namespace {

constexpr unsigned i2cChannel = 1;
constexpr unsigned powerPin = 149;
/// The register whose number is written here is the one that the next read gives.
constexpr uint8_t readPointer = 0xFB;

/// Finds the index of a chip whose channel is open.
MxL603Status findOpenChip(uint8_t address, uint8_t &index)
{
    if (MxLWare603_GetID(address, &index) != MxL603Success)
        return MxL603UnknownDevice;
    if (!gs_pI2C_Contexts[index].i2c) {
        printf("handle gs_pI2C_Contexts[%d].i2c is NULL!!\n", index);
        return MxL603Failed;
    }
    return MxL603Success;
}

} // namespace

MxL603Status MxLWare603_GetID(uint8_t address, uint8_t *index)
{
    if (!index)
        return MxL603Failed;
    const uint8_t *found = std::find(std::begin(MxL603Addresses), std::end(MxL603Addresses), address);
    if (found == std::end(MxL603Addresses))
        return MxL603UnknownDevice;
    *index = uint8_t(found - MxL603Addresses);
    return MxL603Success;
}

int MxLWare603_AcquireI2c(uint8_t index)
{
    if (index >= std::size(gs_pI2C_Contexts))
        return -1;
    NEXUS_I2cSettings settings;
    NEXUS_I2c_GetDefaultSettings(&settings);
    settings.clockRate = 100'000;
    const NEXUS_I2cHandle i2c = NEXUS_I2c_Open(i2cChannel, &settings);
    if (!i2c)
        return -1;
    gs_pI2C_Contexts[index].i2c = i2c;
    return 0;
}

void MxLWare603_ReleaseI2c(uint8_t index)
{
    if (index < std::size(gs_pI2C_Contexts))
        NEXUS_I2c_Close(std::exchange(gs_pI2C_Contexts[index].i2c, nullptr));
}

MxL603Status MxLWare603_OEM_ReadRegister(uint8_t address, uint8_t reg, uint8_t *value)
{
    uint8_t index = 0;
    if (const MxL603Status status = findOpenChip(address, index))
        return status;
    const NEXUS_I2cHandle i2c = gs_pI2C_Contexts[index].i2c;
    if (NEXUS_I2c_Write(i2c, address, readPointer, &reg, 1) != NEXUS_SUCCESS) {
        printf("MxLWare603_OEM_ReadRegister devId 0x%2x subadr 0x%2x Register Step1 fail\n", address,
               readPointer);
        return MxL603Failed;
    }
    if (NEXUS_I2c_ReadNoAddr(i2c, address, value, 1) != NEXUS_SUCCESS) {
        printf("MxLWare603_OEM_ Read Register Step2 fail, tuner i2c %d\n", index);
        return MxL603Failed;
    }
    return MxL603Success;
}

MxL603Status MxLWare603_OEM_WriteRegister(uint8_t address, uint8_t reg, uint8_t value)
{
    uint8_t index = 0;
    if (const MxL603Status status = findOpenChip(address, index))
        return status;
    if (NEXUS_I2c_Write(gs_pI2C_Contexts[index].i2c, address, reg, &value, 1) != NEXUS_SUCCESS) {
        printf("MxLWare603_OEM_WriteRegister fail tuner i2c %d\n", index);
        return MxL603Failed;
    }
    return MxL603Success;
}

void MxLWare603_OEM_Sleep(uint16_t milliseconds)
{
    usleep(milliseconds * 1000u);
}

void callback(void *context, int, int)
{
    BKNI_SetEvent(static_cast<BKNI_EventHandle>(context));
}

MxL603Status MxLWare603_gpioSetPower(uint8_t level)
{
    BKNI_EventHandle event = nullptr;
    BKNI_CreateEvent(&event);

    NEXUS_GpioSettings settings;
    NEXUS_Gpio_GetDefaultSettings(0, &settings);
    settings.mode = NEXUS_GpioMode_eInput;
    settings.interruptMode = NEXUS_GpioInterrupt_eEdge;
    settings.interrupt = {[](void *context, int param) { callback(context, param, 0); }, event};
    const NEXUS_GpioHandle gpio = NEXUS_Gpio_OpenAux(powerPin, &settings);

    NEXUS_GpioStatus status;
    NEXUS_Gpio_GetStatus(gpio, &status);
    NEXUS_Gpio_GetSettings(gpio, &settings);
    settings.value = level == 1;
    NEXUS_Gpio_SetSettings(gpio, &settings);

    // The line first, so that no interrupt finds the event gone.
    NEXUS_Gpio_Close(gpio);
    BKNI_DestroyEvent(event);
    return MxL603Success;
}
