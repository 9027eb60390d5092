#pragma once

#include <nexus/playback.h>

#include <memory>
#include <optional>

namespace velmo {

class NexusDecoders;
class PlayerInput;

/// One of the three ways in which an input's stream reaches the decoders: a tuner's parser band, a playpump
/// that the input fills, or a playback that reads the input. Owned by the data path.
class NexusFeed {
public:
    static std::unique_ptr<NexusFeed> create(PlayerInput &input, NexusDecoders &decoders);
    NexusFeed(const NexusFeed &) = delete;
    virtual ~NexusFeed() = default;

    /// The PID channels are null until they are open.
    virtual void describeClock(NEXUS_StcChannelSettings &settings, NEXUS_PidChannelHandle video,
                               NEXUS_PidChannelHandle audio) const = 0;
    /// Called once, when the decoders are held.
    virtual bool open(NEXUS_StcChannelHandle clock, bool hasVideo, NEXUS_CallbackDesc endOfStream) = 0;
    virtual NEXUS_PidChannelHandle openPid(int pid, NEXUS_PidType type, int codec) = 0;
    virtual void closePid(NEXUS_PidChannelHandle channel) = 0;
    /// The PID that carries the clock, if that is neither the video's nor the audio's; else 0.
    virtual int separatePcrPid() const { return 0; }

    /// After a stop, it goes on where it was.
    virtual bool start() { return true; }
    virtual void stop() {}
    virtual bool play() { return true; }
    virtual bool pause() { return true; }
    virtual void seek(uint32_t /*position*/) {}

    /// The time stamp of position 0, where that is known beforehand.
    virtual std::optional<uint32_t> firstPts() const { return std::nullopt; }
    /// Whether the stream has ended only because it can't be read any more.
    virtual bool hasFailed() const { return false; }
    /// Nothing unless the input fills the playpump itself.
    virtual std::optional<NEXUS_PlaypumpStatus> playpumpStatus() const { return std::nullopt; }

protected:
    NexusFeed() = default;
};

} // namespace velmo
