#pragma once

#include "pipeline/clock.h"
#include "pipeline/fifo.h"
#include "pipeline/source.h"

#include <nexus/videodecoder.h>

#include <thread>

namespace velmo::nexus {

/// What the video and the audio decoder share: a FIFO, the thread that works it off, and keeping time.
class Decoder : public Part, protected Clock::Follower {
public:
    /// What a source asks for after a seek.
    struct Cue {
        /// What lies before is decoded but not played. Nothing: begin with the first key packet.
        std::optional<Micros> time;
        /// Show the key picture while the exact one is made.
        bool preview = false;
    };

    /// The codec is one of libavcodec's names, or null for one that the chip lacks.
    NEXUS_Error start(NEXUS_PidChannelHandle channel, NEXUS_StcChannelHandle stc, const char *codec);
    void stop();
    bool isStarted() const { return m_channel; }

    // For its source, so only while it is started.
    AVCodecID codec() const { return m_codec; }
    bool isVideo() const { return avcodec_get_type(m_codec) == AVMEDIA_TYPE_VIDEO; }
    Clock &clock() const { return *m_clock; }
    const Fifo &fifo() const { return m_fifo; }
    void push(Packet packet);
    /// No packet follows.
    void finish();
    /// Drops all that it holds, and stops the clock.
    void flush(Cue cue);
    /// Once it has decoded all after finish(): when the last of it will have been played, as far as can be
    /// told now.
    std::optional<Instant> playedOutAt() const;

    /// What is seen or heard now, in the stream's own time; nothing until that is what was cued.
    virtual std::optional<Micros> position() const = 0;
    unsigned fifoDepth() const;
    /// It has had much of its track, or all, and could make nothing of it.
    bool isUndecodable() const;
    uint64_t bytesDecoded() const { return m_bytesDecoded; }

    NEXUS_DecoderTrickState trickState;

protected:
    /// One stretch of decoding, from a start or a flush to the next.
    struct Run {
        uint64_t number = 0;
        AVCodecID codec = AV_CODEC_ID_NONE;
        Cue cue;
        /// It has the same track as the run before.
        bool continues = false;
    };

    void startThread(const char *name);
    /// Called without the mutex.
    void close() override;

    // The decoding thread calls these without the mutex.
    virtual void begin(const Run &run) = 0;
    /// Null after the last packet.
    virtual void decode(const Packet *packet) = 0;

    /// Anything at all of this track, played or not.
    virtual bool hasDecoded() const = 0;

    /// A run has ended: drop what was made and not yet played.
    virtual void dropOutput() = 0;
    virtual bool hasOutput() const = 0;
    /// How much of a live stream to keep in reserve.
    virtual Micros reserve() const { return 200ms; }

    bool isCurrent(const Run &run) const { return !m_closed && run.number == m_run.number; }
    /// Tells that the picture or sound from `time` to `end` is ready to be played.
    void produced(Micros time, Micros end);
    void clockChanged() override;

    /// Wakes the decoding thread.
    std::condition_variable m_changed;
    Channel *m_channel = nullptr;

private:
    void newRun(Cue cue);
    void work();
    void waitForPacket(Lock &lock);
    void wakeSource() const;

    std::shared_ptr<Clock> m_clock;
    AVCodecID m_codec = AV_CODEC_ID_NONE;
    uint64_t m_starts = 0;
    Run m_run;
    Fifo m_fifo;
    bool m_keySeen = false;
    /// It had to wait for a packet since it last produced anything.
    bool m_ranDry = false;
    enum { Decoding, Finishing, Finished } m_stage = Decoding;
    std::optional<Micros> m_end;
    uint64_t m_bytesDecoded = 0;
    /// Since the start; 0 once anything was decoded.
    unsigned m_packetsInVain = 0;
    std::thread m_thread;
};

} // namespace velmo::nexus
