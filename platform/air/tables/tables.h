#pragma once

/// The tables of a station, as ISO/IEC 13818-1 and ATSC A/65 lay them out.

#include "tables/schedule.h"
#include "tables/writer.h"

namespace velmo::air {

struct Track {
    /// The stream type of ATSC A/90's asynchronous data.
    static constexpr uint8_t data = 0x0B;

    bool isVideo() const
    {
        return type == 0x01 || type == 0x02 || type == 0x10 || type == 0x1B || type == 0x24;
    }

    uint8_t type = 0;
    unsigned pid = 0;
    std::string language;
};

/// A channel with what its film turned out to hold.
struct Programme {
    Channel channel;
    std::vector<Track> tracks = {};
    unsigned clockPid = transport::nullPid;
};

/// A line of the MGT.
struct Announcement {
    uint16_t type = 0;
    unsigned pid = 0;
    uint8_t version = 0;
    size_t bytes = 0;
};

Sections makePat(const Station &station);
Sections makePmt(const Station &station, const Programme &programme);
/// The terrestrial or the cable table, as the modulation asks.
Sections makeVct(const Station &station, const std::vector<Programme> &programmes);
Sections makeMgt(const std::vector<Announcement> &tables, uint8_t version);
/// The time is in seconds since 1970.
Sections makeStt(const Station &station, int64_t time);
Sections makeEit(const Station &station, const Channel &channel, const std::vector<Event> &events,
                 uint8_t version);
/// The extension tells it from the others on its PID.
Sections makeEtt(const Channel &channel, const Event &event, uint16_t extension, uint8_t version);

} // namespace velmo::air
