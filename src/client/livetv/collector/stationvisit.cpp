/*
 * Reads a station's clock, channel table and programmes, and writes the programmes into the guide
 * database under the virtual ids of the stored channels. begin() comes first; readTime() and
 * readChannels() then fill the members without which the programme readers return false. Programme
 * numbers that have changed are kept aside and laid over the stored ones by channels(), from which
 * the caller takes the channels to read. Another request may take the tuner at any moment, so its
 * lock is tested after a reading and before the result is used.
 */
#include "stationvisit.h"

#include "atsctext.h"
#include "broadcasttime.h"
#include "livetv/control/servicelist.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/tuner/tables/patlookup.h"
#include "livetv/tuner/tvtuner.h"
#include "movedchannels.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <set>

namespace velmo {

namespace {

// Twelve hours are four tables of three hours each, so the two constants must change together.
constexpr uint32_t secondsAhead = 12 * 3600;
constexpr unsigned tablesAhead = 4;

QString virtualIdOf(const B_PSIP_Channel &channel)
{
    return QString("%1.%2").arg(channel.major).arg(channel.minor);
}

QString quoted(const QString &text)
{
    return '"' + text + '"';
}

} // namespace

StationVisit::StationVisit(const TVTuner &tuner, quint32 frequency, const ServiceList &services,
                           std::chrono::milliseconds patience)
    : m_tuner(tuner), m_services(services), m_frequency(frequency), m_reader(tuner, patience)
{
}

bool StationVisit::begin()
{
    return m_reader.init();
}

std::optional<StationTime> StationVisit::readTime()
{
    const std::optional<StationTime> time = m_reader.time();
    // Without an answer an earlier time is wiped out too, and the programme readers take 0 as no
    // time.
    m_time = time.value_or(StationTime());
    return time;
}

void StationVisit::readChannels()
{
    m_channels = m_reader.channels();
    for (const B_PSIP_Channel &channel : m_channels) {
        logTrace() << "channel" << quoted(virtualIdOf(channel)) << "name"
                   << quoted(QString::fromUtf16(channel.shortName)) << "ex name"
                   << quoted(guideText(channel.extendedName)) << "programs" << channel.programNumber
                   << "source" << channel.sourceId;
    }
    findMovedChannels();
}

void StationVisit::findMovedChannels()
{
    // Emptied before the comparison, because channels() applies it: the table must be held against
    // the stored numbers, not against those of an earlier reading.
    m_moved = {};
    const QVariantMap announced = velmo::movedChannels(channels(), m_channels);
    if (announced.isEmpty())
        return;
    // A second witness: a new number counts only if it is found here too. It is asked only when
    // something seems to have moved, as it may take up to a second.
    const std::set<uint> listed = listedPrograms(m_tuner.getParseband(), std::chrono::seconds(1));
    // Had another request taken the tuner meanwhile, these could be another station's.
    if (!m_tuner.locked(m_frequency))
        return;
    for (auto channel = announced.begin(); channel != announced.end(); ++channel) {
        if (listed.count(channel->toUInt()))
            m_moved.insert(channel.key(), *channel);
    }
}

/// The number that a station gives itself doesn't tell: another station may use it too, and large ones are
/// stored as others.
const B_PSIP_Channel *StationVisit::find(const Service &channel) const
{
    // The programme number must agree. Among such entries the same source outranks the same
    // virtual id, and the number alone is enough if there is nothing better; of equals, the first
    // is taken.
    const auto likeness = [&](const B_PSIP_Channel &entry) {
        return entry.programNumber != channel.programNumber     ? 0
               : entry.sourceId == channel.sourceId             ? 3
               : virtualIdOf(entry) == channel.virtualChannelId ? 2
                                                                : 1;
    };
    const auto best =
        std::max_element(m_channels.begin(), m_channels.end(),
                         [&](const auto &a, const auto &b) { return likeness(a) < likeness(b); });
    return best != m_channels.end() && likeness(*best) > 0 ? &*best : nullptr;
}

std::vector<Service> StationVisit::channels() const
{
    std::vector<Service> stored;
    std::set<QString> known;
    const auto services = m_services.all();
    for (const Service &service : *services) {
        // The first with its number is the one that is shown.
        const bool isMeant = known.insert(service.virtualChannelId).second;
        // The id is noted before the frequency is tested, so that a duplicate here stays out even
        // when the one that is shown is on another frequency.
        if (!isMeant || service.frequency != m_frequency)
            continue;
        stored.push_back(service);
        if (m_moved.contains(service.virtualChannelId))
            stored.back().programNumber = m_moved[service.virtualChannelId].toUInt();
    }
    return stored;
}

bool StationVisit::readPrograms(const Service &channel)
{
    const B_PSIP_Channel *entry = find(channel);
    if (!entry || m_time.gps == 0)
        return false;
    const StationReader::Programs programs = m_reader.programs(*entry, m_time.gps + secondsAhead);
    // By now the tables are known, so that these questions don't wait.
    unsigned wholeTables = 0;
    // Counts from the first table and stops at the first gap: if one and two tables come whole but
    // three don't, the count is 2, whatever the fourth would give.
    while (wholeTables < tablesAhead && m_reader.programsInBrief(*entry, wholeTables + 1).whole)
        ++wholeTables;
    return addPrograms(channel, programs, wholeTables);
}

bool StationVisit::readFirstPrograms(const Service &channel, unsigned tables)
{
    const B_PSIP_Channel *entry = find(channel);
    if (!entry || m_time.gps == 0)
        return false;
    const StationReader::Programs programs = m_reader.programsInBrief(*entry, tables);
    // All or nothing: if one of these tables is lacking, none counts as whole, and addPrograms()
    // then only adds.
    return addPrograms(channel, programs, programs.whole ? tables : 0);
}

bool StationVisit::addPrograms(const Service &channel, const StationReader::Programs &programs,
                               unsigned wholeTables) const
{
    // Had another request taken the tuner meanwhile, these could be another station's.
    if (!m_tuner.locked(m_frequency))
        return false;
    QVector<LiveTvDatabase::Event> events;
    for (const B_PSIP_Program &program : programs.list) {
        events.append({eventStartToUtc(program.start, m_time.gpsOffset), program.length, program.eventId,
                       guideText(program.title), guideText(program.description), guideText(program.rating)});
    }
    LiveTvDatabase *guide = LiveTvDatabase::instance();
    const QString &id = channel.virtualChannelId;
    // An empty list adds nothing, but with whole tables it still goes on to keepListed(), since it
    // then means that nothing is planned. The two results have names of their own so that the
    // second call isn't skipped when the first has changed something.
    const bool isNew = !events.isEmpty() && guide->addPrograms(id, events) > 0;
    const bool isLess = wholeTables > 0 && guide->keepListed(id, events, endOf(wholeTables));
    return isNew || isLess;
}

/// 0 where that is uncertain: around the full three hours the tables move up, some earlier than others, and
/// the station's clock may be wrong.
qint64 StationVisit::endOf(unsigned tables) const
{
    constexpr qint64 margin = 120;
    const qint64 now = WallClock::secsSinceEpoch();
    // The slot is taken two minutes before the station's time and two minutes after ours, and both
    // must be the same. At 02:59 UTC they are 02:57 and 03:01, in different slots, so the result
    // is 0.
    const qint64 first = (m_time.utc() - margin) / secondsPerTable;
    const bool isCertain = qAbs(now - m_time.utc()) <= margin && first == (now + margin) / secondsPerTable;
    // At 01:00 UTC on both clocks, two tables reach from the slot of 00:00 to 06:00, less the
    // margin: 05:58.
    return isCertain ? (first + tables) * secondsPerTable - margin : 0;
}

} // namespace velmo
