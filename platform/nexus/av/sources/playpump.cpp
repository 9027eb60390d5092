#include <nexus/playpump.h>

#include "core/thread.h"
#include "sources/transportsource.h"

using namespace velmo::nexus;

namespace {

class Playpump : public TransportSource {
public:
    explicit Playpump(size_t fifoSize) : m_size(fifoSize) {}

    NEXUS_Error start()
    {
        if (settings.transportType != NEXUS_TransportType_eTs)
            return NEXUS_NOT_SUPPORTED;
        if (m_started)
            return NEXUS_INVALID_PARAMETER;
        m_started = true;
        const bool isStamped = settings.timestampType != NEXUS_TransportTimestampType_eNone;
        flush(TsDemuxer::packetSize + (isStamped ? 4 : 0));
        if (!m_thread.joinable())
            m_thread = startThread("nexus playpump", [this] { work(); });
        return NEXUS_SUCCESS;
    }

    void stop()
    {
        m_started = false;
        m_pieces.clear();
        m_depth = 0;
        flush();
        setPaused(false);
    }

    NEXUS_Error write(const uint8_t *data, size_t size, size_t &taken)
    {
        constexpr size_t pieceSize = 64 * TsDemuxer::packetSize;
        if (!m_started)
            return NEXUS_NOT_INITIALIZED;
        taken = std::min(size, m_size - m_depth);
        for (size_t at = 0; at < taken; at += pieceSize)
            m_pieces.emplace_back(data + at, data + std::min(at + pieceSize, taken));
        m_depth += taken;
        wake();
        return NEXUS_SUCCESS;
    }

    NEXUS_PlaypumpStatus status() const { return {m_started, m_depth, m_size}; }
    using Source::setPaused;

    NEXUS_PlaypumpSettings settings;

private:
    void close() override
    {
        {
            const Lock lock = lockPipeline();
            shutDown();
        }
        if (m_thread.joinable())
            m_thread.join();
    }

    void decoderStarted(unsigned pid) override { m_demuxer.forget(pid); }

    void work()
    {
        for (;;) {
            Lock lock = lockPipeline();
            // Paused, it keeps all, so that its depth tells how much has come meanwhile.
            m_changed.wait(
                lock, [this] { return m_closed || (!m_pieces.empty() && !isPaused() && isDataWanted()); });
            if (m_closed)
                return;
            demultiplex(m_pieces.front().data(), m_pieces.front().size());
            m_depth -= m_pieces.front().size();
            m_pieces.pop_front();
        }
    }

    const size_t m_size;
    bool m_started = false;
    std::deque<std::vector<uint8_t>> m_pieces;
    size_t m_depth = 0;
    std::thread m_thread;
};

} // namespace

void NEXUS_Playpump_GetDefaultOpenSettings(NEXUS_PlaypumpOpenSettings *settings)
{
    *settings = {};
}

NEXUS_PlaypumpHandle NEXUS_Playpump_Open(unsigned, const NEXUS_PlaypumpOpenSettings *settings)
{
    const size_t size = (settings ? *settings : NEXUS_PlaypumpOpenSettings()).fifoSize;
    return size > 0 ? handles::add<NEXUS_PlaypumpHandle>(std::make_shared<Playpump>(size)) : nullptr;
}

void NEXUS_Playpump_Close(NEXUS_PlaypumpHandle playpump)
{
    handles::close<Playpump>(playpump);
}

void NEXUS_Playpump_GetSettings(NEXUS_PlaypumpHandle playpump, NEXUS_PlaypumpSettings *settings)
{
    *settings = {};
    with<Playpump>(playpump, [&](Playpump &self) { *settings = self.settings; });
}

NEXUS_Error NEXUS_Playpump_SetSettings(NEXUS_PlaypumpHandle playpump, const NEXUS_PlaypumpSettings *settings)
{
    return with<Playpump>(playpump, [&](Playpump &self) { self.settings = *settings; });
}

void NEXUS_Playpump_GetDefaultOpenPidChannelSettings(NEXUS_PlaypumpOpenPidChannelSettings *settings)
{
    *settings = {};
}

NEXUS_PidChannelHandle NEXUS_Playpump_OpenPidChannel(NEXUS_PlaypumpHandle playpump, unsigned pid,
                                                     const NEXUS_PlaypumpOpenPidChannelSettings *)
{
    const auto self = handles::find<Playpump>(playpump);
    return self ? self->openChannel(pid) : nullptr;
}

NEXUS_Error NEXUS_Playpump_ClosePidChannel(NEXUS_PlaypumpHandle playpump, NEXUS_PidChannelHandle channel)
{
    const auto self = handles::find<Playpump>(playpump);
    return self ? self->closeChannel(channel) : NEXUS_INVALID_PARAMETER;
}

NEXUS_Error NEXUS_Playpump_Start(NEXUS_PlaypumpHandle playpump)
{
    return with<Playpump>(playpump, [](Playpump &self) { return self.start(); });
}

void NEXUS_Playpump_Stop(NEXUS_PlaypumpHandle playpump)
{
    with<Playpump>(playpump, [](Playpump &self) { self.stop(); });
}

NEXUS_Error NEXUS_Playpump_SetPause(NEXUS_PlaypumpHandle playpump, bool paused)
{
    return with<Playpump>(playpump, [=](Playpump &self) { self.setPaused(paused); });
}

NEXUS_Error NEXUS_Playpump_GetStatus(NEXUS_PlaypumpHandle playpump, NEXUS_PlaypumpStatus *status)
{
    return with<Playpump>(playpump, [&](Playpump &self) { *status = self.status(); });
}

NEXUS_Error NEXUS_Playpump_Write(NEXUS_PlaypumpHandle playpump, const void *data, size_t size, size_t *taken)
{
    *taken = 0;
    return with<Playpump>(playpump, [&](Playpump &self) {
        return self.write(static_cast<const uint8_t *>(data), size, *taken);
    });
}
