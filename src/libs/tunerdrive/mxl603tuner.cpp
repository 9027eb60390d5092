#include "mxl603api.h"
#include "registers.h"

using velmo::Registers;

namespace {

/// By signal mode.
const MxL603RegisterEntry *const modeTables[] = {MxL603_DigitalDvbc, MxL603_DigitalIsdbtAtsc,
                                                 MxL603_DigitalDvbt, MxL603_DigitalDvbc};

bool isCable(uint32_t signalMode)
{
    return signalMode == MxL603ModeDvbc || signalMode == MxL603ModeQam;
}

void writeIfFilter(Registers &chip, uint32_t signalMode, uint32_t ifFrequency)
{
    const bool low = ifFrequency < 35'250;
    const bool cable = isCable(signalMode);
    chip.write(0x5A, !low ? 0xD9 : signalMode == MxL603ModeAtsc ? 0xF9 : 0xFE);
    chip.write(0x5B, !low ? 0x16 : cable ? 0x10 : 0x18);
    if (!cable)
        chip.write(0x5C, low ? 0xF1 : 0xB1);
}

/// The same for both terrestrial modes.
unsigned ifGain(unsigned level)
{
    return level >= 5 && level <= 9 ? 0x40 + (level - 5) : 0x00;
}

void writeChannel(Registers &chip, const MxL603ChanTuneSettings &settings)
{
    const bool high = settings.frequency >= 700'000'000;
    chip.write(0x7C, high ? 0x9F : 0x1F);
    chip.selectPage(1);
    chip.write(0x31, (isCable(settings.signalMode) ? 0xC1 : 0x81) | (high ? 0x10 : 0));
    chip.selectPage(0);

    if ((settings.bandwidthCode & ~MxL603TerrestrialBandwidth) > 2) {
        chip.add(MxL603InvalidParameter);
        return;
    }
    const unsigned steps = settings.frequency / 15'625;
    chip.write(0x0F, settings.bandwidthCode);
    chip.write(0x10, steps & 0xFF);
    chip.write(0x11, steps >> 8 & 0xFF);
}

void startChannel(Registers &chip)
{
    chip.write(0x0B, 0x01);
    chip.selectPage(1);
    const bool loopThrough = chip.read(0x96) & 0x10;
    chip.selectPage(0);
    const unsigned oldB6 = chip.read(0xB6);
    chip.selectPage(1);
    const unsigned old60 = chip.read(0x60);
    const unsigned old5F = chip.read(0x5F);

    const unsigned lowBits = loopThrough ? 0x0E : 0x37;
    const unsigned newB6 = loopThrough ? (oldB6 & 0xBF) | 0x0E : (oldB6 | 0x40) & 0xC0;
    chip.write(0x60, (old60 & 0xC0) | lowBits);
    chip.write(0x5F, (old5F & 0xC0) | lowBits);
    chip.selectPage(0);
    chip.write(0xB6, newB6);
    chip.write(0x12, 0x01);
    MxLWare603_OEM_Sleep(15);
    chip.write(0xB6, newB6 | 0x40);
}

} // namespace

MxL603Status MxLWare603_API_CfgTunerMode(uint8_t address, MxL603TunerModeSettings settings)
{
    if (settings.signalMode > MxL603ModeQam)
        return MxL603InvalidParameter;
    Registers chip(address);
    chip.add(MxL603_Ctrl_ProgramRegisters(address, modeTables[settings.signalMode]));
    writeIfFilter(chip, settings.signalMode, settings.ifFrequency);

    const bool knownCrystal = settings.crystalSelect <= 1;
    chip.write(0xEA, knownCrystal ? 0x0D + settings.crystalSelect : 0x00);
    if (!knownCrystal)
        chip.add(MxL603InvalidParameter);
    if (!isCable(settings.signalMode))
        chip.write(0xDC, ifGain(settings.ifGainLevel));

    if (chip.status() == MxL603Success) {
        chip.write(0x03, 0x00);
        chip.write(0x03, 0x01);
    }
    return chip.status();
}

MxL603Status MxLWare603_API_CfgTunerAGC(uint8_t address, MxL603AgcSettings settings)
{
    if (settings.register5EBit4 > 1 || settings.register8Bit2 > 1)
        return MxL603InvalidParameter;
    Registers chip(address);
    chip.modify(0x08, 0xF2, 0x01 | settings.register8Bit2 << 2);
    chip.modify(0x09, 0x80, settings.level);
    chip.modify(0x5E, 0xEF, settings.register5EBit4 << 4);
    return chip.status();
}

MxL603Status MxLWare603_API_CfgTunerLoopThrough(uint8_t address, uint32_t enable)
{
    if (enable > 1)
        return MxL603InvalidParameter;
    Registers chip(address);
    chip.selectPage(1);
    chip.write(0x96, enable << 4);
    chip.selectPage(0);
    return chip.status();
}

MxL603Status MxLWare603_API_CfgTunerIFOutParam(uint8_t address, MxL603IfOutSettings settings)
{
    Registers chip(address);
    const unsigned old = chip.read(0x04);
    if (settings.manual == 1) {
        const unsigned steps = settings.manualFrequency * 128 / 3375;
        chip.write(0x04, old | 0x20);
        chip.write(0x06, steps & 0xFF);
        chip.write(0x07, steps >> 8 & 0x0F);
    } else if (settings.manual == 0) {
        chip.write(0x04, (old & 0xC0) | settings.frequencyIndex);
    } else {
        chip.add(MxL603InvalidParameter);
    }
    if (chip.status() != MxL603Success)
        return chip.status();

    if (settings.inversion > 1)
        return MxL603InvalidParameter;
    chip.write(0x05, (settings.inversion ? 0xC0 : 0) | 0x20 | (settings.gainLevel & 0x0F));
    return chip.status();
}

MxL603Status MxLWare603_API_CfgTunerChanTune(uint8_t address, MxL603ChanTuneSettings settings)
{
    Registers chip(address);
    chip.write(0x12, 0x00);
    if (settings.start != 1)
        return chip.status();
    if (settings.signalMode > MxL603ModeQam)
        return MxL603InvalidParameter;
    writeChannel(chip, settings);
    startChannel(chip);
    return chip.status();
}

MxL603Status MxLWare603_API_ReqTunerAGCLock(uint8_t address, uint32_t *locked)
{
    if (!locked)
        return MxL603InvalidParameter;
    Registers chip(address);
    *locked = chip.read(0x2C) >> 3 & 1;
    return chip.status();
}

MxL603Status MxLWare603_API_ReqTunerLockStatus(uint8_t address, uint32_t *firstLock, uint32_t *secondLock)
{
    if (!firstLock || !secondLock)
        return MxL603InvalidParameter;
    Registers chip(address);
    const unsigned flags = chip.read(0x2B);
    *firstLock = flags >> 1 & 1;
    *secondLock = flags & 1;
    return chip.status();
}

MxL603Status MxLWare603_API_ReqTunerRxPower(uint8_t address, float *power)
{
    if (!power)
        return MxL603InvalidParameter;
    Registers chip(address);
    const unsigned low = chip.read(0x1D);
    const int reading = int((chip.read(0x1E) & 0x03) << 8 | low);
    // Ten bits in two's complement.
    *power = float(reading >= 512 ? reading - 1024 : reading) / 4;
    return chip.status();
}
