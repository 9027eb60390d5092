#pragma once

/// The PSIP tables, each read from the body of one section. One in which any length is wrong yields nothing.

#include <transport/section.h>

#include <map>
#include <string>

namespace velmo::psip {

enum TableId : uint8_t {
    Mgt = 0xC7,
    TerrestrialVct = 0xC8,
    CableVct = 0xC9,
    Eit = 0xCB,
    Ett = 0xCC,
    Stt = 0xCD
};

struct SystemTime {
    uint32_t gps = 0;
    uint8_t gpsOffset = 0;
    uint8_t summerTimeDay = 0;
    uint8_t summerTimeHour = 0;
};

/// The PIDs of EIT-k and of its ETT, by k.
struct GuidePids {
    std::map<unsigned, unsigned> events;
    std::map<unsigned, unsigned> texts;
};

struct VirtualChannel {
    uint16_t major = 0;
    uint16_t minor = 0;
    std::u16string shortName;
    std::string longName;
    uint16_t sourceId = 0;
    uint16_t programNumber = 0;
    bool belongsInGuide = false;
};

struct Event {
    uint16_t id = 0;
    uint32_t start = 0;
    uint32_t length = 0;
    bool announcesText = false;
    std::string title;
    std::string rating;
};

struct ExtendedText {
    static uint32_t idOf(uint16_t sourceId, uint16_t eventId)
    {
        return uint32_t(sourceId) << 16 | eventId << 2 | 2;
    }

    uint32_t id = 0;
    std::string text;
};

std::optional<SystemTime> readStt(transport::Reader body);
std::optional<GuidePids> readMgt(transport::Reader body);
std::optional<std::vector<VirtualChannel>> readVct(transport::Reader body);
std::optional<std::vector<Event>> readEit(transport::Reader body);
std::optional<ExtendedText> readEtt(transport::Reader body);

} // namespace velmo::psip
