#include <nexus/playback.h>

#include "core/thread.h"
#include "pipeline/decoder.h"
#include "sources/demuxer.h"

#include <atomic>

namespace velmo::nexus {

namespace {

class Playback : public Source {
public:
    Playback() : m_thread(startThread("nexus playback", [this] { work(); })) {}

    NEXUS_Error start(NEXUS_FilePlay *file);
    void stop(Lock &lock);
    NEXUS_Error pause(bool paused);
    NEXUS_Error seek(Micros position);
    NEXUS_PlaybackStatus status() const;

    NEXUS_PlaybackSettings settings;
    Callback endOfStream{*this};

private:
    void close() override;
    bool isLive() const override { return false; }
    void decoderStarted(unsigned) override;
    void decoderStopping() override { m_time = time(); }

    Micros time() const;
    void restart(bool preview);

    void work();
    void reposition(Lock &lock, std::unique_ptr<Demuxer> &demuxer);
    void feed(Lock &lock, Demuxer &demuxer);
    void waitForEnd(Lock &lock);
    template <class Work>
    bool useReader(Lock &lock, Work work);

    /// Null while stopped.
    bfile_io_read *m_reader = nullptr;
    Demuxer::TimeSeek m_seekTime;
    bool m_seekable = false;
    /// The serials of the last file started, and of the one that the thread has open.
    uint64_t m_file = 0;
    uint64_t m_openFile = 0;
    /// Where it stands for as long as no decoder can tell.
    Micros m_time = Demuxer::firstTime;
    enum { Seeking, Reading, PlayingOut, Ended } m_stage = Seeking;
    bool m_readFailed = false;
    /// What the thread does with the reader is no longer wanted.
    std::atomic<bool> m_cancelled = false;
    bool m_inReader = false;
    std::thread m_thread;
};

Demuxer::TimeSeek timeSeekOf(NEXUS_FilePlay *file)
{
    if (!file->seekTime)
        return {};
    return [file](Micros position) {
        return std::chrono::milliseconds(file->seekTime(file, uint32_t(position / 1ms)));
    };
}

NEXUS_Error Playback::start(NEXUS_FilePlay *file)
{
    static uint64_t lastSerial = 0;
    if (!file || !file->data || !file->data->read || m_reader || !handles::findObject(settings.playpump))
        return NEXUS_INVALID_PARAMETER;
    if (file->serial == 0)
        file->serial = ++lastSerial;
    if (std::exchange(m_file, file->serial) != file->serial)
        m_time = Demuxer::firstTime;
    m_reader = file->data;
    m_seekTime = timeSeekOf(file);
    m_seekable = m_seekTime || bmedia::Container::sizeOf(m_reader) >= 0;
    setPaused(false);
    restart(false);
    return NEXUS_SUCCESS;
}

void Playback::stop(Lock &lock)
{
    if (m_reader) {
        m_time = time();
        m_reader = nullptr;
        restart(false);
    }
    m_changed.wait(lock, [this] { return !m_inReader || m_reader; });
}

void Playback::close()
{
    {
        Lock lock = lockPipeline();
        shutDown();
        stop(lock);
    }
    m_thread.join();
}

NEXUS_Error Playback::pause(bool paused)
{
    if (!m_reader)
        return NEXUS_NOT_INITIALIZED;
    setPaused(paused);
    return NEXUS_SUCCESS;
}

NEXUS_Error Playback::seek(Micros position)
{
    if (!m_reader)
        return NEXUS_NOT_INITIALIZED;
    const Micros target = Demuxer::firstTime + position;
    // For a short hop, the picture that stands there is closer than a key picture.
    const bool preview = std::chrono::abs(target - time()) > 1s;
    m_time = target;
    restart(preview);
    return NEXUS_SUCCESS;
}

NEXUS_PlaybackStatus Playback::status() const
{
    const auto running = isPaused() ? NEXUS_PlaybackState_ePaused : NEXUS_PlaybackState_ePlaying;
    const auto position = std::chrono::floor<std::chrono::milliseconds>(time() - Demuxer::firstTime);
    return {m_reader ? running : NEXUS_PlaybackState_eStopped, uint32_t(std::max(position, 0ms).count()),
            m_readFailed};
}

void Playback::decoderStarted(unsigned)
{
    if (m_reader && m_seekable) {
        m_time = time();
        restart(false);
    }
    if (m_stage > Reading)
        m_stage = Reading;
}

Micros Playback::time() const
{
    std::optional<Micros> furthest;
    for (const Decoder *decoder : decoders())
        furthest = std::max(furthest, decoder->position());
    return furthest.value_or(m_time);
}

void Playback::restart(bool preview)
{
    m_stage = Seeking;
    m_cancelled = true;
    for (Decoder *decoder : decoders())
        decoder->flush({m_seekable ? std::optional(m_time) : std::nullopt, preview});
    wake();
}

void Playback::work()
{
    std::unique_ptr<Demuxer> demuxer;
    Lock lock = lockPipeline();
    while (!m_closed) {
        const auto isRefused = [](const Channel *channel) { return channel->refused; };
        const bool hasDecoders = !decoders().empty();
        if (m_reader && m_stage != Ended && std::all_of(m_channels.begin(), m_channels.end(), isRefused)) {
            m_stage = Ended; // Nothing in this file can be played.
            endOfStream.fire();
        } else if (!m_reader || !hasDecoders || m_stage == Ended || (m_stage == Reading && !isDataWanted())) {
            m_changed.wait(lock);
        } else if (m_stage == Seeking) {
            reposition(lock, demuxer);
        } else if (m_stage == Reading) {
            feed(lock, *demuxer);
        } else {
            waitForEnd(lock);
        }
    }
}

/// Runs the work without the mutex; false when it was cancelled meanwhile.
template <class Work>
bool Playback::useReader(Lock &lock, Work work)
{
    m_inReader = true;
    {
        const Unlocked unlocked(lock);
        work();
    }
    m_inReader = false;
    if (m_cancelled)
        m_changed.notify_all();
    return !m_cancelled;
}

void Playback::reposition(Lock &lock, std::unique_ptr<Demuxer> &demuxer)
{
    if (std::exchange(m_openFile, m_file) != m_file)
        demuxer = std::make_unique<Demuxer>(
            m_reader, [this] { return m_cancelled.load(); }, m_seekTime);
    std::set<unsigned> tracks;
    for (const Channel *channel : m_channels)
        if (!channel->refused)
            tracks.insert(channel->pid);

    m_cancelled = false;
    if (useReader(lock, [&, time = m_time] { demuxer->seek(tracks, time); }))
        m_stage = Reading;
}

void Playback::feed(Lock &lock, Demuxer &demuxer)
{
    std::optional<Packet> packet;
    if (!useReader(lock, [&] { packet = demuxer.read(); }))
        return;
    m_readFailed = !packet && demuxer.hasFailed();
    if (!packet) {
        m_stage = PlayingOut;
        for (Decoder *decoder : decoders())
            decoder->finish();
    } else if (Decoder *decoder = decoderOf(packet->track)) {
        decoder->push(std::move(*packet));
    }
}

void Playback::waitForEnd(Lock &lock)
{
    Instant end;
    for (const Decoder *decoder : decoders()) {
        const std::optional<Instant> playedOut = decoder->playedOutAt();
        if (!playedOut || isPaused())
            return m_changed.wait(lock);
        end = std::max(end, *playedOut);
    }
    if (present() < end) {
        m_changed.wait_until(lock, end);
    } else {
        m_stage = Ended;
        endOfStream.fire();
    }
}

} // namespace

} // namespace velmo::nexus

