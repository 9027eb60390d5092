/*
 * Keeps a source's channels and the links from them to the decoders that take its packets. Closing
 * a channel or shutting down the source stops the decoder first and unlinks the channel after,
 * since Decoder::stop() still reads the channel's source. The FIFOs of all running decoders
 * together decide whether more data is wanted.
 */
#include "pipeline/source.h"

#include "pipeline/decoder.h"

#include <algorithm>

namespace velmo::nexus {

void Channel::close()
{
    const Lock lock = lockPipeline();
    m_closed = true;
    if (decoder)
        decoder->stop();
    if (source)
        source->removeChannel(*this);
}

NEXUS_PidChannelHandle Source::openChannel(unsigned pid)
{
    const auto channel = std::make_shared<Channel>();
    const Lock lock = lockPipeline();
    if (m_closed)
        return nullptr;
    channel->pid = pid;
    channel->source = this;
    m_channels.push_back(channel.get());
    return handles::add<NEXUS_PidChannelHandle>(channel);
}

NEXUS_Error Source::closeChannel(NEXUS_PidChannelHandle handle)
{
    const NEXUS_Error error = with<Channel>(handle, [this](Channel &channel) {
        return channel.source == this ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
    });
    // with() has given up the mutex by now, which Channel::close() takes itself.
    if (!error)
        handles::closeObject(handle);
    return error;
}

void Source::removeChannel(Channel &channel)
{
    channel.source = nullptr;
    // The channel must be in the list, since erasing the end iterator is undefined.
    m_channels.erase(std::find(m_channels.begin(), m_channels.end(), &channel));
}

std::vector<Decoder *> Source::decoders() const
{
    std::vector<Decoder *> running;
    for (const Channel *channel : m_channels)
        if (channel->decoder)
            running.push_back(channel->decoder);
    return running;
}

Decoder *Source::decoderOf(unsigned pid) const
{
    for (const Channel *channel : m_channels)
        if (channel->pid == pid && channel->decoder)
            return channel->decoder;
    return nullptr;
}

bool Source::isDataWanted() const
{
    // Levels of 0.1 and 1.5 still ask for data, 0.5 and 1.0 do not. With no decoder running, the
    // answer is true.
    bool isShort = false, isFull = false, isOverflowing = false;
    for (const Decoder *decoder : decoders()) {
        isShort |= decoder->fifo().level() < Fifo::low;
        isFull |= decoder->fifo().level() >= Fifo::full;
        isOverflowing |= decoder->fifo().isOverflowing();
    }
    // Where the tracks lie far apart in the stream, one FIFO has to take more so that the other gets any.
    return isShort ? !isOverflowing : !isFull;
}

void Source::setPaused(bool paused)
{
    // Kept so that a decoder started later can set its clock by it.
    m_paused = paused;
    for (Decoder *decoder : decoders())
        decoder->clock().setPaused(paused);
    wake();
}

void Source::shutDown()
{
    m_closed = true;
    for (Decoder *decoder : decoders())
        decoder->stop();
    while (!m_channels.empty())
        removeChannel(*m_channels.back());
    wake();
}

} // namespace velmo::nexus
