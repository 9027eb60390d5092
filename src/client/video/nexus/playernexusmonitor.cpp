// Watching the open item: position, picture size, buffering, the end of a stream and the status text.

#include "playernexus.h"

#include <basekit/logger.h>

#include <utility>

namespace velmo {

namespace {

/// 0 from a start or a seek until the decoders have arrived. The picture's time, unless it has stood for
/// long, as in a slide show or after its track has ended, while the sound goes on.
uint32_t currentPts(const ChipStatus &status)
{
    // One second, 45000 ticks.
    constexpr int32_t longStand = 1000 * MediaClock::ticksPerMs;
    const uint32_t sound = status.audio ? status.audio->pts : 0;
    if (!status.video)
        return sound;
    const uint32_t picture = status.video->pts;
    // The signed difference holds across the wrap of the time stamps: sound at 10 and picture at
    // 0xFFFFFFF0 are 26 ticks apart. With the picture at 90000 and the sound at 180000 the gap is
    // two seconds, so the sound counts. A picture that is still at 0 gives 0, even if the sound
    // has arrived.
    return picture != 0 && sound != 0 && int32_t(sound - picture) > longStand ? sound : picture;
}

} // namespace

// One round of watching, all based on a single reading of the chip. When checkDecoders() returns
// false the item may be closed or its tracks changed, so the reading is of no more use. The seek
// kept for later comes last, after updatePosition() has had its chance to end the one under way.
void PlayerNexus::monitor()
{
    const ChipStatus status = readChipStatus();
    if (!checkDecoders(status))
        return;
    if (status.video) {
        setDimensions(QPoint(status.video->display.width, status.video->display.height));
        setAspectRatio(status.video->aspectRatio);
    }
    updatePosition(status);
    updateLength();
    updateSeekable();
    updateBufferingStatus(status);
    if (playerInput()->isIpSession() && playerInput()->iseof())
        return onEndOfStream();
    updateInfo(status);

    if (m_pendingSeek && !seeking())
        onPositionChanged(*std::exchange(m_pendingSeek, std::nullopt));
}

// Needs an open item. A track that isn't present leaves its status empty, which the other methods
// take as not in use rather than as standing still.
ChipStatus PlayerNexus::readChipStatus()
{
    ChipStatus status;
    if (hasVideo())
        status.video = m_decoders.videoStatus();
    if (hasAudio())
        status.audio = m_decoders.audioStatus();
    status.playpump = m_path->feed().playpumpStatus();
    status.stc = m_path->stc();
    return status;
}

bool PlayerNexus::checkDecoders(const ChipStatus &status)
{
    PlayerInput &input = *playerInput();
    const bool videoFails = status.video && status.video->undecodable;
    const bool audioFails = status.audio && status.audio->undecodable;
    // A broadcast may recover.
    if (input.isLive() || (!videoFails && !audioFails))
        return true;

    if (videoFails) {
        logError() << "nothing decodes of video track" << videoTrack();
        input.markUndecodable(videoTrack());
        m_path->dropVideo();
        setVideoPresent(false);
    }
    if (audioFails) {
        logError() << "nothing decodes of audio track" << audioTrack();
        input.markUndecodable(audioTrack());
        // Another audio track is tried before the sound is given up. The round ends with the
        // change, since the status still describes the old track.
        if (const auto other = input.getTrackInfo(defaultAudioTrack()); other && other->codec != 0) {
            m_playedOut = false;
            setAudioTrack(other->id);
            return false;
        }
        m_path->replaceAudioPid(std::nullopt);
        setAudioPresent(false);
    }
    // One remaining track is enough to go on: a picture without sound, or sound without a picture.
    if (hasVideo() || hasAudio())
        return true;
    fail(undecodable);
    return false;
}

void PlayerNexus::updatePosition(const ChipStatus &status)
{
    const uint32_t pts = currentPts(status);
    // The first time stamp is tied to the position known so far. At position 10000 and time stamp
    // 900000 the origin becomes 450000, so time stamp 945000 later gives 11000 ms.
    if (pts != 0 && !m_clock.isSet())
        m_clock.set(pts, position());

    // During a seek the first time stamp only ends the seeking. The position stays at the target
    // until the next round, and m_played keeps the place the seek came from.
    if (seeking()) {
        if (pts != 0)
            setSeeking(false);
    } else if (playerInput()->isIpSession()) {
        if (const qint64 position = playerInput()->position(); position > 0)
            setRunningPosition(m_played = position);
    } else if (pts != 0) {
        setRunningPosition(m_played = m_clock.position(pts));
    }
}

void PlayerNexus::updateLength()
{
    // The larger value wins, so an input that reports less, or 0, doesn't shorten the known
    // duration.
    setDuration(qMax<quint64>(duration(), playerInput()->duration()));
}

bool PlayerNexus::updateSeekable()
{
    if (!seekable() || playerInput()->isSeekable())
        return false;
    setSeekable(false);
    if (!seeking())
        return false;
    m_playedOut = false;
    // m_played has stood still since the seek began, so it is the place to return to. Seeking
    // stays set until a time stamp arrives from there.
    m_path->feed().seek(m_played);
    return true;
}

void PlayerNexus::updateBufferingStatus(const ChipStatus &status)
{
    PlayerInput &input = *playerInput();
    if (input.kind() == PlayerInput::Kind::LiveTv)
        return watchForSilence(status);
    const int size = input.getBufferingSize();
    if (size < 0)
        return;
    setBufferSize(size);

    const qint64 left = input.duration() - qint64(position());
    // Near the end the FIFOs run empty because nothing more comes, which is no stall. With a
    // duration of 60000 and a position of 59300, 700 ms are left and buffering ends. An input with
    // a newest position is exempt, as its end still moves.
    const bool inLastSecond = input.duration() != 0 && !input.newestPosition() && left >= 0 && left <= 1000;
    if (input.isDelivered() || inLastSecond || seeking())
        return endBuffering();
    // A pause that buffering didn't cause is left alone. Buffering pauses the player too, so the
    // state by itself can't tell the two apart.
    if (mediaState() == MediaState::PausedState && !buffering())
        return;

    BufferingRule::Fill fill;
    if (status.video)
        fill.video = fifoFill(*status.video, 100);
    if (status.audio)
        fill.audio = fifoFill(*status.audio, 100);
    if (status.playpump)
        fill.playpump = fifoFill(*status.playpump, 100);
    if (input.isLive()) {
        logInfo() << "playpump fifo %" << fill.playpump.value_or(100) << "video %" << fill.video.value_or(100)
                  << "audio %" << fill.audio.value_or(100) << "threshold" << m_bufferingRule.threshold();
    }

    // Buffering starts only when the FIFOs are empty and ends only above the threshold, so that
    // playback doesn't flip between the two at a low level.
    if (buffering()) {
        if (m_bufferingRule.isFilled(fill))
            endBuffering();
    } else if (BufferingRule::isStarved(fill)) {
        beginBuffering();
        m_bufferingRule.noteStall();
    }
}

void PlayerNexus::watchForSilence(const ChipStatus &status)
{
    constexpr int patience = 5;
    const uint64_t bytes = (status.video ? status.video->numBytesDecoded : 0) +
                           (status.audio ? status.audio->numBytesDecoded : 0);
    // The byte count is compared with that of the round before and replaces it. Decoders that
    // aren't started don't count as silent, so muting doesn't look like a lost signal.
    const bool silent = std::exchange(m_bytesDecoded, bytes) == bytes && m_decoders.started();
    m_secondsInSilence = silent ? m_secondsInSilence + 1 : 0;
    // Only the flag is set, without the pause of beginBuffering(), so the decoders show the
    // broadcast as soon as it returns. The fifth silent round in a row sets it; one round with new
    // bytes clears it.
    setBuffering(m_secondsInSilence >= patience);
}

void PlayerNexus::updateInfo(const ChipStatus &status)
{
    PlayerInput &input = *playerInput();
    const bool liveTv = input.kind() == PlayerInput::Kind::LiveTv;
    setDebugInfo((liveTv ? QString() : m_statusText.describe(status, duration(), position())) +
                 input.getStatusString());
}

} // namespace velmo
