#include "stationguide.h"

#include <algorithm>

namespace velmo::psip {

using namespace std::chrono_literals;
using transport::Section;

namespace {

/// The standard has the base tables and EIT-0 come every second at least, and EIT-1 every three.
constexpr auto patience = 3500ms;
constexpr uint32_t secondsPerEit = 3 * 3600;
/// Many times what three hours of any station need.
constexpr size_t mostBytesPerPid = 1 << 20;

} // namespace

Receiver::Milliseconds StationGuide::channelPatience() const
{
    return patience + Receiver::Milliseconds(m_settings.channelTableSlack);
}

/// Later hours are sent more seldom.
Receiver::Milliseconds StationGuide::guidePatience(unsigned k) const
{
    const int factor = k < 2 ? 1 : k < 4 ? 2 : 3;
    return factor * (patience + Receiver::Milliseconds(m_settings.guideTableSlack));
}

void StationGuide::listenToBase(const std::function<bool()> &hasEnough)
{
    if (m_sendsNoBase)
        return;
    bool isSilent = true;
    const auto take = [&](const Section &section) {
        isSilent = false;
        if (section.tableId == Stt) {
            const std::optional<SystemTime> time = readStt(section.body);
            m_time = time ? time : m_time;
        } else if (section.tableId == Mgt && !m_pids) {
            m_pids = readMgt(section.body);
        } else if (section.tableId == TerrestrialVct || section.tableId == CableVct) {
            auto &table = m_channels[section.tableId];
            const auto entries = readVct(section.body);
            return entries && !table.isWhole() && table.add(section, *entries);
        }
        return false;
    };
    m_receiver.listen(transport::psipPid, std::nullopt, channelPatience(), take, hasEnough);
    m_sendsNoBase = isSilent && !hasEnough() && !m_receiver.isOver();
}

std::optional<SystemTime> StationGuide::time()
{
    m_time.reset();
    listenToBase([this] { return m_time.has_value(); });
    return m_time;
}

std::optional<std::vector<VirtualChannel>> StationGuide::channels(bool terrestrial)
{
    const TableId wanted = terrestrial ? TerrestrialVct : CableVct;
    listenToBase([&] { return m_channels[wanted].isWhole(); });
    // Cables often pass a broadcaster's own table on.
    for (const TableId id : {wanted, TerrestrialVct}) {
        if (const auto entries = m_channels[id].entries(); m_channels[id].isWhole() || !entries.empty())
            return entries;
    }
    return std::nullopt;
}

std::optional<StationGuide::Plan> StationGuide::programmes(uint16_t sourceId, const Wish &wish)
{
    if (!m_time && !time())
        return std::nullopt;
    listenToBase([this] { return m_pids.has_value(); });
    if (!m_pids && m_receiver.isOver())
        return std::nullopt;
    // One that doesn't come is waited for only once.
    m_pids = m_pids.value_or(GuidePids());

    // A programme that lasts into the next three hours stands in two tables, and its text may be beside
    // either.
    std::map<std::pair<uint32_t, uint32_t>, Programme> byTime;
    std::map<unsigned, std::vector<Programme *>> byTable;
    Plan plan;
    const uint32_t firstStart = m_time->gps - (m_time->gps - m_time->gpsOffset) % secondsPerEit;
    for (unsigned k = 0; k < wish.tables; ++k) {
        const uint64_t start = firstStart + uint64_t(k) * secondsPerEit;
        if (start >= wish.to)
            break;
        if (start + secondsPerEit <= wish.from)
            continue;
        if (byTime.size() == wish.programmes) {
            plan.isWhole = false;
            break;
        }
        const Sectioned<Event> &table = eventsIn(k, sourceId);
        plan.isWhole = plan.isWhole && table.isWhole();
        std::vector<Event> events = table.entries();
        std::stable_sort(events.begin(), events.end(), [](auto &a, auto &b) { return a.start < b.start; });
        for (const Event &event : events) {
            const std::pair slot(event.start, event.length);
            if (event.length == 0 || event.start >= wish.to)
                continue;
            if (byTime.size() == wish.programmes && !byTime.count(slot)) {
                plan.isWhole = false;
                continue;
            }
            Programme &programme = byTime.try_emplace(slot, Programme{event, {}}).first->second;
            if (programme.id == event.id)
                byTable[k].push_back(&programme);
        }
    }
    if (wish.descriptions) {
        for (const auto &[k, programmes] : byTable)
            describe(k, sourceId, programmes);
    }
    for (auto &[slot, programme] : byTime)
        plan.programmes.push_back(std::move(programme));
    return plan;
}

const Sectioned<Event> &StationGuide::eventsIn(unsigned k, uint16_t sourceId)
{
    auto &gathered = m_events[k];
    const auto isWhole = [&] { return gathered.values[sourceId].isWhole(); };
    const auto take = [&](const Section &section) {
        const auto events = gathered.bytes < mostBytesPerPid ? readEit(section.body) : std::nullopt;
        const bool isNew = events && gathered.values[section.extension].add(section, *events);
        gathered.bytes += isNew ? section.body.size() : 0;
        return isNew;
    };
    if (m_pids->events.count(k) && mayCome(m_events, k) && !gathered.exhausted)
        m_receiver.listen(m_pids->events[k], Eit, guidePatience(k), take, isWhole);
    gathered.exhausted = gathered.exhausted || (!isWhole() && !m_receiver.isOver());
    return gathered.values[sourceId];
}

/// After two silent tables the station has gone, or only announces them.
template <class Tables>
bool StationGuide::mayCome(const Tables &tables, unsigned k)
{
    const auto isSilent = [&](unsigned earlier) {
        const auto table = tables.find(earlier);
        return table != tables.end() && table->second.exhausted && table->second.bytes == 0;
    };
    return k < 2 || !isSilent(k - 1) || !isSilent(k - 2);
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
    if (m_pids->texts.count(k) && mayCome(m_texts, k) && !gathered.exhausted)
        m_receiver.listen(m_pids->texts[k], Ett, guidePatience(k), take, fillIn);
    const bool hasAll = fillIn();
    gathered.exhausted = gathered.exhausted || (!hasAll && !m_receiver.isOver());
}

} // namespace velmo::psip
