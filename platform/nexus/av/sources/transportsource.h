#pragma once

#include "pipeline/decoder.h"
#include "sources/tsdemuxer.h"
#include "taps/tap.h"

namespace velmo::nexus {

/// A source that is pushed a transport stream.
class TransportSource : public Source {
protected:
    /// Quick enough to be done with the mutex held: it only copies.
    void demultiplex(const uint8_t *data, size_t size)
    {
        const auto filter = [this](transport::Packet packet) {
            inspect(packet);
            return codecOf(packet.pid());
        };
        for (Packet &packet : m_demuxer.feed(data, size, filter))
            deliver(std::move(packet));
    }

    /// Is shown every packet.
    virtual void inspect(transport::Packet packet)
    {
        for (const Channel *channel : m_channels)
            if (channel->pid == packet.pid())
                for (Tap *tap : channel->taps)
                    tap->take(packet);
    }

    /// As TsDemuxer's filter answers it.
    virtual AVCodecID codecOf(unsigned pid) const
    {
        const Decoder *decoder = decoderOf(pid);
        return decoder ? decoder->codec() : AV_CODEC_ID_NONE;
    }

    virtual void deliver(Packet packet)
    {
        Decoder *decoder = decoderOf(packet.track);
        decoder->push(std::move(packet));
    }

    /// Begins anew with whatever comes next.
    void flush(size_t stride = TsDemuxer::packetSize)
    {
        m_demuxer = TsDemuxer(stride);
        for (Decoder *decoder : decoders())
            decoder->flush({});
    }

    TsDemuxer m_demuxer;
};

} // namespace velmo::nexus
