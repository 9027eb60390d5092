#pragma once

/// The guide library: reads time, channels and programmes from a station's PSIP tables (ATSC A/65). It has no
/// demultiplexer, and asks its owner's collection function for the sections of one PID at a time.
///
/// A query returns at once. If it returns success, its data-ready function is called exactly once, on the
/// library's thread and with no lock held; until then the output places are the library's. What was read
/// stays known until the handle is closed, so one handle serves one visit to one station.

#include <array>
#include <cstddef>
#include <cstdint>

using B_Error = int;
constexpr B_Error B_ERROR_SUCCESS = 0;
constexpr B_Error B_ERROR_INVALID_PARAMETER = 2;
constexpr B_Error B_ERROR_TIMEOUT = 5;
constexpr B_Error B_ERROR_UNKNOWN = 9;
constexpr B_Error B_ERROR_CANCELLED = 11;
constexpr B_Error B_ERROR_NO_DATA = 12;

/// A token: null and stale ones are refused.
using B_PSIP_Handle = struct B_PSIP_Instance *;

/// Laid over the start of a section. As it comes, it lets every section pass.
struct B_PSIP_Filter {
    using Bytes = std::array<uint8_t, 32>;

    B_PSIP_Filter()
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

enum B_PSIP_CollectionRequestType : int {
    B_PSIP_eOpen = 0,
    B_PSIP_eStop = 1,
    B_PSIP_eRead = 2,
    B_PSIP_eReadMore = 3,
};

struct B_PSIP_CollectionRequest {
    B_PSIP_CollectionRequestType type = B_PSIP_eOpen;
    unsigned pid = 0;
    /// To be called, from any thread, when there is something to read; not after the stop.
    void (*dataCallback)(void *context) = nullptr;
    void *dataContext = nullptr;
    B_PSIP_Filter filter;
    /// For a read: sections, each straight after the other.
    uint8_t *buffer = nullptr;
    /// In: the buffer's size. Out: how much was put into it.
    size_t length = 0;
};

/// Answers B_ERROR_NO_DATA to a read when nothing waits.
using B_PSIP_CollectionFunction = B_Error (*)(B_PSIP_CollectionRequest *request, void *context);

/// How many milliseconds longer than by itself it waits for a table that doesn't come.
struct B_PSIP_Settings {
    unsigned channelTableSlack = 0;
    unsigned guideTableSlack = 0;
};

void B_PSIP_GetDefaultSettings(B_PSIP_Settings *settings);
B_PSIP_Handle B_PSIP_Open(const B_PSIP_Settings *settings, B_PSIP_CollectionFunction collect, void *context);
B_Error B_PSIP_Start(B_PSIP_Handle handle);
/// Cancels, and returns when the last call to the owner has ended. Not from such a call.
void B_PSIP_Stop(B_PSIP_Handle handle);
/// Stops it too.
void B_PSIP_Close(B_PSIP_Handle handle);

struct B_PSIP_ApiSettings {
    B_PSIP_Handle handle = nullptr;
    /// The owner's message filter, which the library leaves alone.
    void *message = nullptr;
    void (*dataReady)(B_Error error, void *context) = nullptr;
    void *dataReadyContext = nullptr;
    /// In milliseconds, for one query.
    unsigned timeout = 5000;
    /// How many of the station's guide tables B_PSIP_GetProgram reads at most. Each covers three hours, the
    /// first one the present.
    unsigned guideTables = 128;
    bool descriptions = true;
};

void B_PSIP_GetDefaultApiSettings(B_PSIP_ApiSettings *settings);
/// Makes the pending query, if any, fail at once. Doesn't wait for that.
void B_PSIP_Cancel(const B_PSIP_ApiSettings *settings);

/// All 8-bit texts are Latin-1, or UTF-8 where that doesn't suffice, without control characters. They end
/// with a 0, where need be cut between two characters.
struct B_PSIP_Channel {
    uint16_t major = 0;
    uint16_t minor = 0;
    char16_t shortName[8] = {};
    char extendedName[64] = {};
    uint16_t sourceId = 0;
    uint16_t programNumber = 0;
};

struct B_PSIP_Program {
    /// In GPS seconds.
    uint32_t start = 0;
    /// In seconds.
    uint32_t length = 0;
    uint16_t eventId = 0;
    char title[256] = {};
    char description[1025] = {};
    /// All that it has, as in "TV-14-LV, R".
    char rating[32] = {};
};

// The queries. One at a time; when one fails, its numbers and counts are 0, except as told below.

/// GPS seconds, less the station's offset, are UTC seconds since 1980-01-06. The two between tell the day of
/// the month and the hour of a coming change to or from summer time.
B_Error B_PSIP_GetTime(const B_PSIP_ApiSettings *settings, uint32_t *gpsTime, uint32_t *summerTimeDay,
                       uint32_t *summerTimeHour, uint8_t *gpsOffset);
/// The channels that belong in a guide. The count says how many fit, and then how many there are.
B_Error B_PSIP_GetChannelList(const B_PSIP_ApiSettings *settings, B_PSIP_Channel *channels, uint16_t *count,
                              bool terrestrial);
/// The earliest programmes in the tables for the time from `from` to `to`, as far as they begin before `to`,
/// in order and each once. Success says that these are all: a table that hasn't come whole makes it
/// B_ERROR_TIMEOUT, with the programmes that have come. Descriptions that don't come in time are done
/// without.
B_Error B_PSIP_GetProgram(const B_PSIP_ApiSettings *settings, const B_PSIP_Channel *channel,
                          B_PSIP_Program *programs, uint16_t *count, uint32_t from, uint32_t to);
