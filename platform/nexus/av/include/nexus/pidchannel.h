#pragma once

/// A PID channel carries one track from its source (a tuner's parser band, a playpump or a playback)
/// to the decoder, the message filters and the record pumps that are started on it.

#include <nexus/types.h>

#include <cstddef>
#include <cstdint>

using NEXUS_PidChannelHandle = struct NEXUS_PidChannel *;
using NEXUS_ParserBand = unsigned;

enum NEXUS_PidType { NEXUS_PidType_eVideo = 0, NEXUS_PidType_eAudio = 1, NEXUS_PidType_eOther = 2 };

/// On a PC there is nothing to set.
struct NEXUS_PidChannelSettings {};

void NEXUS_PidChannel_GetDefaultSettings(NEXUS_PidChannelSettings *settings);
/// Null when the chip has no such band. A PID may be open several times. The settings may be null.
NEXUS_PidChannelHandle NEXUS_PidChannel_Open(NEXUS_ParserBand band, uint16_t pid,
                                             const NEXUS_PidChannelSettings *settings);
void NEXUS_PidChannel_Close(NEXUS_PidChannelHandle channel);

/// Hands a parser band a transport stream in place of a frontend, in pieces of any size.
void NEXUS_ParserBand_Feed(NEXUS_ParserBand band, const void *data, size_t size);
