#pragma once

/// The register driver of the MxL603. Each function takes the chip's I2C address, needs its channel open
/// (mxl603bus.h) and keeps no state. Unless it says otherwise, it carries on after a failed access.
/// Flags are 0 or 1; those whose meaning is not documented are named after the bit that they set.

#include "mxl603bus.h"

extern "C" {

constexpr uint32_t MxL603ModeDvbc = 0;
constexpr uint32_t MxL603ModeAtsc = 1;
constexpr uint32_t MxL603ModeDvbt = 2;
constexpr uint32_t MxL603ModeQam = 3;

/// A bandwidth code is 0, 1 or 2 for 6, 7 or 8 MHz, with this added for the terrestrial modes.
constexpr uint32_t MxL603TerrestrialBandwidth = 0x20;

/// A table of these ends with an entry of all zeros.
struct MxL603RegisterEntry {
    uint8_t reg;
    uint8_t mask;
    uint8_t value;
};

extern const MxL603RegisterEntry MxL603_OverwriteDefaults[];
extern const MxL603RegisterEntry MxL603_DigitalDvbc[];
extern const MxL603RegisterEntry MxL603_DigitalIsdbtAtsc[];
extern const MxL603RegisterEntry MxL603_DigitalDvbt[];

struct MxL603VersionInfo {
    uint8_t chipId;
    uint8_t chipVersion;
    uint8_t driverVersion[5];
};

struct MxL603XtalSettings {
    uint32_t crystalSelect;
    uint8_t trim;
    uint32_t register1Bit7;
    uint32_t register2Bit0;
    uint32_t unused;
    uint32_t register0E;
    uint32_t register2Bit6;
};

struct MxL603IfOutSettings {
    uint8_t frequencyIndex;
    /// Take manualFrequency in place of the index.
    uint32_t manual;
    uint32_t inversion;
    uint8_t gainLevel;
    /// In kHz.
    uint32_t manualFrequency;
};

struct MxL603AgcSettings {
    uint8_t level;
    uint32_t register5EBit4;
    uint32_t register8Bit2;
};

struct MxL603TunerModeSettings {
    uint32_t signalMode;
    uint32_t crystalSelect;
    /// In kHz.
    uint32_t ifFrequency;
    uint8_t ifGainLevel;
};

struct MxL603ChanTuneSettings {
    /// In Hz.
    uint32_t frequency;
    /// 0 only stops the tuner.
    uint32_t start;
    uint32_t bandwidthCode;
    uint32_t signalMode;
    uint32_t crystalSelect;
};

/// These two stop at the first failure.
MxL603Status MxL603_Ctrl_ProgramRegisters(uint8_t address, const MxL603RegisterEntry *table);
MxL603Status MxL603_Ctrl_WriteRegField(uint8_t address, const MxL603RegisterEntry *entry);

/// Keeps a pointer of the caller's in MxL603_OEM_DataPtr.
MxL603Status MxLWare603_API_CfgDrvInit(uint8_t index, void *data);
MxL603Status MxLWare603_API_CfgDevSoftReset(uint8_t address);
MxL603Status MxLWare603_API_CfgDevOverwriteDefaults(uint8_t address, uint32_t register0E);
MxL603Status MxLWare603_API_CfgDevXtal(uint8_t address, MxL603XtalSettings settings);
/// 0 as it is, 1 on, 2 off.
MxL603Status MxLWare603_API_CfgDevPowerMode(uint8_t address, uint32_t mode);
/// The general-purpose output: 0 low, 1 high, 2 not driven.
MxL603Status MxLWare603_API_CfgDevGPO(uint8_t address, uint32_t state);
MxL603Status MxLWare603_API_ReqDevGPOStatus(uint8_t address, uint32_t *state);
MxL603Status MxLWare603_API_ReqDevVersionInfo(uint8_t address, MxL603VersionInfo *info);

/// The chip must be left alone for 50 ms afterwards.
MxL603Status MxLWare603_API_CfgTunerMode(uint8_t address, MxL603TunerModeSettings settings);
MxL603Status MxLWare603_API_CfgTunerAGC(uint8_t address, MxL603AgcSettings settings);
MxL603Status MxLWare603_API_CfgTunerLoopThrough(uint8_t address, uint32_t enable);
MxL603Status MxLWare603_API_CfgTunerIFOutParam(uint8_t address, MxL603IfOutSettings settings);
MxL603Status MxLWare603_API_CfgTunerChanTune(uint8_t address, MxL603ChanTuneSettings settings);

MxL603Status MxLWare603_API_ReqTunerAGCLock(uint8_t address, uint32_t *locked);
MxL603Status MxLWare603_API_ReqTunerLockStatus(uint8_t address, uint32_t *firstLock, uint32_t *secondLock);
/// In dBm, in steps of a quarter. Of use only after a success.
MxL603Status MxLWare603_API_ReqTunerRxPower(uint8_t address, float *power);
}
