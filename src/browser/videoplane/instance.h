#pragma once

#include "decoding.h"
#include "feed.h"
#include "sound.h"

#include <atomic>
#include <optional>
#include <thread>

namespace velmo::videoplane {

/// Plays one media element. The engine's thread makes, steers and destroys it. A thread of its own probes the
/// stream, and is then over; until it is ready, the engine's thread doesn't touch what that prepares.
/// A short sound is decoded into memory at once. All else takes the chip's decoders when it first plays.
/// Reports come on that thread, on the engine's, on the chip's and on the mixer's.
class Instance {
public:
    Instance(int64_t totalSize, Feed::Report report);
    ~Instance();

    Feed &feed() { return m_feed; }

    /// Before it is ready, these fail; play() is then carried out later, unless pause() follows.
    bool play();
    bool pause();
    bool seek(double seconds);
    /// In whole seconds, but for a short sound.
    std::optional<double> position();
    /// In seconds; not a number while it is unknown.
    double duration() const { return m_duration; }
    /// It is a short sound, and needs neither the feed nor the decoders.
    bool isInMemory() const { return m_ready && m_sound; }
    /// Nothing without a picture, and before the first one.
    std::optional<NEXUS_VideoDecoderStatus> pictureStatus() const;

    /// For the engine, which borrows the arrays of one time range.
    struct {
        double start = 0, end = 0;
    } seekable;

private:
    static void cb_end_of_stream(void *context, int);
    static void cb_stream_changed(void *context, int);

    void initPlaybackThread();
    /// False for what can't be played.
    bool prepare();
    bool prepareReaders();
    bool takeDecoders();
    bool startOrResume();
    std::optional<NEXUS_PlaybackStatus> status() const;
    bool isPlaying() const;

    const Feed::Report m_report;
    Feed m_feed;
    StreamInfo m_info;
    NEXUS_FilePlay m_file;
    std::atomic<double> m_duration = NAN;
    std::atomic<bool> m_ready = false;
    /// A seek takes back an end that is still settling.
    std::atomic<uint64_t> m_seeks = 0;
    /// Orders the wishes to play and to pause against the end of the set-up.
    std::mutex m_wishMutex;
    bool m_playPending = false;
    /// Where it is to start, in milliseconds.
    uint32_t m_start = 0;
    std::unique_ptr<Sound> m_sound;
    /// After all that its callbacks and readers use.
    std::unique_ptr<Decoding> m_decoding;
    std::thread m_setUp;
};

} // namespace velmo::videoplane
