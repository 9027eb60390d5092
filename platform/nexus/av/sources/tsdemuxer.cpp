/*
 * Turns pushed bytes into timed codec packets. feed finds the transport packets and asks the
 * filter for the codec of each; take gathers the payloads by PID, and complete parses a finished
 * PES packet and has the timeline place it. Bytes that make no whole transport packet wait in
 * m_rest for the next call, so pushes must follow the order of the stream.
 */
#include "sources/tsdemuxer.h"

#include <cstring>

namespace velmo::nexus {

namespace {

using transport::readStamp;
using transport::syncByte;

constexpr size_t pesPrefixSize = 6;
constexpr size_t pesHeaderSize = 9;
constexpr size_t stampSize = 5;
constexpr size_t largestPes = 8 << 20;

/// With its prefix; 0 when it does not say, as is usual for pictures.
size_t statedSize(const std::vector<uint8_t> &pes)
{
    const size_t length = pes.size() < pesPrefixSize ? 0 : pes[4] << 8 | pes[5];
    return length ? length + pesPrefixSize : 0;
}

/// Null when this is no PES packet with a payload.
AvPacket parsePes(const std::vector<uint8_t> &pes)
{
    // Stuffing after the stated end is left out, and a packet cut short by the next one keeps what
    // came.
    const size_t size = statedSize(pes) ? std::min(statedSize(pes), pes.size()) : pes.size();
    if (size < pesHeaderSize || pes[0] != 0 || pes[1] != 0 || pes[2] != 1)
        return nullptr;
    const size_t payload = pesHeaderSize + pes[8];
    AvPacket packet(av_packet_alloc());
    // av_new_packet also resets the stamps, so they are set only after it.
    if (payload >= size || av_new_packet(packet.get(), int(size - payload)) < 0)
        return nullptr;
    std::memcpy(packet->data, &pes[payload], size - payload);

    const size_t stamps = pes[7] & 0x80 ? 1 + (pes[7] >> 6 & 1) : 0;
    if (stamps > 0 && pes[8] >= stamps * stampSize) {
        constexpr int64_t wrap = transport::stampWrap.count();
        const int64_t pts = readStamp(&pes[pesHeaderSize]).count();
        const int64_t dts = readStamp(&pes[pesHeaderSize + (stamps - 1) * stampSize]).count();
        packet->dts = av_rescale_q(dts, {1, 90000}, microsecond);
        // The difference is taken modulo the wrap: with dts 20 ticks before the wrap and pts 10
        // after it, it is 30, and pts stays later than dts.
        packet->pts = av_rescale_q(dts + (pts - dts + wrap) % wrap, {1, 90000}, microsecond);
    }
    return packet;
}

} // namespace

std::vector<Packet> TsDemuxer::feed(const uint8_t *data, size_t size, const Filter &filter)
{
    std::vector<Packet> done;
    // A tuner sends whole packets, which need not be copied.
    if (!m_rest.empty()) {
        m_rest.insert(m_rest.end(), data, data + size);
        data = m_rest.data();
        size = m_rest.size();
    }
    size_t at = 0;
    // Out of sync, one sync byte may be chance: it takes three in a row.
    while (size - at >= (m_inSync ? m_stride : 2 * m_stride + 1)) {
        const uint8_t *packet = data + at;
        // Looking two strides ahead needs the longer minimum above; in sync, the last packet of a
        // push need not wait for more.
        m_inSync = packet[0] == syncByte &&
                   (m_inSync || (packet[m_stride] == syncByte && packet[2 * m_stride] == syncByte));
        if (m_inSync)
            take({packet}, filter({packet}), done);
        at += m_inSync ? m_stride : 1;
    }
    // data may point into m_rest, so the remainder is copied out before the old bytes go.
    m_rest = std::vector<uint8_t>(data + at, data + size);
    return done;
}

void TsDemuxer::take(transport::Packet packet, AVCodecID codec, std::vector<Packet> &done)
{
    if (codec == AV_CODEC_ID_NONE || packet.isDamaged() || packet.isScrambled() || !packet.hasPayload())
        return;
    const bool beginsPes = packet.beginsUnit();
    const unsigned pid = packet.pid();
    const unsigned counter = packet.counter();

    // A picture that states no size ends only here, when the next unit of its PID begins.
    if (beginsPes)
        complete(pid, codec, done);
    Gathering &gathering = m_gathering[pid];
    const bool repeated = std::exchange(gathering.counter, counter) == counter;
    // What follows a lost packet is kept: the codecs hide a hole better than a missing picture.
    if (!beginsPes && (repeated || gathering.bytes.empty()))
        return;
    gathering.bytes.insert(gathering.bytes.end(), packet.bytes + packet.payloadOffset(),
                           packet.bytes + packetSize);
    // A stated length of 256 makes 262 bytes with the prefix, and reaching them completes the
    // packet without waiting for the next.
    const size_t stated = statedSize(gathering.bytes);
    if (gathering.bytes.size() >= (stated ? stated : largestPes))
        complete(pid, codec, done);
}

void TsDemuxer::complete(unsigned pid, AVCodecID codec, std::vector<Packet> &done)
{
    std::vector<uint8_t> &bytes = m_gathering[pid].bytes;
    if (AvPacket data = parsePes(bytes)) {
        Packet &packet = done.emplace_back(Packet{pid, std::move(data), nullptr});
        if (packet.time())
            packet.findKey(codec);
        m_timeline.place(packet);
    }
    bytes.clear();
}

} // namespace velmo::nexus
