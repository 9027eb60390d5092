#pragma once

#include <air/station.h>

namespace velmo::air {

/// One airing of a show.
struct Event {
    unsigned id = 0;
    /// In seconds since 1970.
    int64_t start = 0;
    int64_t seconds = 0;
    std::string title;
    std::string rating;
    std::string description;
};

/// What the channel shows between these times, wholly or in part. It is the same whenever it is asked.
std::vector<Event> eventsOf(const Channel &channel, int64_t from, int64_t to);

} // namespace velmo::air
