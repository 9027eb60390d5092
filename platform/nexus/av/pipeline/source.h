#pragma once

#include "pipeline/packet.h"

#include <nexus/pidchannel.h>

namespace velmo::nexus {

class Decoder;
class Source;
class Tap;

/// What a PID channel's handle stands for: the link between a source and a decoder, either of which may go
/// first.
struct Channel : Part {
    void close() override;

    unsigned pid = 0;
    Source *source = nullptr;
    Decoder *decoder = nullptr;
    std::vector<Tap *> taps;
    /// A decoder could not be started on it.
    bool refused = false;
};

/// Where packets come from.
class Source : public Part {
public:
    /// Called without the mutex. Null when the source is closed.
    NEXUS_PidChannelHandle openChannel(unsigned pid);
    /// Called without the mutex.
    NEXUS_Error closeChannel(NEXUS_PidChannelHandle channel);
    void removeChannel(Channel &channel);

    /// Its data comes at the sender's pace, so that decoders need some in reserve.
    virtual bool isLive() const { return true; }
    bool isPaused() const { return m_paused; }

    // What the decoders on its channels tell it.
    virtual void decoderStarted(unsigned /* pid */) {}
    virtual void decoderStopping() {}
    /// One has room again, or has come to its end.
    void wake() { m_changed.notify_all(); }

protected:
    std::vector<Decoder *> decoders() const;
    /// Null when none runs on that PID.
    Decoder *decoderOf(unsigned pid) const;
    /// False while the decoders have enough.
    bool isDataWanted() const;
    void setPaused(bool paused);
    /// Marks it closed, and lets go of its channels.
    void shutDown();

    std::vector<Channel *> m_channels;
    std::condition_variable m_changed;

private:
    bool m_paused = false;
};

} // namespace velmo::nexus
