#pragma once

#include "address.h"
#include "segmentloader.h"
#include "variantchoice.h"

namespace velmo::hls {

/// Works through a stream's playlists: decides which segment of which variant comes next, and keeps a live
/// playlist fresh. open() and then work() run on one thread at a time; the rest may come from any.
class Downloader {
public:
    Downloader(const std::string &userAgent, const Options &options, SegmentQueue &queue);

    StreamFailure open(const std::string &url);
    /// Until the queue is closed.
    void work();
    /// Lets a waiting transfer see that the queue was closed.
    void wake() { m_client.wake(); }

    /// That of the current variant; null until it is open.
    std::shared_ptr<const Playlist> playlist() const;
    /// Begins a new run with the segment that holds this second of the playlist.
    void seek(double seconds);
    /// Where in the playlist the present run began.
    double startOfRun() const;

private:
    using Clock = std::chrono::steady_clock;

    /// A playlist with the address that it came from.
    struct Loaded : Playlist {
        std::string url;
    };
    using LoadedPointer = std::shared_ptr<const Loaded>;

    LoadedPointer load(const std::string &url);
    LoadedPointer loadBestVariant();
    void loadSegment(const Loaded &list, const Segment &segment);
    void followLivePlaylist(const Loaded &list, bool isNeeded);
    void changeVariant(const Loaded &list, const Segment &done);
    /// Unless a seek has come between.
    bool goOn(const LoadedPointer &list, int64_t sequence);
    void endRun(StreamFailure failure);

    const Options m_options;
    SegmentQueue &m_queue;

    // The working thread's own.
    SegmentQueue::Run m_run = 0;
    HttpClient m_client;
    SegmentLoader m_segments{m_client, m_queue};
    std::string m_masterUrl;
    VariantChoice m_variants;
    Variant m_variant;
    std::string m_playlistUrl;
    /// The second of the stream from which on another variant fits.
    double m_changeFrom = 0;
    Clock::time_point m_reloadDue;
    Clock::time_point m_lastGrowth;
    bool m_resetMark = false;
    bool m_deliveredAny = false;
    /// Segments in a row that had to be left out, and why the last.
    int m_leftOut = 0;
    StreamFailure m_lastFailure = StreamFailure::None;

    mutable std::mutex m_mutex; ///< Guards the rest, and is held while the queue's run changes for a seek.
    LoadedPointer m_playlist;
    int64_t m_next = 0;
    double m_startOfRun = 0;
};

} // namespace velmo::hls
