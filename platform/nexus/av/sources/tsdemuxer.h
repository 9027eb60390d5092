#pragma once

#include "sources/timeline.h"

#include <transport/packet.h>

#include <functional>
#include <vector>

namespace velmo::nexus {

/// Splits a transport stream that is pushed in pieces of any size: each PES packet becomes one Packet.
/// It reads no tables, since whoever opens a PID channel knows them.
class TsDemuxer {
public:
    static constexpr size_t packetSize = transport::packetSize;

    /// Asked for every packet: the codec of its PID if that is wanted, else AV_CODEC_ID_NONE.
    using Filter = std::function<AVCodecID(transport::Packet)>;

    /// Packets lie `stride` bytes apart.
    explicit TsDemuxer(size_t stride = packetSize) : m_stride(stride) {}

    /// The packets that these bytes have completed.
    std::vector<Packet> feed(const uint8_t *data, size_t size, const Filter &filter);
    /// For a packet that is known to be whole: adds what it completes.
    void take(transport::Packet packet, AVCodecID codec, std::vector<Packet> &done);
    /// Drops what it has gathered and learnt of a PID.
    void forget(unsigned pid)
    {
        m_gathering.erase(pid);
        m_timeline.forget(pid);
    }

private:
    struct Gathering {
        std::vector<uint8_t> bytes;
        unsigned counter = 0;
    };

    void complete(unsigned pid, AVCodecID codec, std::vector<Packet> &done);

    size_t m_stride;
    std::vector<uint8_t> m_rest;
    bool m_inSync = false;
    std::map<unsigned, Gathering> m_gathering;
    Timeline m_timeline;
};

} // namespace velmo::nexus