using namespace velmo::nexus;

NEXUS_PlaybackHandle NEXUS_Playback_Create()
{
    return handles::add<NEXUS_PlaybackHandle>(std::make_shared<Playback>());
}

void NEXUS_Playback_Destroy(NEXUS_PlaybackHandle playback)
{
    handles::close<Playback>(playback);
}

void NEXUS_Playback_GetSettings(NEXUS_PlaybackHandle playback, NEXUS_PlaybackSettings *settings)
{
    *settings = {};
    with<Playback>(playback, [&](Playback &self) { *settings = self.settings; });
}

NEXUS_Error NEXUS_Playback_SetSettings(NEXUS_PlaybackHandle playback, const NEXUS_PlaybackSettings *settings)
{
    if (const auto self = handles::find<Playback>(playback))
        self->endOfStream.set(settings->endOfStreamCallback);
    return with<Playback>(playback, [&](Playback &self) { self.settings = *settings; });
}

void NEXUS_Playback_GetDefaultPidChannelSettings(NEXUS_PlaybackPidChannelSettings *settings)
{
    *settings = {};
}

NEXUS_PidChannelHandle NEXUS_Playback_OpenPidChannel(NEXUS_PlaybackHandle playback, unsigned pid,
                                                     const NEXUS_PlaybackPidChannelSettings *)
{
    const auto self = handles::find<Playback>(playback);
    return self ? self->openChannel(pid) : nullptr;
}

NEXUS_Error NEXUS_Playback_ClosePidChannel(NEXUS_PlaybackHandle playback, NEXUS_PidChannelHandle channel)
{
    const auto self = handles::find<Playback>(playback);
    return self ? self->closeChannel(channel) : NEXUS_INVALID_PARAMETER;
}

void NEXUS_Playback_GetDefaultStartSettings(NEXUS_PlaybackStartSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_Playback_Start(NEXUS_PlaybackHandle playback, NEXUS_FilePlayHandle file,
                                 const NEXUS_PlaybackStartSettings *)
{
    return with<Playback>(playback, [&](Playback &self) { return self.start(file); });
}

void NEXUS_Playback_Stop(NEXUS_PlaybackHandle playback)
{
    if (const auto self = handles::find<Playback>(playback)) {
        {
            Lock lock = lockPipeline();
            self->stop(lock);
        }
        self->endOfStream.cancel();
    }
}

NEXUS_Error NEXUS_Playback_Play(NEXUS_PlaybackHandle playback)
{
    return with<Playback>(playback, [](Playback &self) { return self.pause(false); });
}

NEXUS_Error NEXUS_Playback_Pause(NEXUS_PlaybackHandle playback)
{
    return with<Playback>(playback, [](Playback &self) { return self.pause(true); });
}

NEXUS_Error NEXUS_Playback_Seek(NEXUS_PlaybackHandle playback, uint32_t position)
{
    return with<Playback>(playback,
                          [=](Playback &self) { return self.seek(std::chrono::milliseconds(position)); });
}

NEXUS_Error NEXUS_Playback_GetStatus(NEXUS_PlaybackHandle playback, NEXUS_PlaybackStatus *status)
{
    return with<Playback>(playback, [&](Playback &self) { *status = self.status(); });
}
