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

Pump::Pump(Origin &origin, const B_PlaybackIpSessionStartSettings &handles, uint32_t position, bool seekFirst,
           std::function<void()> playedOut)
    : m_origin(origin), m_handles(handles), m_playedOut(std::move(playedOut)), m_ticks(position * ticksPerMs)
{
    if (seekFirst)
        moveTo(position);
    m_thread = nexus::startThread("ip pump", [this] { work(); });
}

Pump::~Pump()
{
    {
        const std::lock_guard lock(m_mutex);
        m_stopped = true;
        m_changed.notify_all();
    }
    m_thread.join();
}

void Pump::seek(uint32_t position)
{
    const std::lock_guard lock(m_mutex);
    moveTo(position);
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

void Pump::moveTo(uint32_t position)
{
    NEXUS_Playpump_Flush(m_handles.playpump, position - std::min(m_origin.seekTime(position), position));
    m_held.clear();
    m_stage = Pushing;
    m_ticks = position * ticksPerMs;
    m_lastPts = 0;
}

void Pump::work()
{
    bool wasHeld = false;
    for (;;) {
        std::unique_lock lock(m_mutex);
        if (m_stopped)
            return;
        // Without decoders the playpump would swallow a whole recording in a moment.
        const bool isHeld = !followDecoders() && m_origin.canSeekByTime();
        if (std::exchange(wasHeld, isHeld) && !isHeld)
            moveTo(uint32_t(std::max<int64_t>(m_ticks, 0) / ticksPerMs));

        NEXUS_PlaypumpStatus status;
        NEXUS_Playpump_GetStatus(m_handles.playpump, &status);
        if (!isHeld && m_stage == PlayingOut && status.playedOut) {
            m_stage = Ended;
            lock.unlock();
            m_playedOut();
        } else if (isHeld || m_stage != Pushing || !push()) {
            m_changed.wait_for(lock, restTime);
        }
    }
}

/// False when nothing could be moved.
bool Pump::push()
{
    if (m_held.empty()) {
        char buffer[64 << 10];
        const ssize_t count = m_origin.read(&m_origin, buffer, sizeof buffer);
        if (count <= 0 && count != BFILE_ERROR_NO_DATA) {
            m_stage = PlayingOut;
            NEXUS_Playpump_WriteEnd(m_handles.playpump);
        }
        if (count <= 0)
            return false;
        m_held.assign(buffer, count);
    }
    size_t taken = 0;
    NEXUS_Playpump_Write(m_handles.playpump, m_held.data(), m_held.size(), &taken);
    return m_held.erase(0, taken).empty();
}

bool Pump::followDecoders()
{
    // A larger step is a splice in the stream, over which no time has passed.
    constexpr int32_t longestStep = 1500 * ticksPerMs;
    constexpr int32_t longestStepBack = 300 * ticksPerMs;

    NEXUS_VideoDecoderStatus video;
    NEXUS_AudioDecoderStatus audio;
    NEXUS_SimpleVideoDecoder_GetStatus(m_handles.videoDecoder, &video);
    NEXUS_SimpleAudioDecoder_GetStatus(m_handles.audioDecoder, &audio);
    if (const uint32_t pts = audio.pts != 0 ? audio.pts : video.pts; pts != 0) {
        const auto step = int32_t(pts - m_lastPts);
        if (std::exchange(m_lastPts, pts) != 0 && step >= -longestStepBack && step <= longestStep)
            m_ticks += step;
    }
    return video.started || audio.started;
}

} // namespace velmo::playbackip
