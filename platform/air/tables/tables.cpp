/*
 * Lays out the tables of a station bit by bit. The make functions write a table's body with a
 * Writer, and toSections puts header and CRC around it; lists of channels and events first go
 * through spread, which divides them over as many sections as they need. The tables refer to one
 * another by shared values: streamIdOf joins PAT and VCT, sourceIdOf joins VCT, EIT and ETT, so a
 * change to either has to reach all of them.
 */
#include "tables/tables.h"

#include <algorithm>

namespace velmo::air {

namespace {

constexpr uint8_t protocolVersion = 0;

/// Where the US rating region has a rating.
struct Rating {
    const char *name;
    uint8_t dimension;
    uint8_t value;
};

constexpr Rating ratings[] = {{"TV-G", 0, 2},  {"TV-PG", 0, 3}, {"TV-14", 0, 4}, {"TV-MA", 0, 5},
                              {"TV-Y", 5, 1},  {"TV-Y7", 5, 2}, {"G", 7, 2},     {"PG", 7, 3},
                              {"PG-13", 7, 4}, {"R", 7, 5},     {"NC-17", 7, 6}};

uint16_t streamIdOf(const Station &station)
{
    // A frequency of 57000000 gives 57 * 2 + 1 = 115.
    return uint16_t(station.frequency / 1000000 * 2 + 1);
}

uint16_t sourceIdOf(const Channel &channel)
{
    return uint16_t(channel.program);
}

std::string languageOf(const Channel &channel)
{
    return channel.languages.empty() ? "eng" : channel.languages.front();
}

uint32_t toGps(const Station &station, int64_t time)
{
    // GPS time has no leap seconds and so is ahead of UTC by the offset, which makeStt also sends
    // for the way back.
    return uint32_t(time - transport::gpsEpoch + station.gpsOffset);
}

/// As many bodies as the entries need, each with its count of them in front.
std::vector<Bytes> spread(const std::vector<Bytes> &entries, size_t room, const Bytes &tail = {})
{
    // There is a body even without entries, so an empty list still gives a section, with a count
    // of 0.
    std::vector<Bytes> bodies = {{protocolVersion, 0}};
    for (const Bytes &entry : entries) {
        // The count is one byte and would wrap to 0 after 255. The tail is not part of this sum,
        // so the caller's room must leave space for it.
        if (bodies.back().size() + entry.size() > room || bodies.back()[1] == 0xFF)
            bodies.push_back({protocolVersion, 0});
        ++bodies.back()[1];
        bodies.back().insert(bodies.back().end(), entry.begin(), entry.end());
    }
    for (Bytes &body : bodies)
        body.insert(body.end(), tail.begin(), tail.end());
    return bodies;
}

Bytes trackDescriptors(const Track &track, bool scrambled)
{
    constexpr uint8_t ac3 = 0x81;
    constexpr uint16_t caSystem = 0x4AE1;
    Writer descriptors;
    // The PID for entitlement messages is nullPid, so a scrambled track points at no stream of
    // them.
    if (scrambled)
        descriptors.descriptor(0x09, Writer().put(16, caSystem).reserved(3).put(13, transport::nullPid));
    if (track.type == ac3) // 48 kHz, up to 448 kb/s, a complete main service in stereo
        descriptors.descriptor(0x81, {0x08, 0xBC, 0x05});
    if (!track.language.empty())
        descriptors.descriptor(0x0A, Writer().language(track.language).put(8, 0));
    return descriptors;
}

Bytes channelEntry(const Station &station, const Programme &programme)
{
    const Channel &channel = programme.channel;
    const bool hasPicture = std::any_of(programme.tracks.begin(), programme.tracks.end(),
                                        [](const Track &track) { return track.isVideo(); });
    // 2 is television, 3 sound only and 4 data only: without a picture, a channel with a film
    // counts as sound and one without as data.
    const unsigned serviceType = hasPicture ? 2 : channel.film.empty() ? 4 : 3;
    const unsigned modulationMode = station.modulation == Modulation::Vsb ? 4 : 3;

    Writer location;
    location.reserved(3).put(13, programme.clockPid).put(8, programme.tracks.size());
    for (const Track &track : programme.tracks)
        location.put(8, track.type).reserved(3).put(13, track.pid).language(track.language);
    Writer descriptors;
    descriptors.descriptor(0xA1, location);
    // 255 is the most that the descriptor's length byte can express.
    if (!channel.longName.empty())
        descriptors.descriptor(0xA0, multipleString(channel.longName, languageOf(channel), 255));

    Writer entry;
    entry.utf16(channel.name, 7).reserved(4).put(10, channel.major).put(10, channel.minor);
    entry.put(8, modulationMode).put(32, 0).put(16, streamIdOf(station)).put(16, channel.program);
    // No text about the channel; not hidden; on a cable, on the first path and in the band.
    entry.put(2, 0).put(1, channel.scrambled).put(1, 0).put(2, station.modulation == Modulation::Vsb ? 3 : 0);
    entry.put(1, 0).reserved(3).put(6, serviceType).put(16, sourceIdOf(channel));
    return entry.reserved(6).counted(10, descriptors);
}

Bytes ratingDescriptor(const std::string &name)
{
    constexpr uint8_t usRegion = 1;
    for (const Rating &rating : ratings) {
        if (name != rating.name)
            continue;
        Writer advisory;
        advisory.reserved(2).put(6, 1).put(8, usRegion).put(8, 1);
        advisory.put(8, rating.dimension).reserved(4).put(4, rating.value);
        return Writer().descriptor(0x87, advisory.counted(8, multipleString(name, "eng", 80)));
    }
    // An unknown or empty rating gives no descriptor, and makeEit then writes a length of 0.
    return {};
}

} // namespace

Sections makePat(const Station &station)
{
    constexpr unsigned networkPid = 0x10;
    Writer body;
    // Program number 0 marks the PID as that of the network table and not of a PMT.
    if (station.modulation == Modulation::Qam) // Cable operators also name their network's own table.
        body.put(16, 0).reserved(3).put(13, networkPid);
    for (const Channel &channel : station.channels)
        body.put(16, channel.program).reserved(3).put(13, channel.pmtPid);
    return toSections({0x00, streamIdOf(station), station.version}, {body});
}

Sections makePmt(const Station &station, const Programme &programme)
{
    Writer body;
    body.reserved(3).put(13, programme.clockPid);
    // This registration tells receivers that the private stream types and descriptors below are
    // those of ATSC.
    body.reserved(4).counted(12, Writer().descriptor(0x05, {'G', 'A', '9', '4'}));
    for (const Track &track : programme.tracks) {
        body.put(8, track.type).reserved(3).put(13, track.pid);
        body.reserved(4).counted(12, trackDescriptors(track, programme.channel.scrambled));
    }
    return toSections({0x02, uint16_t(programme.channel.program), station.version}, {body});
}

Sections makeVct(const Station &station, const std::vector<Programme> &programmes)
{
    std::vector<Bytes> entries;
    // Channels with major number 0 are still in the PAT, but are neither listed here nor given
    // events by composeGuide.
    for (const Programme &programme : programmes)
        if (programme.channel.major != 0)
            entries.push_back(channelEntry(station, programme));
    const uint8_t id = station.modulation == Modulation::Vsb ? 0xC8 : 0xC9;
    // 1000 bytes, two of tail, eight of header and four of CRC make 1014, within the 1024 that a
    // VCT section may have.
    return toSections({id, streamIdOf(station), 0}, spread(entries, 1000, Writer().reserved(6).put(10, 0)));
}

Sections makeMgt(const std::vector<Announcement> &tables, uint8_t version)
{
    Writer body;
    body.put(8, protocolVersion).put(16, tables.size());
    for (const Announcement &table : tables) {
        body.put(16, table.type).reserved(3).put(13, table.pid).reserved(3).put(5, table.version);
        body.put(32, table.bytes).reserved(4).put(12, 0);
    }
    return toSections({0xC7, 0, version}, {body.reserved(4).put(12, 0)});
}

Sections makeStt(const Station &station, int64_t time)
{
    // The top bit is clear for standard time; the two set bits are reserved ones.
    constexpr uint16_t noSummerTime = 0x6000;
    Writer body;
    // clockAhead shifts this clock but not the start times in the EIT, so a station's clock can
    // disagree with its own guide.
    body.put(8, protocolVersion)
        .put(32, toGps(station, time + station.clockAhead))
        .put(8, station.gpsOffset)
        .put(16, noSummerTime);
    return toSections({0xCD, 0, 0}, {body});
}

Sections makeEit(const Station &station, const Channel &channel, const std::vector<Event> &events,
                 uint8_t version)
{
    std::vector<Bytes> entries;
    for (const Event &event : events) {
        Writer entry;
        entry.reserved(2).put(14, event.id).put(32, toGps(station, event.start));
        // The flag must be set just when composeGuide makes an ETT for the event, so both ask
        // whether the description is empty.
        entry.reserved(2).put(2, !event.description.empty()).put(20, event.seconds);
        entry.counted(8, multipleString(event.title, languageOf(channel), 255));
        entries.push_back(entry.reserved(4).counted(12, ratingDescriptor(event.rating)));
    }
    return toSections({0xCB, sourceIdOf(channel), version}, spread(entries, 4000));
}

Sections makeEtt(const Channel &channel, const Event &event, uint16_t extension, uint8_t version)
{
    Writer body;
    // These 32 bits identify the text: source 3 and event 5 give 0x00030016, as 5 << 2 | 2 is
    // 0x16.
    body.put(8, protocolVersion).put(16, sourceIdOf(channel)).put(14, event.id).put(2, 2);
    return toSections({0xCC, extension, version},
                      {body.put(multipleString(event.description, languageOf(channel), 4000))});
}

} // namespace velmo::air
