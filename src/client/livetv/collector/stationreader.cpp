/*
 * Puts each question to the guide library through one session and turns the answer into a vector
 * or an optional. All questions share a deadline that is fixed when the reader is made, so a slow
 * answer leaves less time for the later ones. init() must succeed before the first question.
 */
#include "stationreader.h"

#include "broadcasttime.h"
#include "livetv/tuner/tvtuner.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

constexpr uint16_t mostChannels = 512;
constexpr uint16_t mostPrograms = 512;

} // namespace

qint64 StationTime::utc() const
{
    return eventStartToUtc(gps, gpsOffset);
}

bool StationTime::isPossible() const
{
    return !WallClock::isOlderThanThisProgram(QDateTime::fromSecsSinceEpoch(utc()));
}

// The patience runs from here, not from init() or the first question.
StationReader::StationReader(const TVTuner &tuner, std::chrono::milliseconds patience)
    : m_tuner(tuner), m_session(tuner.getParseband()), m_deadline(std::chrono::steady_clock::now() + patience)
{
}

bool StationReader::init()
{
    if (m_tuner.getParseband() == -1) {
        logError() << "invalid parserband";
        return false;
    }
    if (!m_session.init()) {
        logError() << "init failed";
        return false;
    }
    return true;
}

bool StationReader::ask(const std::function<B_Error(const B_PSIP_ApiSettings &)> &start)
{
    using namespace std::chrono;
    return m_session.query([&](const B_PSIP_ApiSettings *standard) {
        // A copy, because the session's own settings must keep the full timeout for later
        // questions, and cancel() uses them too.
        B_PSIP_ApiSettings call = *standard;
        const auto left = duration_cast<milliseconds>(m_deadline - steady_clock::now()).count();
        // With a standard of 65000, 80000 ms left give 65000 and 3000 give 3000. A deadline that
        // has passed gives 0, where a negative number would turn into a huge unsigned one.
        call.timeout = unsigned(qBound<qint64>(0, left, standard->timeout));
        return start(call);
    }) == B_ERROR_SUCCESS;
}

std::optional<StationTime> StationReader::time()
{
    StationTime time;
    uint32_t summerTimeDay = 0;
    uint32_t summerTimeHour = 0;
    // The result isn't needed: without an answer the seconds stay 0, which is taken as no time.
    ask([&](const B_PSIP_ApiSettings &call) {
        return B_PSIP_GetTime(&call, &time.gps, &summerTimeDay, &summerTimeHour, &time.gpsOffset);
    });
    logTrace() << "time" << time.gps;
    return time.gps ? std::optional(time) : std::nullopt;
}

std::vector<B_PSIP_Channel> StationReader::channels()
{
    // The library has to be told whether the station is terrestrial or on cable, so with any other
    // modulation no question is put and the list is empty.
    const TVTunerModulation::Modulation modulation = m_tuner.modulation();
    const bool terrestrial = modulation == TVTunerModulation::ModulationVSB;
    if (!terrestrial && modulation != TVTunerModulation::ModulationQAM) {
        logError() << "unknown modulation type" << int(modulation);
        return {};
    }
    std::vector<B_PSIP_Channel> channels(mostChannels);
    uint16_t count = 0;
    ask([&](const B_PSIP_ApiSettings &call) {
        // Set only when the query really starts. If the session is cancelled before, this doesn't
        // run, the count stays 0, and the list comes out empty instead of holding 512 blank
        // entries.
        count = mostChannels;
        return B_PSIP_GetChannelList(&call, channels.data(), &count, terrestrial);
    });
    logTrace() << "B_PSIP_GetChannelList. count" << count;
    channels.resize(count);
    return channels;
}

StationReader::Programs StationReader::programs(const B_PSIP_Channel &channel, uint32_t to)
{
    // Only the end time limits this one, whereas programsInBrief() leaves the time open and limits
    // the tables.
    return programs(channel, to, UINT_MAX, true);
}

StationReader::Programs StationReader::programsInBrief(const B_PSIP_Channel &channel, unsigned tables)
{
    return programs(channel, UINT32_MAX, tables, false);
}

StationReader::Programs StationReader::programs(const B_PSIP_Channel &channel, uint32_t to, unsigned tables,
                                                bool descriptions)
{
    Programs programs{std::vector<B_PSIP_Program>(mostPrograms)};
    uint16_t count = 0;
    // Takes the settings by value, to change them for this question alone.
    programs.whole = ask([&](B_PSIP_ApiSettings call) {
        count = mostPrograms;
        call.guideTables = tables;
        call.descriptions = descriptions;
        return B_PSIP_GetProgram(&call, &channel, programs.list.data(), &count, 0, to);
    });
    // What has arrived is kept even if the query failed; then only the flag tells that the list
    // may have gaps.
    programs.list.resize(count);
    return programs;
}

} // namespace velmo
