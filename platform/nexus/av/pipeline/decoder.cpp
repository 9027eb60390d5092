/*
 * Feeds packets to a codec on a thread of its own. The source pushes into the FIFO; work() pops
 * each packet and calls decode() with the mutex given up, and produced() offers a run's first
 * output to a clock that still stands. A start, stop or flush goes through newRun(), which raises
 * the run number, so that work() ignores the outcome of a step begun earlier and calls begin()
 * anew. One condition variable wakes the thread for packets, new runs, clock changes and closing.
 */
#include "pipeline/decoder.h"

#include "core/thread.h"

namespace velmo::nexus {

NEXUS_Error Decoder::start(NEXUS_PidChannelHandle channelHandle, NEXUS_StcChannelHandle stcHandle,
                           const char *codec)
{
    // A running decoder stops even if the arguments then prove bad. This also frees its channel,
    // so that it can start again on the same one.
    stop();
    const auto channel = handles::find<Channel>(channelHandle);
    const auto stc = handles::find<StcChannel>(stcHandle);
    if (!channel || !channel->source || channel->decoder || (stcHandle && !stc))
        return NEXUS_INVALID_PARAMETER;

    const AVCodecDescriptor *descriptor = codec ? avcodec_descriptor_get_by_name(codec) : nullptr;
    channel->refused = !descriptor;
    if (!descriptor) {
        channel->source->wake();
        return NEXUS_NOT_SUPPORTED;
    }

    m_codec = descriptor->id;
    m_channel = channel.get();
    m_channel->decoder = this;
    m_clock = stc ? stc->clock : std::make_shared<Clock>();
    m_clock->join(this);
    m_clock->setPaused(m_channel->source->isPaused());
    ++m_starts;
    m_packetsInVain = 0;
    newRun({});
    m_channel->source->decoderStarted(m_channel->pid);
    wakeSource();
    return NEXUS_SUCCESS;
}

void Decoder::stop()
{
    if (!isStarted())
        return;
    // The link to the source is still needed here and for the wake, so the channel is cleared only
    // further down.
    m_channel->source->decoderStopping();
    wakeSource();
    m_clock->leave(this);
    m_clock = nullptr;
    m_channel->decoder = nullptr;
    m_channel = nullptr;
    m_codec = AV_CODEC_ID_NONE;
    ++m_starts;
    newRun({});
}

void Decoder::flush(Cue cue)
{
    newRun(cue);
    m_clock->reset();
}

void Decoder::newRun(Cue cue)
{
    m_run = {m_run.number + 1, m_codec, cue};
    m_fifo = {};
    m_keySeen = false;
    m_ranDry = false;
    m_stage = Decoding;
    m_end.reset();
    dropOutput();
    m_changed.notify_all();
}

void Decoder::push(Packet packet)
{
    m_keySeen = m_keySeen || packet.isKey();
    if (!m_keySeen)
        return;
    // The thread waits for packets only while the FIFO is empty. Woken ahead of the push, it still
    // can't go on until the caller gives up the mutex.
    if (m_fifo.isEmpty())
        m_changed.notify_all();
    if (const auto time = packet.decodeTime())
        m_clock->noteData(*time);
    m_fifo.push(std::move(packet));
}

void Decoder::finish()
{
    m_stage = Finishing;
    m_changed.notify_all();
}

std::optional<Instant> Decoder::playedOutAt() const
{
    if (m_stage != Finished)
        return std::nullopt;
    // If the run produced nothing, the clock's epoch stands for a moment already past.
    return m_end ? m_clock->instantOf(*m_end) : Instant();
}

unsigned Decoder::fifoDepth() const
{
    constexpr double least = 0.025;
    // Output that waits behind an empty FIFO still counts as 0.025 of 16777216, so 419430 bytes.
    return m_fifo.isEmpty() && !hasOutput() ? 0
                                            : unsigned(std::clamp(m_fifo.level(), least, 1.0) * Fifo::size);
}

bool Decoder::isUndecodable() const
{
    // Some seconds, so that a damaged beginning does not condemn the rest.
    constexpr unsigned patience = 250;
    return isStarted() && m_packetsInVain > (m_stage == Finished ? 0 : patience);
}

void Decoder::produced(Micros time, Micros end)
{
    const bool first = !m_end;
    const std::optional<Micros> now = m_clock->now();
    m_end = end;
    // Nothing before the cue is offered: cued to 10 s, a first picture at 8 s offers 10 s.
    if (first && !now)
        m_clock->offer(this, std::max(time, m_run.cue.time.value_or(time)),
                       m_channel->source->isLive() ? reserve() : 0us);
    else if (m_ranDry && now && time < *now && time >= m_run.cue.time.value_or(time))
        m_clock->setBack(time, reserve());
    m_ranDry = false;
}

void Decoder::clockChanged()
{
    m_changed.notify_all();
    wakeSource();
}

void Decoder::wakeSource() const
{
    if (m_channel)
        m_channel->source->wake();
}

void Decoder::startThread(const char *name)
{
    m_thread = nexus::startThread(name, [this] { work(); });
}

void Decoder::close()
{
    {
        const Lock lock = lockPipeline();
        stop();
        m_closed = true;
        m_changed.notify_all();
    }
    // The thread needs the mutex to see m_closed, so joining it inside the scope above would
    // deadlock.
    m_thread.join();
}

void Decoder::work()
{
    Run run;
    uint64_t starts = 0;
    Lock lock = lockPipeline();
    while (!m_closed) {
        if (!isCurrent(run)) {
            run = m_run;
            // Starts and stops raise m_starts, a flush does not: an unchanged count means the same
            // track goes on.
            run.continues = std::exchange(starts, m_starts) == m_starts;
            const Unlocked unlocked(lock);
            begin(run);
        } else if (!m_fifo.isEmpty()) {
            const Packet packet = m_fifo.pop();
            m_bytesDecoded += packet.data->size;
            // Not for each packet: the source then reads a good stretch at a time. Unless it holds more than
            // its share, since another FIFO is short of packets.
            if (const double level = m_fifo.level(); level < 0.75 * Fifo::full || level > Fifo::full)
                wakeSource();
            {
                const Unlocked unlocked(lock);
                decode(&packet);
            }
            // While the mutex was free a new run may have begun, whose count this packet must not
            // touch.
            if (isCurrent(run))
                m_packetsInVain = hasDecoded() ? 0 : m_packetsInVain + 1;
        } else if (m_stage == Finishing) {
            {
                const Unlocked unlocked(lock);
                decode(nullptr);
            }
            if (isCurrent(run)) {
                m_packetsInVain = hasDecoded() ? 0 : m_packetsInVain;
                m_stage = Finished;
                m_clock->goOnWithout(this);
            }
        } else {
            waitForPacket(lock);
        }
    }
}

void Decoder::waitForPacket(Lock &lock)
{
    m_ranDry = true;
    // A stopped decoder has no clock and waits without limit. Any wake leads back to work(), which
    // looks for packets again before this can give up.
    const std::optional<Instant> deadline = m_clock ? m_clock->deadlineFor(this) : std::nullopt;
    if (!deadline)
        m_changed.wait(lock);
    else if (present() < *deadline)
        m_changed.wait_until(lock, *deadline);
    else
        m_clock->goOnWithout(this);
}

} // namespace velmo::nexus
