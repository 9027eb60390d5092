/*
 * Reads a transport-stream file and keeps what is needed to play it in rounds: marks that pair
 * packet numbers with times, counter steps, and the tracks and clock. Recording::of() finds the
 * first packet, shows each whole one to an Indexer and then calls finish(), which has to come last
 * as it closes the list of marks. packetsUpTo() later reads off those marks what is due. Results
 * are shared by path until the file's time of writing changes.
 */
#include "recording.h"

#include <transport/section.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <utility>

namespace velmo::air {

using namespace std::chrono_literals;
using namespace transport;

namespace {

/// For files of tables, which have no clock: about 2 Mb/s.
constexpr Time timePerPacketUnclocked{68};
/// Of a clock; broadcasters send a PCR at least every 100 ms.
constexpr Time longestSilence = 300ms;

Time distance(Time from, Time to)
{
    // Always forward, across the wrap: from 1 s before it to 2 s after it is 3 s. A step back
    // comes out as nearly a whole wrap, which mark() takes for a jump.
    return (to - from + stampWrap) % stampWrap;
}

/// Where the packets begin, as a file may have been cut anywhere.
std::optional<int64_t> findFirstPacket(std::istream &file)
{
    std::array<char, 8 * packetSize> head;
    const size_t size = file.read(head.data(), head.size()).gcount();
    // A single sync byte may be chance, so a lead counts only if one stands at every packet from
    // there to the end of the head: eight in a full head, fewer in a short file.
    for (size_t lead = 0; lead < packetSize && lead + packetSize <= size; ++lead) {
        size_t at = lead;
        while (at < size && head[at] == syncByte)
            at += packetSize;
        if (at >= size)
            return lead;
    }
    return std::nullopt;
}

} // namespace

std::array<size_t, 2> stampOffsets(Packet packet)
{
    constexpr size_t headerSize = 9;
    constexpr size_t stampSize = 5;
    const size_t at = packet.payloadOffset();
    if (!packet.beginsUnit() || packet.isScrambled() || !packet.hasPayload() || at + headerSize > packetSize)
        return {};
    const uint8_t *pes = packet.bytes + at;
    const size_t stamps = pes[7] & 0x80 ? 1 + (pes[7] >> 6 & 1) : 0;
    const bool isPes = pes[0] == 0 && pes[1] == 0 && pes[2] == 1 && (pes[6] & 0xC0) == 0x80;
    if (!isPes || stamps == 0 || at + headerSize + stamps * stampSize > packetSize)
        return {};
    // Without an adaptation field the payload begins at 4, so the PTS is at 13 and the DTS at 18.
    return {at + headerSize, stamps == 2 ? at + headerSize + stampSize : 0};
}

/// Is shown every packet of the file once.
class Recording::Indexer {
public:
    explicit Indexer(Recording &recording) : m_recording(recording) { m_firstCounters.fill(-1); }

    void take(Packet packet)
    {
        if (packet.bytes[0] == syncByte && !packet.isDamaged()) {
            noteCounter(packet);
            noteClock(packet);
            if (m_recording.m_tracks.empty() && packet.pid() == m_tablePid)
                m_gatherer.take(packet, [this](const uint8_t *data, size_t size) { noteTable(data, size); });
        }
        // Damaged packets count as well, since positionOf() makes a byte offset of the number.
        ++m_packets;
    }

    void finish()
    {
        std::vector<Mark> &marks = m_recording.m_marks;
        if (marks.size() < 2) {
            // At least 100 ms, because Loop::send() divides by the length. 10,000 packets last
            // 680,000 ticks of 90 kHz, about 7.6 s.
            marks = {{0, 0s}, {m_packets, std::max<Time>(m_packets * timePerPacketUnclocked, 100ms)}};
            return;
        }
        // What lies before the first PCR goes out with it. A round lasts as long as its pictures do, so that
        // the last of them is followed by the first without a seam.
        marks.insert(marks.begin(), {0, 0s});
        const Time clocked = marks.back().time;
        // From the first stamp to the last, plus one picture: 250 pictures of 40 ms make 9.96 s +
        // 0.04 s = 10 s. This is taken only if it ends after the last PCR and within a second of
        // it; otherwise one more clock step closes the round.
        const Time shown = distance(m_firstStamp.value_or(m_lastStamp), m_lastStamp) + m_stampStep;
        marks.push_back({m_packets, shown > clocked && shown < clocked + 1s ? shown : clocked + m_clockStep});
    }

private:
    void noteCounter(Packet packet)
    {
        if (!packet.hasPayload())
            return;
        int8_t &first = m_firstCounters[packet.pid()];
        if (first < 0)
            first = int8_t(packet.counter());
        // Overwritten by each packet, so that the last one decides: from a first 3 to a last 9 it
        // is 23 % 16 = 7, and 3 + 7 = 10 follows the 9.
        m_recording.m_counterSteps[packet.pid()] = (packet.counter() + 17 - first) % 16;
    }

