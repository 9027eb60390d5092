#include <nexus/playpump.h>

#include "core/thread.h"
#include "sources/demuxer.h"
#include "sources/transportsource.h"

#include <atomic>

using namespace velmo::nexus;

namespace {

/// It splits a transport stream itself; any other container is read from its FIFO by a Demuxer.
class Playpump : public TransportSource, private bfile_io_read {
public:
    explicit Playpump(size_t fifoSize) : bfile_io_read{readFifo}, m_size(fifoSize) {}

    NEXUS_Error start()
    {
        if (m_started)
            return NEXUS_INVALID_PARAMETER;
        m_started = true;
        if (settings.live || !m_thread.joinable())
            drop();
        else
            resume();
        if (!m_thread.joinable())
            m_thread = startThread("nexus playpump", [this] { work(); });
        return NEXUS_SUCCESS;
    }

    void stop()
    {
        noteTime();
        m_started = false;
        for (Decoder *decoder : decoders())
            decoder->flush({});
        setPaused(false);
    }

    void cue(Micros skip)
    {
        drop();
        m_skip = skip;
        m_cueing = true;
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

    void writeEnd()
    {
        m_stage = std::max(m_stage, EndWritten);
        wake();
    }

    NEXUS_PlaypumpStatus status() const { return {m_started, m_depth, m_size, isPlayedOut()}; }
    using Source::setPaused;

    NEXUS_PlaypumpSettings settings;

private:
    void close() override
    {
        {
            const Lock lock = lockPipeline();
            m_dropped = true;
            shutDown();
        }
        if (m_thread.joinable())
            m_thread.join();
    }

    void decoderStarted(unsigned pid) override
    {
        if (settings.live)
            m_demuxer.forget(pid);
        else if (m_started)
            resume();
        m_stage = std::min(m_stage, EndWritten);
    }

    void decoderStopping() override { noteTime(); }

    void noteTime()
    {
        const std::vector<Decoder *> running = decoders();
        if (const auto now = running.empty() ? std::nullopt : running.front()->clock().now())
            m_time = now;
    }

    /// Gives the decoders once more what they had and didn't play.
    void resume()
    {
        for (Decoder *decoder : decoders())
            decoder->flush({m_time});
        for (const Packet &packet : m_kept) {
            if (Decoder *decoder = decoderOf(packet.track)) {
                Packet again = packet.share();
                if (!decoder->isVideo())
                    again.findKey(decoder->codec()); // It may have come before the decoder was chosen.
                decoder->push(std::move(again));
            }
        }
        m_cueing = true;
        m_stage = std::min(m_stage, EndWritten);
        wake();
    }

    void drop()
    {
        m_kept.clear();
        m_time.reset();
        m_pieces.clear();
        m_depth = 0;
        m_stage = Flowing;
        m_skip.reset();
        m_cueing = false;
        m_dropped = true;
        const bool isStamped = settings.timestampType != NEXUS_TransportTimestampType_eNone;
        flush(TsDemuxer::packetSize + (isStamped ? 4 : 0));
        wake();
    }

    bool isPlayedOut() const
    {
        const std::vector<Decoder *> running = decoders();
        return m_stage == Finished && (settings.live || !running.empty()) &&
               std::all_of(running.begin(), running.end(), [](const Decoder *each) {
                   const std::optional<Instant> end = each->playedOutAt();
                   return end && *end <= present();
               });
    }

    /// Paused, it keeps all, so that its depth tells how much has come meanwhile.
    bool hasWork()
    {
        const std::vector<Decoder *> running = decoders();
        if (!m_started || (!settings.live && running.empty()))
            return false;
        m_cueing = m_cueing && std::any_of(running.begin(), running.end(),
                                           [](const Decoder *each) { return !each->position(); });
        return (!m_pieces.empty() || m_stage == EndWritten) && (!isPaused() || m_cueing) && isDataWanted();
    }

    void work()
    {
        Demuxer container(this, [this] { return m_dropped.load(); });
        for (;;) {
            Lock lock = lockPipeline();
            m_changed.wait(lock, [this] { return m_closed || hasWork(); });
            if (m_closed)
                return;
            if (settings.transportType != NEXUS_TransportType_eTs) {
                readContainer(lock, container);
            } else if (m_pieces.empty()) {
                finish();
            } else {
                demultiplex(m_pieces.front().data(), m_pieces.front().size());
                m_depth -= m_pieces.front().size();
                m_pieces.pop_front();
            }
        }
    }

    /// Until what it holds is dropped, or at its end.
    void readContainer(Lock &lock, Demuxer &container)
    {
        m_dropped = false;
        container.expectSound(settings.transportType == NEXUS_TransportType_eEs);
        {
            const Unlocked unlocked(lock);
            container.seek({}, Demuxer::firstTime);
        }
        while (!m_dropped) {
            std::optional<Packet> packet;
            {
                const Unlocked unlocked(lock);
                packet = container.read();
            }
            if (m_dropped)
                return;
            if (!packet)
                return finish();
            deliver(std::move(*packet));
        }
    }

    static ssize_t readFifo(bfile_io_read *reader, void *buffer, size_t size)
    {
        auto &self = *static_cast<Playpump *>(reader);
        Lock lock = lockPipeline();
        self.m_changed.wait(lock, [&] { return self.m_dropped || self.hasWork(); });
        if (self.m_dropped)
            return BFILE_ERROR_NO_DATA;
        if (self.m_pieces.empty())
            return 0;
        std::vector<uint8_t> &piece = self.m_pieces.front();
        size = std::min(size, piece.size());
        std::copy_n(piece.begin(), size, static_cast<uint8_t *>(buffer));
        piece.erase(piece.begin(), piece.begin() + ptrdiff_t(size));
        if (piece.empty())
            self.m_pieces.pop_front();
        self.m_depth -= size;
        return ssize_t(size);
    }

    void deliver(Packet packet) override
    {
        if (m_skip && packet.time()) {
            m_time = *packet.time() + *std::exchange(m_skip, std::nullopt);
            for (Decoder *decoder : decoders())
                decoder->flush({m_time, true});
        }
        if (!settings.live)
            keep(packet);
        if (Decoder *decoder = decoderOf(packet.track))
            decoder->push(std::move(packet));
    }

    /// Any track may be chosen later.
    AVCodecID codecOf(unsigned pid) const override
    {
        const AVCodecID codec = TransportSource::codecOf(pid);
        return codec == AV_CODEC_ID_NONE && !settings.live ? AV_CODEC_ID_PROBE : codec;
    }

    void keep(const Packet &packet)
    {
        constexpr size_t mostKept = 5000;
        m_kept.push_back(packet.share());
        if (m_kept.size() > mostKept)
            m_kept.pop_front();

        // Once a key picture is reached, or in radio a block of sound, nobody needs what was before. But a
        // decoder that has stopped may go on from there.
        const Decoder *own = decoderOf(packet.track);
        const auto mayNeedMore = [=](const Channel *channel) {
            return channel->decoder ? channel->decoder->isVideo() && !own->isVideo() : !channel->refused;
        };
        if (!own || !packet.isKey() || std::any_of(m_channels.begin(), m_channels.end(), mayNeedMore))
            return;
        const std::optional<Micros> now = own->clock().now();
        const auto isReached = [&](const Packet &each) {
            return each.track == packet.track && each.isKey() && each.time() && each.time() <= now;
        };
        const auto last = std::find_if(m_kept.rbegin(), m_kept.rend(), isReached);
        if (last != m_kept.rend())
            m_kept.erase(m_kept.begin(), std::prev(last.base()));
    }

    void finish()
    {
        m_pieces.clear();
        m_depth = 0;
        m_stage = Finished;
        for (Decoder *decoder : decoders())
            decoder->finish();
    }

    const size_t m_size;
    bool m_started = false;
    std::deque<std::vector<uint8_t>> m_pieces;
    size_t m_depth = 0;
    /// What was not played yet, from the key picture before on, and how far the playing has come.
    std::deque<Packet> m_kept;
    std::optional<Micros> m_time;
    enum Stage { Flowing, EndWritten, Finished } m_stage = Flowing;
    /// Of a seek: until its first packet has come, and until its picture and sound are there.
    std::optional<Micros> m_skip;
    bool m_cueing = false;
    /// What the Demuxer is reading is no longer wanted.
    std::atomic<bool> m_dropped = false;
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

NEXUS_Error NEXUS_Playpump_Flush(NEXUS_PlaypumpHandle playpump, uint32_t skip)
{
    return with<Playpump>(playpump, [=](Playpump &self) { self.cue(std::chrono::milliseconds(skip)); });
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

NEXUS_Error NEXUS_Playpump_WriteEnd(NEXUS_PlaypumpHandle playpump)
{
    return with<Playpump>(playpump, [](Playpump &self) { self.writeEnd(); });
}
