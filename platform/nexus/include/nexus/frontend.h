#pragma once

/// The two demodulators, which receive the air. Each gets its frequency from the MxL603 chip in front of it
/// (see i2c.h) and hands its transport stream to the input band of its own number. They work in the process
/// that acquires them, also without a board. With NEXUS_NO_FRONTENDS in the environment the platform's
/// configuration lists none.

#include <nexus/types.h>

struct NEXUS_FrontendCapabilities {
    bool vsb = false;
    bool qam = false;
    bool ofdm = false;
    bool analog = false;
    bool satellite = false;
};

void NEXUS_Frontend_GetCapabilities(NEXUS_FrontendHandle frontend, NEXUS_FrontendCapabilities *capabilities);

enum NEXUS_FrontendAcquireMode : int {
    NEXUS_FrontendAcquireMode_eByCapabilities = 0,
    NEXUS_FrontendAcquireMode_eByIndex = 1,
};

struct NEXUS_FrontendAcquireSettings {
    /// By capabilities, the first free one is taken.
    NEXUS_FrontendAcquireMode mode = NEXUS_FrontendAcquireMode_eByCapabilities;
    unsigned index = 0;
};

void NEXUS_Frontend_GetDefaultAcquireSettings(NEXUS_FrontendAcquireSettings *settings);
/// Null when there is no such frontend, or when it is taken.
NEXUS_FrontendHandle NEXUS_Frontend_Acquire(const NEXUS_FrontendAcquireSettings *settings);
void NEXUS_Frontend_Release(NEXUS_FrontendHandle frontend);

struct NEXUS_FrontendUserParameters {
    /// The input band that carries its stream.
    unsigned param1 = 0;
};

NEXUS_Error NEXUS_Frontend_GetUserParameters(NEXUS_FrontendHandle frontend,
                                             NEXUS_FrontendUserParameters *parameters);

enum NEXUS_FrontendVsbMode : int { NEXUS_FrontendVsbMode_e8 = 0 };

struct NEXUS_FrontendVsbSettings {
    NEXUS_FrontendVsbMode mode = NEXUS_FrontendVsbMode_e8;
    /// The channel's centre, in Hz.
    unsigned frequency = 0;
    /// Comes once when the acquisition after a tune is decided, either way, and at every later change.
    NEXUS_CallbackDesc lockCallback;
    /// A PC acquires again whatever this says.
    bool autoAcquire = false;
};

enum NEXUS_FrontendQamMode : int {
    NEXUS_FrontendQamMode_e64 = 2,
    NEXUS_FrontendQamMode_e256 = 4,
    NEXUS_FrontendQamMode_eMax
};
enum NEXUS_FrontendQamAnnex : int {
    NEXUS_FrontendQamAnnex_eA = 0,
    NEXUS_FrontendQamAnnex_eB = 1,
    NEXUS_FrontendQamAnnex_eMax
};
enum NEXUS_FrontendQamSpectrumMode : int { NEXUS_FrontendQamSpectrumMode_eAuto = 0 };
enum NEXUS_FrontendQamAcquisitionMode : int {
    NEXUS_FrontendQamAcquisitionMode_eAuto = 0,
    NEXUS_FrontendQamAcquisitionMode_eScan = 3,
};

/// On a PC only the frequency and the callback have an effect.
struct NEXUS_FrontendQamSettings {
    NEXUS_FrontendQamMode mode = NEXUS_FrontendQamMode_e64;
    NEXUS_FrontendQamAnnex annex = NEXUS_FrontendQamAnnex_eB;
    unsigned frequency = 0;
    unsigned ifFrequency = 0;
    unsigned symbolRate = 0;
    /// As for VSB.
    NEXUS_CallbackDesc lockCallback;
    bool autoAcquire = false;
    unsigned bandwidth = 6000000;
    bool enablePowerMeasurement = true;
    NEXUS_FrontendQamSpectrumMode spectrumMode = NEXUS_FrontendQamSpectrumMode_eAuto;
    unsigned frequencyOffset = 0;
    bool enableNullPackets = false;
    NEXUS_FrontendQamAcquisitionMode acquisitionMode = NEXUS_FrontendQamAcquisitionMode_eAuto;
    struct {
        unsigned upperBaudSearch = 0;
        unsigned lowerBaudSearch = 0;
        bool mode[NEXUS_FrontendQamAnnex_eMax][NEXUS_FrontendQamMode_eMax] = {};
    } scan;
};

void NEXUS_Frontend_GetDefaultVsbSettings(NEXUS_FrontendVsbSettings *settings);
void NEXUS_Frontend_GetDefaultQamSettings(NEXUS_FrontendQamSettings *settings);

/// Both end the old stream and return; the lock is reported later. They wait for a lock callback that runs,
/// so hold no lock that it needs.
NEXUS_Error NEXUS_Frontend_TuneVsb(NEXUS_FrontendHandle frontend, const NEXUS_FrontendVsbSettings *settings);
NEXUS_Error NEXUS_Frontend_TuneQam(NEXUS_FrontendHandle frontend, const NEXUS_FrontendQamSettings *settings);

/// What both kinds of status tell.
struct NEXUS_FrontendReception {
    bool receiverLock = false;
    bool fecLock = false;
    /// In hundredths of a dB.
    unsigned snrEstimate = 0;
    /// In tenths of a percent.
    unsigned ifAgcLevel = 0;
    int intAgcLevel = 0;
    /// These three count from the tune.
    unsigned fecCorrected = 0;
    unsigned fecUncorrected = 0;
    unsigned reacquireCount = 0;
};

struct NEXUS_FrontendVsbStatus : NEXUS_FrontendReception {
    NEXUS_FrontendVsbSettings settings;
};

struct NEXUS_FrontendQamStatus : NEXUS_FrontendReception {
    NEXUS_FrontendQamSettings settings;
};

/// NEXUS_INVALID_PARAMETER unless the latest tune was of that kind.
NEXUS_Error NEXUS_Frontend_GetVsbStatus(NEXUS_FrontendHandle frontend, NEXUS_FrontendVsbStatus *status);
NEXUS_Error NEXUS_Frontend_GetQamStatus(NEXUS_FrontendHandle frontend, NEXUS_FrontendQamStatus *status);
