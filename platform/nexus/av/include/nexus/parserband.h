#pragma once

/// A parser band takes the transport stream of a frontend's input band and splits it into PID channels.

#include <nexus/codecs.h>
#include <nexus/pidchannel.h>

/// -1 as an int.
constexpr NEXUS_ParserBand NEXUS_ParserBand_eInvalid = ~0u;

enum NEXUS_ParserBandSourceType { NEXUS_ParserBandSourceType_eNone, NEXUS_ParserBandSourceType_eInputBand };

struct NEXUS_ParserBandSettings {
    NEXUS_ParserBandSourceType sourceType = NEXUS_ParserBandSourceType_eNone;
    /// A frontend's first user parameter.
    unsigned inputBand = 0;
    NEXUS_TransportType transportType = NEXUS_TransportType_eTs;
    // These three have no effect on a PC.
    bool allPass = false;
    bool acceptNullPackets = false;
    bool continuityCountEnabled = false;
};

/// The band of that index (0 to 7); NEXUS_ParserBand_eInvalid when there is none or it is open already.
NEXUS_ParserBand NEXUS_ParserBand_Open(unsigned index);
/// Takes it off its input band. Its PID channels stay open, and silent.
void NEXUS_ParserBand_Close(NEXUS_ParserBand band);
void NEXUS_ParserBand_GetSettings(NEXUS_ParserBand band, NEXUS_ParserBandSettings *settings);
NEXUS_Error NEXUS_ParserBand_SetSettings(NEXUS_ParserBand band, const NEXUS_ParserBandSettings *settings);
