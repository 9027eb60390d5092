#pragma once

#include "psipsession.h"

#include <QtGlobal>

#include <chrono>
#include <optional>
#include <vector>

namespace velmo {

class TVTuner;

/// A station's clock, with the leap seconds that it counts.
struct StationTime {
    uint32_t gps = 0;
    uint8_t gpsOffset = 0;

    /// In seconds since 1970.
    qint64 utc() const;
    /// It hasn't passed for sure.
    bool isPossible() const;
};

/// Asks a station for what it tells of itself, on any tuner that is locked on it. Each question waits for the
/// answer, all together at most so long. Made, used and destroyed by one thread; any thread may cancel().
class StationReader {
public:
    struct Programs {
        std::vector<B_PSIP_Program> list;
        /// The station has told all: what isn't in the list isn't planned.
        bool whole = false;
    };

    StationReader(const TVTuner &tuner, std::chrono::milliseconds patience);

    /// False when the tuner or the guide library can't be used.
    bool init();
    /// Ends the question that waits, and all later ones.
    void cancel() { m_session.cancel(); }
    bool isCancelled() const { return m_session.isCancelled(); }

    /// Nothing when the station tells no time.
    std::optional<StationTime> time();
    std::vector<B_PSIP_Channel> channels();
    /// What the tables up to that GPS second list.
    Programs programs(const B_PSIP_Channel &channel, uint32_t to);
    /// What the first tables list, the present one and those after it, whatever the station's clock says, and
    /// without the descriptions, which come late.
    Programs programsInBrief(const B_PSIP_Channel &channel, unsigned tables);

private:
    Programs programs(const B_PSIP_Channel &channel, uint32_t to, unsigned tables, bool descriptions);
    bool ask(const std::function<B_Error(const B_PSIP_ApiSettings &)> &start);

    const TVTuner &m_tuner;
    PsipSession m_session;
    const std::chrono::steady_clock::time_point m_deadline;
};

} // namespace velmo
