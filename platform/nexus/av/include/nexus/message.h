#pragma once

/// A message filter gathers what one PID channel of a parser band or a playpump carries, as sections or as
/// transport packets, in a buffer. What finds the buffer full is lost.

#include <nexus/pidchannel.h>

#include <array>

using NEXUS_MessageHandle = struct NEXUS_Message *;

struct NEXUS_MessageSettings {
    size_t bufferSize = 64 * 1024;
    /// No effect on a PC, where the buffer never wraps.
    size_t maxContiguousMessageSize = 4096;
    /// Comes whenever something was added to the buffer.
    NEXUS_CallbackDesc dataReady;
};

enum NEXUS_MessageFormat {
    /// Whole sections that pass the filter and whose CRC is right, each straight after the other.
    NEXUS_MessageFormat_ePsi = 0,
    /// All the PID's packets of 188 bytes, scrambled ones too.
    NEXUS_MessageFormat_eTs = 3,
};

constexpr size_t NEXUS_MESSAGE_FILTER_SIZE = 16;

/// Laid over the start of a section with its byte 2 (the low byte of the length) left out. As it comes, it
/// lets every section pass.
struct NEXUS_MessageFilter {
    using Bytes = std::array<uint8_t, NEXUS_MESSAGE_FILTER_SIZE>;

    NEXUS_MessageFilter()
    {
        mask.fill(0xFF);
        exclusion.fill(0xFF);
    }

    /// Where a bit is 0 here, the section must equal the coefficient.
    Bytes mask;
    Bytes coefficient = {};
    /// Of the bits that are 0 here, if any, at least one must differ from the coefficient.
    Bytes exclusion;
};

struct NEXUS_MessageStartSettings {
    NEXUS_PidChannelHandle pidChannel = nullptr;
    NEXUS_MessageFormat format = NEXUS_MessageFormat_ePsi;
    /// 0 keeps the size that it was opened with.
    size_t bufferSize = 0;
    NEXUS_MessageFilter filter;
};

void NEXUS_Message_GetDefaultSettings(NEXUS_MessageSettings *settings);
NEXUS_MessageHandle NEXUS_Message_Open(const NEXUS_MessageSettings *settings);
void NEXUS_Message_Close(NEXUS_MessageHandle message);
void NEXUS_Message_GetSettings(NEXUS_MessageHandle message, NEXUS_MessageSettings *settings);

void NEXUS_Message_GetDefaultStartSettings(NEXUS_MessageHandle message, NEXUS_MessageStartSettings *settings);
/// Fails when it is started already. Once its PID channel is closed, nothing more comes.
NEXUS_Error NEXUS_Message_Start(NEXUS_MessageHandle message, const NEXUS_MessageStartSettings *settings);
/// Empties the buffer.
void NEXUS_Message_Stop(NEXUS_MessageHandle message);

/// All that waits; the size is 0 when nothing does. The bytes stay in place until the next call of
/// NEXUS_Message_GetBuffer, NEXUS_Message_Stop or NEXUS_Message_Close.
NEXUS_Error NEXUS_Message_GetBuffer(NEXUS_MessageHandle message, const void **data, size_t *size);
/// Gives back the first bytes of those; 0 is allowed.
NEXUS_Error NEXUS_Message_ReadComplete(NEXUS_MessageHandle message, size_t size);
