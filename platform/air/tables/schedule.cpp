/*
 * Works out a channel's airings by arithmetic alone: its shows repeat in rounds from
 * channel.start, so ids and episodes follow from the number of airings before.
 */
#include "tables/schedule.h"

#include <algorithm>
#include <cmath>

namespace velmo::air {

std::vector<Event> eventsOf(const Channel &channel, int64_t from, int64_t to)
{
    constexpr int64_t eventIds = 0x3FFF;
    const auto secondsOf = [](const Show &show) { return std::llround(show.minutes * 60); };
    const auto shows = int64_t(channel.shows.size());
    int64_t roundLength = 0;
    for (const Show &show : channel.shows)
        roundLength += secondsOf(show);
    if (roundLength == 0)
        return {};

    // Before channel.start this is round 0, which keeps the index into the shows from going
    // negative.
    const int64_t firstRound = std::max<int64_t>(from - channel.start, 0) / roundLength;
    std::vector<Event> events;
    int64_t start = channel.start + firstRound * roundLength;
    // With shows of 30 and 60 minutes and from three hours after channel.start, this begins in
    // round 2 with airing 4, whose id is 5.
    for (int64_t airing = firstRound * shows; start < to; ++airing) {
        const Show &show = channel.shows[airing % shows];
        const std::string description =
            show.episodes.empty() ? "" : show.episodes[airing / shows % show.episodes.size()];
        if (start + secondsOf(show) > from)
            events.push_back({unsigned(airing % eventIds + 1), start, secondsOf(show), show.title,
                              show.rating, description});
        start += secondsOf(show);
    }
    return events;
}

} // namespace velmo::air
