/*
 * Sends a span of the air's time from a recording that plays in endless rounds. send() turns the
 * span into packet numbers for each round it touches. sendPackets() then reads them in one go,
 * drops or renumbers each by its PID, moves counters and stamps on by the rounds played, and
 * scrambles last. The open file and m_next carry over between calls.
 */
#include "loop.h"

#include <cstring>
#include <utility>

namespace velmo::air {

using namespace transport;

namespace {

int64_t moved(Time stamp, Time offset)
{
    // The mask works as a modulo only because stampWrap is a power of two; a negative sum comes
    // out right as well.
    return (stamp + offset).count() & (stampWrap.count() - 1);
}

void restamp(uint8_t *packet, Time offset)
{
    if (const std::optional<Time> pcr = Packet{packet}.pcr()) {
        const int64_t ticks = moved(*pcr, offset);
        for (int i = 0; i < 4; ++i)
            packet[6 + i] = uint8_t(ticks >> (25 - 8 * i));
        packet[10] = uint8_t(ticks << 7 | (packet[10] & 0x7F));
    }
    for (const size_t at : stampOffsets({packet})) {
        if (!at)
            continue;
        uint8_t *stamp = packet + at;
        const int64_t ticks = moved(readStamp(stamp), offset);
        stamp[0] = uint8_t((stamp[0] & 0xF1) | (ticks >> 29 & 0x0E));
        stamp[1] = uint8_t(ticks >> 22);
        stamp[2] = uint8_t(ticks >> 14 | 1);
        stamp[3] = uint8_t(ticks >> 7);
        stamp[4] = uint8_t(ticks << 1 | 1);
    }
}

/// No cipher, but as useless to a decoder.
void scramble(uint8_t *packet)
{
    if (!Packet{packet}.hasPayload())
        return;
    // Comes after restamp(), since stampOffsets() finds nothing in a scrambled packet. The header
    // and the adaptation field, and so the PCR, stay readable.
    packet[3] |= 0x80;
    for (size_t at = Packet{packet}.payloadOffset(); at < packetSize; ++at)
        packet[at] ^= uint8_t(at * 167 + 13);
}

} // namespace

Loop::Loop(std::shared_ptr<const Recording> recording, std::optional<Routes> routes, bool scrambled)
    : m_recording(std::move(recording)),
      m_routes(std::move(routes)),
      m_scrambled(scrambled),
      m_file(m_recording->path(), std::ios::binary)
{
}

void Loop::send(Time from, Time to, Bytes &stream)
{
    const Time length = m_recording->length();
    const int64_t firstRound = from / length;
    // With rounds of 10 s, the span from 25 s to 32 s is round 2 from 5 s to its end, then round 3
    // up to 2 s.
    for (int64_t round = firstRound; round <= to / length; ++round)
        sendPackets(round, round == firstRound ? m_recording->packetsUpTo(from % length) : 0,
                    m_recording->packetsUpTo(to - round * length), stream);
}

void Loop::sendPackets(int64_t round, int64_t first, int64_t end, Bytes &stream)
{
    // Spans that follow each other read on without a seek. clear() is needed because a read past
    // the end leaves the stream failed.
    if (std::exchange(m_next, end) != first) {
        m_file.clear();
        m_file.seekg(m_recording->positionOf(first));
    }
    size_t kept = stream.size();
    stream.resize(kept + (end - first) * packetSize);
    m_file.read(reinterpret_cast<char *>(stream.data() + kept), std::streamsize(stream.size() - kept));

    // A file whose clock starts at 10 s shows 120 s when round 2 of 60 s each begins.
    const Time offset = round * m_recording->length() - m_recording->clockAtStart();
    for (size_t at = kept, read = kept + m_file.gcount(); at + packetSize <= read; at += packetSize) {
        uint8_t *packet = &stream[at];
        // Taken before route(), which changes the PID that the counter's step is kept under.
        const int64_t counter = packet[3] + round * m_recording->counterStep(Packet{packet}.pid());
        if (!route(packet))
            continue;
        packet[3] = uint8_t((packet[3] & 0xF0) | (counter & 0x0F));
        restamp(packet, offset);
        if (m_scrambled)
            scramble(packet);
        if (kept != at)
            std::memcpy(&stream[kept], packet, packetSize);
        kept += packetSize;
    }
    stream.resize(kept);
}

/// False when the packet is not sent.
bool Loop::route(uint8_t *packet) const
{
    if (!m_routes)
        return true;
    const auto route = m_routes->find(Packet{packet}.pid());
    if (route == m_routes->end())
        return false;
    packet[1] = uint8_t((packet[1] & 0xE0) | route->second >> 8);
    packet[2] = uint8_t(route->second);
    return true;
}

} // namespace velmo::air
