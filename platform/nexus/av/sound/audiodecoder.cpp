/*
 * Fills a shared ring with decoded sound and tells the mixer which instant the clock's zero stands
 * for. The decoding thread passes packets to the sound maker, whose blocks come back through
 * write; there they are trimmed, placed by frame number and appended as room appears. The
 * pipeline's mutex is not held while the codec works, so a run can end in between and is checked
 * again under the lock.
 */
#include "sound/audiodecoder.h"

#include "avhost/protocol.h"

namespace velmo::nexus {

namespace {

constexpr int64_t framesAhead = SoundFrames(750ms).count();
/// When the ring is full, the thread rests until it has this much room.
constexpr int64_t refill = SoundFrames(150ms).count();
static_assert(framesAhead + refill < SoundRing::capacity);

Micros timeOf(int64_t frame)
{
    // Rounding down here and up in frameAt brings a frame's number back unchanged. At 48000 frames
    // a second, for example, frame 1 starts at 20.8 µs, becomes 20, and 20 leads back to frame 1.
    return std::chrono::floor<Micros>(SoundFrames(frame));
}

int64_t frameAt(Micros time)
{
    return std::chrono::ceil<SoundFrames>(time).count();
}

} // namespace

std::shared_ptr<AudioDecoder> AudioDecoder::acquire(unsigned index)
{
    auto self = std::make_shared<AudioDecoder>();
    if (!self->m_input.acquire(audioDecoderService, index))
        return nullptr;
    self->startThread("nexus audio");
    return self;
}

void AudioDecoder::close()
{
    Decoder::close();
    m_input.release();
}

NEXUS_AudioDecoderStatus AudioDecoder::status() const
{
    return {isStarted(), m_sampleRate,   toPts(position()), fifoDepth(),
            Fifo::size,  bytesDecoded(), isUndecodable()};
}

void AudioDecoder::dropOutput()
{
    m_begun = false;
    m_input.restart(0);
}

bool AudioDecoder::hasOutput() const
{
    return m_begun && frameNow() < m_input.ring().end;
}

std::optional<Micros> AudioDecoder::position() const
{
    const std::optional<Micros> now = m_begun ? clock().now() : std::nullopt;
    return now ? std::optional(std::min(*now, timeOf(m_input.ring().end)) + m_shift) : std::nullopt;
}

Micros AudioDecoder::reserve() const
{
    return std::max(Decoder::reserve(), std::chrono::floor<Micros>(Ticks45k(settings.primary.ptsOffset)));
}

void AudioDecoder::clockChanged()
{
    Decoder::clockChanged();
    tellMixer();
}

void AudioDecoder::tellMixer()
{
    const std::optional<Instant> zero = m_begun ? clock().instantOf(0us) : std::nullopt;
    m_input.setZero(zero ? std::chrono::floor<Micros>(zero->time_since_epoch()).count() : SoundRing::held);
}

int64_t AudioDecoder::frameNow() const
{
    const std::optional<Micros> now = clock().now();
    // While the clock has no time, the ring's begin counts as now, so sound can be laid in
    // beforehand.
    return now ? frameAt(*now) : m_input.ring().begin.load();
}

void AudioDecoder::begin(const Run &run)
{
    m_making = run;
    if (!run.continues)
        m_maker =
            std::make_unique<SoundMaker>(run.codec, [this](const SoundMaker::Block &block) { write(block); });
    m_maker->restart();
}

void AudioDecoder::decode(const Packet *packet)
{
    if (packet)
        m_maker->decode(*packet);
    else
        m_maker->finish();
}

void AudioDecoder::write(const SoundMaker::Block &block)
{
    Lock lock = lockPipeline();
    if (!isCurrent(m_making))
        return;
    m_sampleRate = block.sourceRate;
    m_shift = block.shift;

    const int64_t end = block.first + int64_t(block.frames.size());
    // The first block is cut at the cue, later ones at what the ring already holds, so no frame
    // number is written twice.
    const int64_t notBefore =
        m_begun ? m_input.ring().end.load() : frameAt(m_making.cue.time.value_or(timeOf(block.first)));
    const int64_t first = std::max(block.first, notBefore);
    if (first >= end)
        return;
    if (!std::exchange(m_begun, true))
        m_input.restart(first);
    produced(timeOf(first), timeOf(end));
    tellMixer();

    // A gap in the stream becomes silence, so later frames keep their numbers. Right after a
    // restart it is 0 frames long.
    if (append(lock, nullptr, first - m_input.ring().end))
        append(lock, &block.frames[first - block.first], end - first);
}

/// Waits for room; false when the run has ended meanwhile.
bool AudioDecoder::append(Lock &lock, const SoundFrame *frames, int64_t count)
{
    while (count > 0 && isCurrent(m_making)) {
        const int64_t end = m_input.ring().end;
        const int64_t part = std::min(count, frameNow() + framesAhead - end);
        // A short block goes in as soon as it fits; a longer one waits for at least 150 ms of
        // room. With 700 ms ahead, 20 ms are written at once, but 200 ms wait.
        if (part >= std::min(count, refill)) {
            m_input.append(frames, part);
            frames = frames ? frames + part : nullptr;
            count -= part;
        } else if (const auto hasRoom = clock().instantOf(timeOf(end - framesAhead + refill))) {
            m_changed.wait_until(lock, *hasRoom);
        } else {
            // Without a running clock there is no instant to wait for, so it takes a notification
            // to go on.
            m_changed.wait(lock);
        }
    }
    return isCurrent(m_making);
}

} // namespace velmo::nexus
