/*
 * Mixes the rings block by block. For each input, add() works out from the ring's clock which
 * frames are due, and addFrames() resamples them into m_sums; mix() then clips, mutes and records
 * the result. The rings are written by other processes while they are read, so their numbers are
 * copied and bounded first. One mutex guards the inputs, the sums and the recording.
 */
#include "avhost/mixer.h"

#include <algorithm>
#include <cmath>

namespace velmo::nexus {

using namespace std::chrono_literals;

namespace {

// At 48000 frames a second, these are 96 and 1440 frames.
constexpr int64_t stretchBeyond = SoundFrames(2ms).count();
constexpr int64_t jumpBeyond = SoundFrames(30ms).count();

/// A number from another process, made safe to compute with.
int64_t bounded(int64_t value)
{
    constexpr int64_t limit = int64_t(1) << 52;
    return std::clamp(value, -limit, limit);
}

// Sums are kept in 32 bits and cut only here: 40000 becomes 32767 instead of wrapping to a
// negative sample.
int16_t clipped(int32_t sample)
{
    return int16_t(std::clamp(sample, INT16_MIN, INT16_MAX));
}

} // namespace

void Mixer::addInput(std::shared_ptr<SharedMemory> ring)
{
    const std::lock_guard lock(m_mutex);
    m_inputs.push_back({std::move(ring)});
    Input &input = m_inputs.back();
    // An earlier board may have played some of it.
    input.take = input.ring().take;
    // Lets an untimed ring go on where it stopped; a timed one is set by its clock in the first
    // block.
    input.cursor = bounded(input.ring().next);
}

void Mixer::removeInput(const std::shared_ptr<SharedMemory> &ring)
{
    const std::lock_guard lock(m_mutex);
    m_inputs.remove_if([&](const Input &input) { return input.memory == ring; });
}

void Mixer::setMuted(bool muted)
{
    const std::lock_guard lock(m_mutex);
    m_muted = muted;
}

void Mixer::record(std::unique_ptr<WavFile> file)
{
    const std::lock_guard lock(m_mutex);
    m_recording = std::move(file);
}

bool Mixer::isIdle() const
{
    const std::lock_guard lock(m_mutex);
    // A timed ring counts as playing even when it is empty, since its frames fall due by the
    // clock.
    return !m_recording && std::all_of(m_inputs.begin(), m_inputs.end(), [](const Input &input) {
        const SoundRing &ring = input.ring();
        return ring.zero == SoundRing::held || (ring.zero == SoundRing::untimed && ring.next >= ring.end);
    });
}

void Mixer::mix(SoundFrame *block, int count, Instant heardAt)
{
    const std::lock_guard lock(m_mutex);
    m_sums.assign(count, {});
    for (Input &input : m_inputs)
        add(input, heardAt);
    // Muting comes after the adding, so the inputs move on in silence; the recording gets that
    // silence too.
    std::transform(m_sums.begin(), m_sums.end(), block, [this](Sum sum) {
        return m_muted ? SoundFrame() : SoundFrame{clipped(sum.left), clipped(sum.right)};
    });
    if (m_recording)
        m_recording->write(block, count, heardAt);
}

void Mixer::add(Input &input, Instant heardAt)
{
    SoundRing &ring = input.ring();
    const uint32_t take = ring.take;
    const int64_t zero = ring.zero;
    const int64_t end = bounded(ring.end);
    const int64_t begin = std::max(bounded(ring.begin), end - SoundRing::capacity);
    // The numbering began anew during the reading, so old and new values may be mixed. The input
    // sits out this block.
    if (take != ring.take)
        return;
    if (take != input.take)
        input = {input.memory, SoundRing::held, take};
    const bool retimed = zero != std::exchange(input.zero, zero);
    if (zero == SoundRing::held)
        return;

    int span = int(m_sums.size());
    if (zero == SoundRing::untimed) {
        input.cursor = std::max(input.cursor, begin);
        addFrames(input, begin, end, span);
        input.cursor = std::min(input.cursor + span, end);
    } else {
        const auto time = std::chrono::floor<std::chrono::microseconds>(heardAt.time_since_epoch());
        const int64_t due = std::chrono::floor<SoundFrames>(time - bounded(zero) * 1us).count();
        const int64_t lag = due - input.cursor;
        // With blocks of 960, a lag of 100 takes 961 frames into the block, and so catches up by
        // one; a lag of 1500 jumps straight to the due frame.
        if (retimed || std::abs(lag) > jumpBeyond)
            input.cursor = due;
        else if (std::abs(lag) > stretchBeyond)
            span += lag > 0 ? 1 : -1;
        addFrames(input, std::max(begin, input.heardUpTo), end, span);
        input.cursor += span;
        // Stops at the end of what is there, so frames that arrive late aren't taken for heard.
        input.heardUpTo = std::max(input.heardUpTo, std::min(input.cursor, end));
    }
    ring.next = input.cursor;
}

/// Spreads `span` frames from the cursor on over the block; those outside first and end are silent.
void Mixer::addFrames(const Input &input, int64_t first, int64_t end, int span)
{
    SoundRing &ring = input.ring();
    const auto at = [&](int64_t frame) { return frame >= first && frame < end ? ring[frame] : SoundFrame(); };
    const float left = float(ring.leftVolume) / SoundRing::normalVolume;
    const float right = float(ring.rightVolume) / SoundRing::normalVolume;

    const int count = int(m_sums.size());
    for (int i = 0; i < count; ++i) {
        // For 961 frames in a block of 960, sample 480 lies at 480.5: halfway between frames 480
        // and 481. With equal counts the share is 0 and frames are copied unblended.
        const int64_t frame = input.cursor + i * span / count;
        const float share = float(i * span % count) / float(count);
        const SoundFrame a = at(frame);
        const SoundFrame b = share > 0 ? at(frame + 1) : a;
        m_sums[i].left += int32_t((a.left + (b.left - a.left) * share) * left);
        m_sums[i].right += int32_t((a.right + (b.right - a.right) * share) * right);
    }
}

} // namespace velmo::nexus
