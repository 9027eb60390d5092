#include "stationguide.h"

#include <algorithm>

namespace velmo::psip {

using namespace std::chrono_literals;
using transport::Section;

namespace {

/// The standard has the base tables and EIT-0 come every second at least, and EIT-1 every three.
constexpr auto patience = 3500ms;
constexpr int64_t secondsPerEit = 3 * 3600;
/// Many times what three hours of any station need.
constexpr size_t mostBytesPerPid = 1 << 20;

} // namespace

Receiver::Milliseconds StationGuide::channelPatience() const
{
    return patience + Receiver::Milliseconds(m_settings.channelTableSlack);
}

Receiver::Milliseconds StationGuide::guidePatience() const
{
    return patience + Receiver::Milliseconds(m_settings.guideTableSlack);
}

template <class Value>
std::optional<Value> StationGuide::firstOf(TableId table, std::optional<Value> (*read)(transport::Reader))
{
    std::optional<Value> value;
    const auto take = [&](const Section &section) {
        if (!value)
            value = read(section.body);
        return false;
    };
    m_receiver.listen(transport::psipPid, table, channelPatience(), take, [&] { return value.has_value(); });
    return value;
}

std::optional<SystemTime> StationGuide::time()
{
    return m_time = firstOf(Stt, readStt);
}

std::optional<std::vector<VirtualChannel>> StationGuide::channels(bool terrestrial)
{
    // Cables often pass a broadcaster's own table on.
    for (const TableId id :
         terrestrial ? std::vector{TerrestrialVct} : std::vector{CableVct, TerrestrialVct}) {
        Sectioned<VirtualChannel> table;
        const auto take = [&](const Section &section) {
            const auto entries = readVct(section.body);
            return entries && !table.isWhole() && table.add(section, *entries);
        };
        m_receiver.listen(transport::psipPid, id, channelPatience(), take, [&] { return table.isWhole(); });
        if (const std::vector<VirtualChannel> entries = table.entries(); table.isWhole() || !entries.empty())
            return entries;
    }
    return std::nullopt;
}

std::optional<std::vector<StationGuide::Programme>> StationGuide::programmes(uint16_t sourceId, uint32_t from,
                                                                             uint32_t to, size_t most)
{
    if ((!m_time && !time()) || (!m_pids && !(m_pids = firstOf(Mgt, readMgt))))
        return std::nullopt;

    // A programme that lasts into the next three hours stands in two tables, and its text may be beside
    // either.
    std::map<std::pair<uint32_t, uint32_t>, Programme> byTime;
    std::map<unsigned, std::vector<Programme *>> byTable;
    // After two the station has gone, or only announces its tables.
    int silentInARow = 0;
    for (const auto &[k, pid] : m_pids->events) {
        const bool beginsTooLate = (int64_t(k) - 1) * secondsPerEit >= int64_t(to) - m_time->gps;
        if (beginsTooLate || byTime.size() >= most || silentInARow == 2)
            break;
        std::vector<Event> events = eventsIn(k, sourceId);
        silentInARow = m_events[k].bytes == 0 ? silentInARow + 1 : 0;
        std::stable_sort(events.begin(), events.end(), [](auto &a, auto &b) { return a.start < b.start; });
        for (const Event &event : events) {
            const std::pair slot(event.start, event.length);
            const bool isWanted =
                event.length > 0 && event.start < to && int64_t(event.start) + event.length > from;
            if (isWanted && (byTime.size() < most || byTime.count(slot))) {
                Programme &programme = byTime.try_emplace(slot, Programme{event, {}}).first->second;
                if (programme.id == event.id)
                    byTable[k].push_back(&programme);
            }
        }
    }
    for (const auto &[k, programmes] : byTable)
        describe(k, sourceId, programmes);

    std::vector<Programme> inOrder;
    for (auto &[slot, programme] : byTime)
        inOrder.push_back(std::move(programme));
    return inOrder;
}

std::vector<Event> StationGuide::eventsIn(unsigned k, uint16_t sourceId)
{
    auto &gathered = m_events[k];
    const auto isWhole = [&] { return gathered.values[sourceId].isWhole(); };
    const auto take = [&](const Section &section) {
        const auto events = gathered.bytes < mostBytesPerPid ? readEit(section.body) : std::nullopt;
        const bool isNew = events && gathered.values[section.extension].add(section, *events);
        gathered.bytes += isNew ? section.body.size() : 0;
        return isNew;
    };
    if (!gathered.exhausted) {
        // Later hours are sent more seldom.
        m_receiver.listen(m_pids->events[k], Eit, guidePatience() * (k < 2 ? 1 : 2), take, isWhole);
        gathered.exhausted = !isWhole() && !m_receiver.isOver();
    }
    return gathered.values[sourceId].entries();
}

void StationGuide::describe(unsigned k, uint16_t sourceId, const std::vector<Programme *> &programmes)
{
    auto &gathered = m_texts[k];
    const auto fillIn = [&] {
        bool hasAll = true;
        for (Programme *programme : programmes) {
            if (!programme->description.empty())
                continue;
            const auto text = gathered.values.find(ExtendedText::idOf(sourceId, programme->id));
            if (text != gathered.values.end())
                programme->description = text->second;
            else if (programme->announcesText)
                hasAll = false;
        }
        return hasAll;
    };
    const auto take = [&](const Section &section) {
        const bool isTaken = section.lastNumber == 0 && gathered.bytes < mostBytesPerPid;
        const auto text = isTaken ? readEtt(section.body) : std::nullopt;
        const bool isNew = text && gathered.values.emplace(text->id, text->text).second;
        gathered.bytes += isNew ? section.body.size() : 0;
        return isNew;
    };
    if (!gathered.exhausted && m_pids->texts.count(k))
        m_receiver.listen(m_pids->texts[k], Ett, guidePatience(), take, fillIn);
    const bool hasAll = fillIn();
    gathered.exhausted = gathered.exhausted || (!hasAll && !m_receiver.isOver());
}

} // namespace velmo::psip