    void noteClock(Packet packet)
    {
        const std::optional<Time> pcr = packet.pcr();
        if (pcr && m_recording.m_marks.empty()) {
            m_recording.m_clockPid = m_clockPid = packet.pid();
            m_recording.m_clockAtStart = m_lastPcr = *pcr;
            m_recording.m_marks.push_back({m_packets, 0s});
        } else if (pcr && packet.pid() == m_clockPid) {
            mark({m_packets, *pcr});
            m_otherPcrs.clear();
        } else if (pcr) {
            noteOtherClock(packet.pid(), *pcr);
        }

        const auto [pts, dts] = stampOffsets(packet);
        if (pts && packet.pid() == m_clockPid) {
            // The DTS where there is one, since pictures are sent in decoding order and their PTS
            // may step back.
            const Time stamp = readStamp(packet.bytes + (dts ? dts : pts));
            m_firstStamp = m_firstStamp.value_or(stamp);
            m_stampStep = distance(std::exchange(m_lastStamp, stamp), stamp);
        }
    }

    /// A station that moves a picture to another PID moves its clock, too. Any that goes on gives the pace.
    void noteOtherClock(unsigned pid, Time pcr)
    {
        if (m_otherPcrs.empty())
            m_otherPid = pid;
        if (pid != m_otherPid)
            return;
        m_otherPcrs.push_back({m_packets, pcr});
        // With PCRs every 100 ms the fourth one settles it, and all four are then marked at the
        // packets where they came.
        if (distance(m_otherPcrs.front().time, pcr) < longestSilence)
            return;
        m_clockPid = pid;
        for (const Mark &each : std::exchange(m_otherPcrs, {}))
            mark(each);
    }

    void mark(const Mark &pcr)
    {
        // Where the clock jumps, the packets go on as they did.
        if (const Time step = distance(std::exchange(m_lastPcr, pcr.time), pcr.time); step > 0s && step < 1s)
            m_clockStep = step;
        m_recording.m_marks.push_back({pcr.packet, m_recording.m_marks.back().time + m_clockStep});
    }

    /// First the PAT, then the PMT that it names.
    void noteTable(const uint8_t *data, size_t size)
    {
        std::optional<Section> section = Section::parse(data, size);
        if (!section)
            return;
        Reader &body = section->body;
        // Programme 0 names the network's PID, not a PMT. The first other one moves m_tablePid on,
        // which ends the loop.
        while (section->tableId == 0 && body.size() >= 4 && m_tablePid == patPid) {
            const unsigned program = body.number(2);
            if (const unsigned pid = body.number(2) & nullPid; program != 0)
                m_tablePid = pid;
        }
        if (section->tableId != 2 || !m_recording.m_tracks.empty())
            return;
        body.skip(2);
        body.skip(body.number(2) & 0xFFF);
        while (body.size() >= 5) {
            m_recording.m_tracks.push_back({uint8_t(body.number(1)), body.number(2) & nullPid});
            body.skip(body.number(2) & 0xFFF);
        }
    }

    Recording &m_recording;
    int64_t m_packets = 0;
    std::array<int8_t, nullPid + 1> m_firstCounters;
    unsigned m_clockPid = nullPid;
    Time m_lastPcr{};
    Time m_clockStep = 40ms;
    /// Of the first other clock, since the last PCR of ours.
    std::vector<Mark> m_otherPcrs;
    unsigned m_otherPid = nullPid;
    std::optional<Time> m_firstStamp;
    Time m_lastStamp{};
    Time m_stampStep{};
    unsigned m_tablePid = patPid;
    SectionGatherer m_gatherer;
};

std::shared_ptr<const Recording> Recording::of(const std::string &path)
{
    // Never destroyed: tuners may still ask while the process exits.
    static struct Cache {
        // Guards the map alone. Files are read without it, so two threads may index the same file
        // at once, and the later result stays.
        std::mutex mutex;
        std::map<std::string, std::pair<std::filesystem::file_time_type, std::shared_ptr<const Recording>>>
            known;
    } &cache = *new Cache;

    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error))
        return nullptr;
    // Asked before the file is read: if it is changed meanwhile, the next call sees another time
    // and reads it anew.
    const auto written = std::filesystem::last_write_time(path, error);
    {
        const std::lock_guard lock(cache.mutex);
        if (const auto &[edition, known] = cache.known[path]; known && edition == written)
            return known;
    }

    std::ifstream file(path, std::ios::binary);
    const std::optional<int64_t> lead = findFirstPacket(file);
    if (!lead)
        return nullptr;
    const auto recording = std::make_shared<Recording>();
    recording->m_path = path;
    recording->m_lead = *lead;
    file.clear();
    file.seekg(*lead);
    Indexer indexer(*recording);
    for (Bytes block(256 * packetSize); file;) {
        const size_t size = file.read(reinterpret_cast<char *>(block.data()), block.size()).gcount();
        for (size_t at = 0; at + packetSize <= size; at += packetSize)
            indexer.take({&block[at]});
    }
    indexer.finish();

    const std::lock_guard lock(cache.mutex);
    cache.known[path] = {written, recording};
    return recording;
}

int64_t Recording::packetsUpTo(Time time) const
{
    const auto next = std::partition_point(m_marks.begin(), m_marks.end(),
                                           [=](const Mark &mark) { return mark.time <= time; });
    if (next == m_marks.end())
        return packets();
    const Mark &last = *std::prev(next);
    // The packet of a mark is due at the mark's own time, hence the 1. Between packet 100 at 1.00
    // s and packet 140 at 1.04 s, a time of 1.02 s gives 100 + 1 + 20 = 121. The time must not be
    // negative.
    return last.packet + 1 + (next->packet - last.packet) * (time - last.time) / (next->time - last.time);
}

} // namespace velmo::air
