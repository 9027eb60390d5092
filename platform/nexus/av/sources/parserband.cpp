#include <nexus/parserband.h>

#include "sources/transportsource.h"
#include "tuner/inputband.h"

#include <array>

using namespace velmo;
using namespace velmo::nexus;

namespace {

/// A tuner's stream, which waits for nobody. It remembers the last moments of it, so that a video decoder
/// needn't wait for the next key picture.
class ParserBand : public TransportSource, private InputBand::Listener {
public:
    void feed(const uint8_t *data, size_t size)
    {
        const std::vector<Decoder *> running = decoders();
        const auto overflows = [](const Decoder *decoder) { return decoder->fifo().isOverflowing(); };
        if (std::any_of(running.begin(), running.end(), overflows))
            flush();

        // The oldest bunch's memory serves again.
        transport::Bytes packets;
        for (; !m_past.empty() && m_past.front().arrival < present() - memory; m_past.pop_front())
            packets = std::move(m_past.front().packets);
        packets.clear();
        m_past.push_back({present(), std::move(packets)});
        demultiplex(data, size);
    }

    // These three are called without the pipeline's mutex.
    bool open()
    {
        const std::lock_guard lock(m_setupMutex);
        return !std::exchange(m_isOpen, true);
    }

    NEXUS_ParserBandSettings settings() const
    {
        const std::lock_guard lock(m_setupMutex);
        return m_settings;
    }

    NEXUS_Error setUp(const NEXUS_ParserBandSettings &settings, bool staysOpen)
    {
        const std::lock_guard lock(m_setupMutex);
        const bool isFed = settings.sourceType == NEXUS_ParserBandSourceType_eInputBand;
        InputBand *input = isFed ? InputBand::at(settings.inputBand) : nullptr;
        if (!m_isOpen || (isFed && !input) || settings.transportType != NEXUS_TransportType_eTs)
            return NEXUS_INVALID_PARAMETER;
        if (m_input && m_input != input) {
            m_input->disconnect(this);
            interrupted();
        }
        if (input && m_input != input)
            input->connect(this);
        m_input = input;
        m_settings = settings;
        m_isOpen = staysOpen;
        return NEXUS_SUCCESS;
    }

private:
    /// Broadcasters send a key picture at least once a second.
    static constexpr Micros memory = 1200ms;

    struct Bunch {
        Instant arrival;
        transport::Bytes packets;
    };

    Demand demand() override
    {
        const Lock lock = lockPipeline();
        if (!decoders().empty())
            m_watchedUntil = present() + 10s;
        for (const Channel *channel : m_channels)
            if (!std::all_of(channel->taps.begin(), channel->taps.end(),
                             std::mem_fn(&Tap::wantsOnlySections)))
                return Demand::Packets;
        return present() < m_watchedUntil ? Demand::Watching : Demand::Tables;
    }

    void receive(const transport::Bytes &packets) override
    {
        const Lock lock = lockPipeline();
        feed(packets.data(), packets.size());
    }

    void interrupted() override
    {
        const Lock lock = lockPipeline();
        m_past.clear();
        flush();
    }

    void inspect(transport::Packet packet) override
    {
        TransportSource::inspect(packet);
        Bunch &bunch = m_past.back();
        if (packet.pid() != transport::nullPid)
            bunch.packets.insert(bunch.packets.end(), packet.bytes, packet.bytes + transport::packetSize);
        followClock(packet, bunch.arrival);
    }

    void followClock(transport::Packet packet, Instant arrival)
    {
        if (const auto pcr = packet.pcr())
            if (const Decoder *decoder = decoderOf(packet.pid()))
                decoder->clock().hearSender(std::chrono::floor<Micros>(*pcr), arrival);
    }

    void decoderStarted(unsigned pid) override
    {
        if (decoders().size() == 1)
            m_demuxer = TsDemuxer();
        m_demuxer.forget(pid);
        Decoder &decoder = *decoderOf(pid);
        if (decoder.isVideo())
            replay(pid, decoder);
    }

    /// From the latest key picture on.
    void replay(unsigned pid, Decoder &decoder)
    {
        std::vector<Packet> pictures;
        for (const Bunch &bunch : m_past) {
            for (size_t at = 0; at < bunch.packets.size(); at += transport::packetSize) {
                const transport::Packet packet{&bunch.packets[at]};
                if (packet.pid() == pid && bunch.arrival >= present() - memory) {
                    followClock(packet, bunch.arrival);
                    m_demuxer.take(packet, decoder.codec(), pictures);
                }
            }
        }
        const auto key = std::find_if(pictures.rbegin(), pictures.rend(), std::mem_fn(&Packet::isKey));
        if (key != pictures.rend())
            for (auto picture = std::prev(key.base()); picture != pictures.end(); ++picture)
                decoder.push(std::move(*picture));
    }

    std::deque<Bunch> m_past;
    /// It counts as watched between two channels too.
    Instant m_watchedUntil;

    mutable std::mutex m_setupMutex;
    bool m_isOpen = false;
    NEXUS_ParserBandSettings m_settings;
    InputBand *m_input = nullptr;
};

/// Null when the chip has no such band.
ParserBand *bandOf(NEXUS_ParserBand band)
{
    // Never destroyed: tuners may still feed them while the process exits.
    static auto &bands = *new std::array<ParserBand, 8>;
    return band < bands.size() ? &bands[band] : nullptr;
}

} // namespace

NEXUS_ParserBand NEXUS_ParserBand_Open(unsigned index)
{
    return bandOf(index) && bandOf(index)->open() ? index : NEXUS_ParserBand_eInvalid;
}

void NEXUS_ParserBand_Close(NEXUS_ParserBand band)
{
    if (bandOf(band))
        bandOf(band)->setUp({}, false);
}

void NEXUS_ParserBand_GetSettings(NEXUS_ParserBand band, NEXUS_ParserBandSettings *settings)
{
    *settings = bandOf(band) ? bandOf(band)->settings() : NEXUS_ParserBandSettings();
}

NEXUS_Error NEXUS_ParserBand_SetSettings(NEXUS_ParserBand band, const NEXUS_ParserBandSettings *settings)
{
    return bandOf(band) ? bandOf(band)->setUp(*settings, true) : NEXUS_INVALID_PARAMETER;
}

void NEXUS_ParserBand_Feed(NEXUS_ParserBand band, const void *data, size_t size)
{
    const Lock lock = lockPipeline();
    if (bandOf(band))
        bandOf(band)->feed(static_cast<const uint8_t *>(data), size);
}

void NEXUS_PidChannel_GetDefaultSettings(NEXUS_PidChannelSettings *settings)
{
    *settings = {};
}

NEXUS_PidChannelHandle NEXUS_PidChannel_Open(NEXUS_ParserBand band, uint16_t pid,
                                             const NEXUS_PidChannelSettings *)
{
    // Who reads a station's tables will soon decode one of its channels. While the codecs are loaded, the
    // process can't begin a thread, and a band that has its first news to tell would stand still. So they
    // come before anybody waits for a table.
    static const AVCodec *const codecs = velmo::avcodec_find_decoder(AV_CODEC_ID_NONE);
    (void)codecs;
    return bandOf(band) && pid <= transport::nullPid ? bandOf(band)->openChannel(pid) : nullptr;
}

void NEXUS_PidChannel_Close(NEXUS_PidChannelHandle channel)
{
    handles::close<Channel>(channel);
}
