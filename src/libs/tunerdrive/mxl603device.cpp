#include "mxl603api.h"
#include "registers.h"

#include <cstdio>
#include <iterator>

using velmo::Registers;

namespace {

bool isEndMarker(const MxL603RegisterEntry &entry)
{
    return entry.reg == 0 && entry.mask == 0 && entry.value == 0;
}

/// Keeps the bits outside the mask.
MxL603Status writeMasked(uint8_t address, uint8_t reg, uint8_t mask, uint8_t value)
{
    uint8_t old = 0;
    if (mask != 0xFF) {
        if (const MxL603Status status = MxLWare603_OEM_ReadRegister(address, reg, &old))
            return status;
    }
    return MxLWare603_OEM_WriteRegister(address, reg, uint8_t((old & ~mask) | value));
}

} // namespace

MxL603Status MxL603_Ctrl_ProgramRegisters(uint8_t address, const MxL603RegisterEntry *table)
{
    if (!table)
        return MxL603InvalidParameter;
    for (; !isEndMarker(*table); ++table) {
        if (const MxL603Status status = writeMasked(address, table->reg, table->mask, table->value))
            return status;
    }
    return MxL603Success;
}

MxL603Status MxL603_Ctrl_WriteRegField(uint8_t address, const MxL603RegisterEntry *entry)
{
    if (!entry)
        return MxL603InvalidParameter;
    if (isEndMarker(*entry))
        return MxL603Failed;
    return writeMasked(address, entry->reg, entry->mask, entry->value & entry->mask);
}

MxL603Status MxLWare603_API_CfgDrvInit(uint8_t index, void *data)
{
    if (!data)
        return MxL603Success;
    if (index >= std::size(MxL603_OEM_DataPtr))
        return MxL603InvalidParameter;
    MxL603_OEM_DataPtr[index] = data;
    return MxL603Success;
}

MxL603Status MxLWare603_API_CfgDevSoftReset(uint8_t address)
{
    return MxLWare603_OEM_WriteRegister(address, 0xFF, 0x00);
}

MxL603Status MxLWare603_API_CfgDevOverwriteDefaults(uint8_t address, uint32_t register0E)
{
    Registers chip(address);
    chip.add(MxL603_Ctrl_ProgramRegisters(address, MxL603_OverwriteDefaults));
    chip.selectPage(1);
    chip.modify(0x31, 0x2F, 0xD0);
    chip.selectPage(0);
    if (register0E == 1)
        chip.write(0x0E, 0x04);
    return chip.status();
}

MxL603Status MxLWare603_API_CfgDevXtal(uint8_t address, MxL603XtalSettings settings)
{
    if (settings.crystalSelect > 1)
        return MxL603InvalidParameter;
    Registers chip(address);
    chip.write(0x01, settings.crystalSelect << 5 | settings.register1Bit7 << 7 | (settings.trim & 0x1F));
    chip.write(0x02, (settings.register2Bit0 & 1) | (settings.register2Bit6 == 1 ? 0x40 : 0));
    if (settings.register0E == 1)
        chip.write(0x0E, 0x14);
    return chip.status();
}

MxL603Status MxLWare603_API_CfgDevPowerMode(uint8_t address, uint32_t mode)
{
    Registers chip(address);
    if (mode == 1) {
        printf("Power Enable Mx603\r");
        chip.write(0x0B, 0x01);
        chip.write(0x12, 0x01);
    } else if (mode == 2) {
        chip.write(0x12, 0x00);
        chip.write(0x0B, 0x00);
    } else if (mode != 0) {
        return MxL603InvalidParameter;
    }
    return chip.status();
}

MxL603Status MxLWare603_API_CfgDevGPO(uint8_t address, uint32_t state)
{
    if (state > 2)
        return MxL603InvalidParameter;
    Registers chip(address);
    if (state == 2)
        chip.modify(0x0A, 0xFE, 0);
    else
        chip.modify(0x0A, 0xFC, 0x01 | state << 1);
    return chip.status();
}

MxL603Status MxLWare603_API_ReqDevGPOStatus(uint8_t address, uint32_t *state)
{
    if (!state)
        return MxL603InvalidParameter;
    Registers chip(address);
    const unsigned output = chip.read(0x0A);
    *state = output & 0x01 ? output >> 1 & 1 : 2;
    return chip.status();
}

MxL603Status MxLWare603_API_ReqDevVersionInfo(uint8_t address, MxL603VersionInfo *info)
{
    if (!info)
        return MxL603InvalidParameter;
    Registers chip(address);
    *info = {uint8_t(chip.read(0x18)), uint8_t(chip.read(0x1A)), {1, 1, 3, 1, 0}};
    return chip.status();
}
