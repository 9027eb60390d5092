/*
 * Turns a station's description into tables and repeats them as transport packets, each table at
 * its own interval. A call of send first rebuilds the stored tables if the wall clock has entered
 * another three-hour period, then packs those that fall due between its two times. The STT is made
 * afresh for each sending, since it carries the current second. The continuity counters lie
 * outside the stored tables, so they run on when these are rebuilt.
 */
#include "tables/carousel.h"

#include <algorithm>

namespace velmo::air {

using namespace std::chrono_literals;
using namespace transport;

namespace {

constexpr int64_t periodSeconds = 3 * 3600;
constexpr unsigned firstEitPid = 0x1D00;
constexpr unsigned firstEttPid = 0x1E00;

/// The tables are due one after the other, so far apart.
constexpr Time stagger = 7ms;

/// How often the events of each three hours and their texts come: the nearer, the more often, as in the
/// recordings of real stations.
Time guideInterval(unsigned k)
{
    constexpr Time near[] = {500ms, 1500ms, 2500ms, 3600ms};
    return k < std::size(near) ? near[k] : 10s;
}

Sections spoilt(Sections sections, const char *name, const Faults &faults)
{
    const auto fault = faults.find(name);
    if (fault == faults.end())
        return sections;
    // add still stores the table, only without sections, so the tables behind it keep their
    // phases.
    if (fault->second == Fault::Silent)
        return {};
    for (Bytes &section : sections) {
        // A cut section still states its full length in its header; the flipped bit makes the CRC
        // at the end wrong.
        if (fault->second == Fault::Cut)
            section.resize(section.size() / 2);
        else
            section.back() ^= 1;
    }
    return sections;
}

} // namespace

Carousel::Carousel(Station station, std::vector<Programme> programmes)
    : m_station(std::move(station)), m_programmes(std::move(programmes))
{
}

void Carousel::send(Time from, Time to, Bytes &stream)
{
    const int64_t wallTime = wallTimeAt(to);
    // m_period is empty at first, so the first call composes too.
    if (const int64_t period = wallTime / periodSeconds; m_period != period)
        compose(period);

    Time phase = 0s;
    // Asks whether phase plus some multiple of the interval lies after from and not after to. With
    // phase 7 ms and interval 100 ms, ahead is 93 ms, so a step from 0 to 10 ms goes from 93 to
    // 103 and crosses 100: due. Each call moves the phase, so every table must be asked about once
    // and in the same order.
    const auto isDue = [&](Time interval) {
        phase += stagger;
        const Time ahead = interval - phase % interval;
        return (from + ahead) / interval != (to + ahead) / interval;
    };
    for (const Table &table : m_tables)
        if (isDue(table.interval))
            packetize(table.pid, table.sections, stream);
    if (m_station.eventTables > 0 && isDue(500ms))
        packetize(psipPid, spoilt(makeStt(m_station, wallTime), "stt", m_station.faults), stream);
}

int64_t Carousel::wallTimeAt(Time time)
{
    using std::chrono::floor;
    const auto wallClock =
        floor<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch());
    return floor<std::chrono::seconds>(wallClock + (time - now())).count();
}

void Carousel::compose(int64_t period)
{
    m_period = period;
    m_tables.clear();
    add("pat", m_station.faults, {patPid, 100ms, makePat(m_station)});
    for (const Programme &programme : m_programmes)
        add("pmt", programme.channel.faults,
            {programme.channel.pmtPid, 100ms, makePmt(m_station, programme)});
    if (m_station.eventTables == 0)
        return;

    // Must agree with the table id that makeVct picks; the version 0 below is likewise the one it
    // writes.
    const uint16_t vctType = m_station.modulation == Modulation::Vsb ? 0 : 2;
    composeGuide(period,
                 {{vctType, psipPid, 0,
                   add("vct", m_station.faults, {psipPid, 150ms, makeVct(m_station, m_programmes)})}});
}

void Carousel::composeGuide(int64_t period, std::vector<Announcement> announced)
{
    // The version field has five bits. It moves on with the period, because EIT-k then covers
    // other hours.
    const uint8_t version = (period + m_station.version) % 32;
    for (unsigned k = 0; k < m_station.eventTables; ++k) {
        const int64_t start = (period + k) * periodSeconds;
        Table events{firstEitPid + k, guideInterval(k), {}};
        Table texts{firstEttPid + k, guideInterval(k), {}};
        for (const Channel &channel : m_station.channels) {
            if (channel.major == 0)
                continue;
            const std::vector<Event> airings = eventsOf(channel, start, start + periodSeconds);
            for (const Bytes &section : makeEit(m_station, channel, airings, version))
                events.sections.push_back(section);
            for (const Event &event : airings)
                if (!event.description.empty())
                    texts.sections.push_back(makeEtt(channel, event, texts.sections.size(), version).front());
        }
        announced.push_back({uint16_t(0x100 + k), events.pid, version, add("eit", m_station.faults, events)});
        if (!texts.sections.empty())
            announced.push_back(
                {uint16_t(0x200 + k), texts.pid, version, add("ett", m_station.faults, texts)});
    }
    // Comes last because it lists the sizes that add answered for the others.
    add("mgt", m_station.faults, {psipPid, 150ms, makeMgt(announced, version)});
}

size_t Carousel::add(const char *name, const Faults &faults, Table table)
{
    // Measured before the fault is applied, so the MGT announces the size of the intact table.
    size_t size = 0;
    for (const Bytes &section : table.sections)
        size += section.size();
    table.sections = spoilt(std::move(table.sections), name, faults);
    m_tables.push_back(std::move(table));
    return size;
}

/// Each section begins a packet.
void Carousel::packetize(unsigned pid, const Sections &sections, Bytes &stream)
{
    // Kept by PID and not by table, since several tables share psipPid.
    uint8_t &counter = m_counters[pid];
    for (const Bytes &section : sections) {
        for (auto next = section.begin(); next != section.end();) {
            const bool isFirst = next == section.begin();
            const size_t end = stream.size() + packetSize;
            stream.insert(stream.end(), {syncByte, uint8_t(isFirst << 6 | pid >> 8), uint8_t(pid),
                                         uint8_t(0x10 | counter++ % 16)});
            if (isFirst)
                stream.push_back(0);
            // A section of 200 bytes puts 183 into its first packet, behind the header and the
            // pointer byte, and 17 into the second, where 167 bytes of 0xFF follow.
            const auto size = std::min(ptrdiff_t(end - stream.size()), section.end() - next);
            stream.insert(stream.end(), next, next + size);
            stream.resize(end, 0xFF);
            next += size;
        }
    }
}

} // namespace velmo::air
