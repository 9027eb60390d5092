/*
 * Plays one stream, either as a short sound decoded into memory or through the chip's decoders. A
 * set-up thread probes the stream, chooses between the two and prepares the readers, then reports
 * ready or an error. A play that comes before that is kept in m_playPending and carried out by the
 * thread; m_wishMutex makes sure that such a wish is seen by one side or the other. The decoders
 * are taken when playing is first wanted, not before.
 */
#include "instance.h"

#include "trace.h"

#include <browserengine/videobackend.h>

#include <algorithm>

/// The browser's mark that the page has the decoders, which keeps the screen saver away and the viewer's next
/// song from starting. Short sounds leave it alone. Not every host has one.
extern "C" [[gnu::weak]] char videoIsPlaying;

namespace velmo::videoplane {

namespace {

/// The playback's window has a byte for each bit per second, and so holds eight seconds.
constexpr uint32_t DefaultWindow = 2000000, SmallestWindow = 64 << 10, LargestWindow = 16 << 20;
constexpr uint64_t LargestIndex = 64 << 20;
constexpr uint32_t TicksPerSecond = 45000;
constexpr std::chrono::milliseconds SettlingPause(100);

constexpr int64_t LargestSound = 2 << 20;
constexpr double LongestSound = 10;

void markPlaying()
{
    // The symbol is weak, so its address is null in a host that doesn't define it.
    if (&videoIsPlaying)
        __atomic_store_n(&videoIsPlaying, 1, __ATOMIC_RELAXED);
}

} // namespace

// The thread starts during construction, so the members it uses must be declared before m_setUp.
Instance::Instance(int64_t totalSize, Feed::Report report)
    : m_report(report), m_feed(totalSize, report), m_setUp(&Instance::initPlaybackThread, this)
{
}

Instance::~Instance()
{
    // Makes waiting reads fail, without which the join could wait for data that never comes.
    m_feed.cancel();
    m_setUp.join();
}

void Instance::initPlaybackThread()
{
    m_info = probeStream(m_feed.probeReader());
    m_duration = m_info.durationMs / 1000;
    const bool isPlayable = prepare();
    std::unique_lock lock(m_wishMutex);
    // With a play already wished for, the decoders are taken before ready is reported, so a stream
    // that the chip refuses gives an error and not first a ready.
    m_ready = isPlayable && (!m_playPending || takeDecoders());
    lock.unlock();
    if (!m_ready) {
        TRACE("ERROR: The stream can not be played");
        return m_report(VIDEO_STATE_ERROR, nullptr);
    }

    m_report(VIDEO_STATE_READY, nullptr);
    m_report(VIDEO_STATE_CHANGED, nullptr);
    lock.lock();
    // Looked at again under the lock, because a pause may have withdrawn the wish during the
    // reports, or a play may have started the stream itself.
    if (m_playPending) {
        const bool plays = startOrResume();
        lock.unlock();
        m_report(plays ? VIDEO_STATE_CHANGED : VIDEO_STATE_ERROR, nullptr);
    }
}

bool Instance::prepare()
{
    if (!m_info.container || (!m_info.videoCodec && !m_info.audioCodec))
        return false;
    // A picture, more than 2 MiB or more than ten seconds each send the stream to the chip.
    if (m_info.videoCodec || m_feed.totalSize() > LargestSound || m_duration > LongestSound)
        return prepareReaders();

    // The duration may be a guess.
    constexpr size_t tooLong = size_t(LongestSound * 1.1 * NEXUS_AUDIO_CLIP_RATE);
    auto frames = NEXUS_AudioClip_Decode(m_feed.probeReader(), m_info.audioTrack, tooLong,
                                         [this] { return m_feed.isCancelled(); });
    // The limit is eleven seconds of frames, a tenth above LongestSound. A file announced as 9
    // seconds that decodes to 11 or more is played by the chip after all.
    if (frames.size() >= tooLong)
        return prepareReaders();
    m_sound = std::make_unique<Sound>(std::move(frames), [this] { m_report(VIDEO_STATE_ENDED, nullptr); });
    m_duration = m_sound->duration();
    m_feed.playbackReader(1); // Its window is of no more use.
    // Decoding may have given no frames, and then there is nothing to play.
    return m_duration > 0;
}

bool Instance::prepareReaders()
{
    TRACE("ALLOCATE buffer of size: %u", m_info.maxBitrate);
    // An unknown bit rate of 0 gives the default of 2000000 bytes. A rate of 20000 is raised to
    // 65536 and one of 40000000 lowered to 16777216.
    m_file.data = m_feed.playbackReader(
        m_info.maxBitrate ? std::clamp(m_info.maxBitrate, SmallestWindow, LargestWindow) : DefaultWindow);
    m_file.index = m_info.hasIndex ? m_file.data : nullptr;
    // Does nothing, since the readers belong to m_feed and outlive the playback's use of them.
    m_file.close = [](NEXUS_FilePlay *) {};
    if (m_info.container != NEXUS_TransportType_eMp4)
        return true;

    // An index that lies behind the film is fetched without the film.
    const bmedia_mp4_range &moov = m_info.moov;
    // With the film at 40 and moov at 50000000, 300000 bytes long, just those 300000 are fetched.
    // With moov at 32, 5000 bytes long, the first 5032 bytes of the file are.
    const uint64_t start = moov.offset > m_info.mdat.offset && m_info.mdat.size ? moov.offset : 0;
    const uint64_t size = moov.offset + moov.size - start;
    // The size is 0 when no moov was found. The upper limit bounds the memory, as loadIndex holds
    // the whole range at once.
    if (size == 0 || size > LargestIndex)
        return false;
    TRACE("Prebuffering index");
    m_file.index = m_feed.loadIndex(start, size);
    TRACE("Done buffering index");
    return m_file.index;
}

bool Instance::play()
{
    std::unique_lock lock(m_wishMutex);
    // Before the stream is ready the wish is noted and false returned; initPlaybackThread starts
    // it later and reports the outcome. Once ready, this clears an old wish.
    m_playPending = !m_ready;
    if (m_playPending)
        return false;
    const bool plays = startOrResume();
    lock.unlock();
    m_report(plays ? VIDEO_STATE_CHANGED : VIDEO_STATE_ERROR, nullptr);
    return plays;
}

// Call with m_wishMutex held. Repeated calls keep the decoders they have, and a sound in memory
// needs none. A set-up that fails is destroyed at once, which frees the chip and lets a later play
// try again.
bool Instance::takeDecoders()
{
    if (m_sound || m_decoding)
        return true;
    m_decoding = std::make_unique<Decoding>();
    if (!m_decoding->open(m_info, {cb_end_of_stream, this}, {cb_stream_changed, this}))
        m_decoding = nullptr;
    return bool(m_decoding);
}

// Call with m_wishMutex held and after m_ready is set, since status gives nothing before that. A
// stopped playback is started, a paused one resumed, and one that already plays is left alone with
// true.
bool Instance::startOrResume()
{
    if (m_sound) {
        m_sound->play();
        return true;
    }
    const std::optional<NEXUS_PlaybackStatus> now = takeDecoders() ? status() : std::nullopt;
    if (!now)
        return false;
    markPlaying();
    if (now->state == NEXUS_PlaybackState_eStopped) {
        NEXUS_PlaybackStartSettings settings;
        NEXUS_Playback_GetDefaultStartSettings(&settings);
        settings.mode = m_info.hasIndex ? NEXUS_PlaybackMode_eIndexed : NEXUS_PlaybackMode_eAutoBitrate;
        if (NEXUS_Playback_Start(m_decoding->playback(), &m_file, &settings) != NEXUS_SUCCESS) {
            TRACE("ERROR: NEXUS_Playback_Start failed!");
            return false;
        }
        // The place that seek noted while there were no decoders.
        if (m_start > 0)
            NEXUS_Playback_Seek(m_decoding->playback(), m_start);
    } else if (now->state == NEXUS_PlaybackState_ePaused &&
               NEXUS_Playback_Play(m_decoding->playback()) != NEXUS_SUCCESS) {
        TRACE("ERROR: NEXUS_Playback_Play failed!");
        return false;
    }
    return true;
}

bool Instance::pause()
{
    const std::lock_guard lock(m_wishMutex);
    // Withdraws a play that the set-up thread hasn't carried out yet.
    m_playPending = false;
    if (isInMemory())
        m_sound->pause();
    // Having nothing to pause counts as success. That covers a sound in memory, for which
    // isPlaying is false as it has no m_decoding.
    return m_ready && (!isPlaying() || NEXUS_Playback_Pause(m_decoding->playback()) == NEXUS_SUCCESS);
}

bool Instance::seek(double seconds)
{
    const double milliseconds = seconds * 1000;
    // Written as a negated range so that NaN is refused too: its comparisons are false. The upper
    // limit keeps the conversion to uint32_t defined.
    if (!m_ready || !(milliseconds >= 0 && milliseconds <= UINT32_MAX))
        return false;
    if (m_sound)
        m_sound->seek(seconds);
    else if (!m_decoding)
        m_start = uint32_t(milliseconds);
    else if (NEXUS_Playback_Seek(m_decoding->playback(), uint32_t(milliseconds)) != NEXUS_SUCCESS)
        return false;
    // Tells a waiting cb_end_of_stream that the playback has moved, so that it doesn't report an
    // end.
    ++m_seeks;
    m_report(VIDEO_STATE_SEEKED, nullptr);
    return true;
}

std::optional<double> Instance::position()
{
    if (isInMemory())
        return m_sound->position();
    const std::optional<NEXUS_PlaybackStatus> now = status();
    // Before the first play this is the place last sought, and before the set-up is done there is
    // none.
    if (!now)
        return m_ready ? std::optional(m_start / 1000) : std::nullopt;
    // The engine asks for as long as the element plays.
    if (now->state == NEXUS_PlaybackState_ePlaying)
        markPlaying();
    // A decoder has no time stamp between a seek and its picture.
    const uint32_t stamp = m_decoding->timeStamp();
    // The stream's start has the stamp NEXUS_PLAYBACK_FIRST_PTS, so a stamp 90000 above it is
    // 90000 / 45000 = 2 seconds. Smaller stamps, such as the 0 of a decoder that has none, give
    // the playback's position.
    return stamp < NEXUS_PLAYBACK_FIRST_PTS ? now->position / 1000
                                            : (stamp - NEXUS_PLAYBACK_FIRST_PTS) / TicksPerSecond;
}

std::optional<NEXUS_VideoDecoderStatus> Instance::pictureStatus() const
{
    NEXUS_VideoDecoderStatus status;
    // A width of 0 means that no picture has been decoded yet, which counts as having no status.
    if (!m_ready || !m_decoding || NEXUS_SimpleVideoDecoder_GetStatus(m_decoding->video(), &status) ||
        status.source.width == 0)
        return std::nullopt;
    return status;
}

std::optional<NEXUS_PlaybackStatus> Instance::status() const
{
    NEXUS_PlaybackStatus status;
    if (!m_ready || !m_decoding || NEXUS_Playback_GetStatus(m_decoding->playback(), &status) != NEXUS_SUCCESS)
        return std::nullopt;
    return status;
}

bool Instance::isPlaying() const
{
    const std::optional<NEXUS_PlaybackStatus> now = status();
    return now && now->state == NEXUS_PlaybackState_ePlaying;
}

/// The data has ended; the stream has when the decoder stands still although it is not paused.
void Instance::cb_end_of_stream(void *context, int)
{
    auto &self = *static_cast<Instance *>(context);
    const uint64_t seeks = self.m_seeks;
    uint32_t before = 0;
    // Compares stamps taken 100 ms apart, or 4500 ticks of normal play. Stamps of 900000, 904500
    // and 904500 end the loop in the second round. While paused it goes on, because a still stamp
    // says nothing then.
    do {
        before = self.m_decoding->timeStamp();
        // Gives up without a report after a seek or a cancel. The destructor cancels the feed
        // first, so this callback doesn't hold up the end of the decoders.
        if (!self.m_feed.pause(SettlingPause) || self.m_seeks != seeks)
            return;
    } while (!self.isPlaying() || self.m_decoding->timeStamp() != before);
    // Paused and not stopped, so that startOrResume can resume this playback after a seek.
    NEXUS_Playback_Pause(self.m_decoding->playback());
    self.m_report(VIDEO_STATE_ENDED, nullptr);
}

void Instance::cb_stream_changed(void *context, int)
{
    static_cast<Instance *>(context)->m_report(VIDEO_STATE_CHANGED, nullptr);
}

} // namespace velmo::videoplane
