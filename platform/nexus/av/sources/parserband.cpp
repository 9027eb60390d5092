#include <nexus/pidchannel.h>

#include "sources/transportsource.h"

#include <array>

using namespace velmo::nexus;

namespace {

/// A tuner's stream, which waits for nobody.
class ParserBand : public TransportSource {
public:
    void feed(const uint8_t *data, size_t size)
    {
        const std::vector<Decoder *> running = decoders();
        const auto overflows = [](const Decoder *decoder) {
            return decoder->fifo().level() >= Fifo::overflowing;
        };
        if (std::any_of(running.begin(), running.end(), overflows))
            flush();
        if (!running.empty())
            demultiplex(data, size);
    }

private:
    void decoderStarted(unsigned pid) override
    {
        if (decoders().size() == 1)
            m_demuxer = TsDemuxer();
        m_demuxer.forget(pid);
    }
};

/// Null when the chip has no such band.
ParserBand *bandOf(NEXUS_ParserBand band)
{
    // Never destroyed: tuners may still feed them while the process exits.
    static auto &bands = *new std::array<ParserBand, 8>;
    return band < bands.size() ? &bands[band] : nullptr;
}

} // namespace

NEXUS_PidChannelHandle NEXUS_PidChannel_Open(NEXUS_ParserBand band, uint16_t pid,
                                             const NEXUS_PidChannelSettings *)
{
    constexpr uint16_t lastPid = 0x1FFF;
    return bandOf(band) && pid <= lastPid ? bandOf(band)->openChannel(pid) : nullptr;
}

void NEXUS_PidChannel_Close(NEXUS_PidChannelHandle channel)
{
    handles::close<Channel>(channel);
}

void NEXUS_ParserBand_Feed(NEXUS_ParserBand band, const void *data, size_t size)
{
    const Lock lock = lockPipeline();
    if (bandOf(band))
        bandOf(band)->feed(static_cast<const uint8_t *>(data), size);
}
