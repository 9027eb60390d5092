/*
 * Moves bytes from an origin to a playpump and keeps time by the decoders' stamps. Each pass of
 * work() follows the decoders under the lock, then pushes a piece or rests. The stage goes from
 * Pushing to PlayingOut when the origin ends or fails, and to Ended once the playpump has played
 * out; seek() leads back to Pushing.
 */
#include "pump.h"

#include "core/thread.h"

#include <algorithm>
#include <utility>

namespace velmo::playbackip {

namespace {

constexpr int64_t ticksPerMs = 45;
/// Between two looks at a full playpump or an empty origin.
constexpr std::chrono::milliseconds restTime{20};

} // namespace

Pump::Pump(Origin &origin, const B_PlaybackIpSessionStartSettings &handles, uint32_t position,
           std::function<void()> playedOut)
    : m_origin(origin), m_handles(handles), m_playedOut(std::move(playedOut)), m_ticks(position * ticksPerMs)
{
    m_thread = nexus::startThread("ip pump", [this] { work(); });
}

Pump::~Pump()
{
    {
        const std::lock_guard lock(m_mutex);
        m_stopped = true;
        m_changed.notify_all();
    }
    // Waits for a running m_playedOut too, so a Pump can't be destroyed from within that call.
    m_thread.join();
}

void Pump::seek(uint32_t position)
{
    const std::lock_guard lock(m_mutex);
    // seekTime() moves the origin before the flush. Asked for 10000 and landing at 8000, it makes
    // the difference 2000; a landing past the target gives 0 instead of wrapping round.
    NEXUS_Playpump_Flush(m_handles.playpump, position - std::min(m_origin.seekTime(position), position));
    m_stage = Pushing;
    m_ticks = position * ticksPerMs;
    m_lastPts = 0;
}

uint32_t Pump::position() const
{
    const std::lock_guard lock(m_mutex);
    return uint32_t(std::max<int64_t>(m_ticks, 0) / ticksPerMs);
}

bool Pump::hasWrittenAll() const
{
    const std::lock_guard lock(m_mutex);
    return m_stage != Pushing;
}

void Pump::work()
{
    for (;;) {
        std::unique_lock lock(m_mutex);
        if (m_stopped)
            return;
        followDecoders();
        NEXUS_PlaypumpStatus status;
        NEXUS_Playpump_GetStatus(m_handles.playpump, &status);
        if (m_stage == PlayingOut && status.playedOut) {
            m_stage = Ended;
            // The receiver may ask for position(), which takes this lock.
            lock.unlock();
            m_playedOut();
        } else if (m_stage != Pushing || !push(status.fifoSize - status.fifoDepth)) {
            m_changed.wait_for(lock, restTime);
        }
    }
}

/// False when nothing could be moved.
bool Pump::push(size_t room)
{
    char buffer[64 << 10];
    const ssize_t count =
        room > 0 ? m_origin.read(&m_origin, buffer, std::min(room, sizeof buffer)) : BFILE_ERROR_NO_DATA;
    if (count > 0) {
        size_t taken = 0;
        NEXUS_Playpump_Write(m_handles.playpump, buffer, count, &taken);
    } else if (count != BFILE_ERROR_NO_DATA) {
        // Reached at the end (0) and after an error alike; the origin's report tells them apart.
        m_stage = PlayingOut;
        NEXUS_Playpump_WriteEnd(m_handles.playpump);
    }
    return count > 0;
}

void Pump::followDecoders()
{
    // A larger step is a splice in the stream, over which no time has passed.
    constexpr int32_t longestStep = 1500 * ticksPerMs;
    constexpr int32_t longestStepBack = 300 * ticksPerMs;

    NEXUS_VideoDecoderStatus video;
    NEXUS_AudioDecoderStatus audio;
    NEXUS_SimpleVideoDecoder_GetStatus(m_handles.videoDecoder, &video);
    NEXUS_SimpleAudioDecoder_GetStatus(m_handles.audioDecoder, &audio);
    if (const uint32_t pts = audio.pts != 0 ? audio.pts : video.pts; pts != 0) {
        // The signed difference survives a wrap of the counter: from 0xFFFFFFF0 to 0x10 is a step
        // of 32.
        const auto step = int32_t(pts - m_lastPts);
        // The new stamp is stored even when its step isn't counted, so time runs on after a
        // splice: 45000 ticks (1000 ms) count, 90000 (2000 ms) don't.
        if (std::exchange(m_lastPts, pts) != 0 && step >= -longestStepBack && step <= longestStep)
            m_ticks += step;
    }
}

} // namespace velmo::playbackip
