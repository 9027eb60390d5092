#pragma once

#include "sources/timeline.h"

#include <functional>
#include <vector>

namespace velmo::nexus {

/// Splits a transport stream that is pushed in pieces of any size: each PES packet becomes one Packet.
/// It reads no tables, since whoever opens a PID channel knows them.
class TsDemuxer {
public:
    static constexpr size_t packetSize = 188;

    /// Asked for every packet: the codec of a PID that is wanted, else AV_CODEC_ID_NONE.
    using Filter = std::function<AVCodecID(unsigned pid)>;

    /// Packets lie `stride` bytes apart.
    explicit TsDemuxer(size_t stride = packetSize) : m_stride(stride) {}

    /// The packets that these bytes have completed.
    std::vector<Packet> feed(const uint8_t *data, size_t size, const Filter &filter);
    /// Drops what it has gathered of a PID.
    void forget(unsigned pid) { m_gathering.erase(pid); }

private:
    struct Gathering {
        std::vector<uint8_t> bytes;
        unsigned counter = 0;
    };

    void take(const uint8_t *packet, const Filter &filter, std::vector<Packet> &done);
    void complete(unsigned pid, AVCodecID codec, std::vector<Packet> &done);

    size_t m_stride;
    std::vector<uint8_t> m_rest;
    bool m_inSync = false;
    std::map<unsigned, Gathering> m_gathering;
    Timeline m_timeline;
};

} // namespace velmo::nexus
