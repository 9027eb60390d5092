#pragma once

#include "address.h"
#include "hlslog.h"
#include "segmentqueue.h"

#include <memory>
#include <optional>
#include <thread>

namespace velmo {

namespace hls {
class Downloader;
struct Playlist;
} // namespace hls

/// An HTTP Live Streaming stream as one file, read ahead by a thread of its own. Any thread may call it.
/// Times are seconds from the stream's start.
class HlsFile {
public:
    /// The sink replaces that of every other HlsFile.
    explicit HlsFile(hls::MessageSink sink);
    ~HlsFile();

    /// Loads the playlists before it returns. The address may carry hls::Options. An HlsFile opens once, and
    /// not after close().
    bool open(const std::string &url);
    /// Also ends an open() or a read() that waits.
    bool close();

    /// Waits for data. 0 at the end, and once before data that doesn't continue what came before.
    int read(void *buffer, unsigned size);
    bool isEOF() const { return m_queue.isAtEnd(); }
    /// An estimate of the bytes read ahead; above 0, read() doesn't wait.
    int getAvailableRead() const { return m_queue.available(); }
    /// Why it didn't open, or why its download has ended too early.
    StreamFailure failure() const { return m_queue.failure(); }

    /// 0 for a live stream.
    int getTotalTime() const { return int(exactTotalTime()); }
    double exactTotalTime() const;
    bool canSeek() const;
    /// Where the newest segment begins, as long as more may follow.
    std::optional<double> newestTime() const;
    /// Goes on with the segment that holds this second. Doesn't wait.
    bool seekToTime(int seconds);
    /// Where the first segment after open() or the last seek begins.
    double startTime() const;
    /// Where an ISO 8601 date lies in the stream; -1 when the text is none.
    int chapterTimeToAbsoluteTime(const std::string &date) const;

    /// Set it before open().
    std::string m_userAgent;

private:
    double toStreamTime(double playlistTime) const;
    /// Null until it is open.
    std::shared_ptr<const hls::Playlist> playlist() const;

    hls::SegmentQueue m_queue;
    mutable std::mutex m_mutex; ///< Held to set the rest, which is constant once there is a playlist.
    hls::Options m_options;
    std::unique_ptr<hls::Downloader> m_downloader;
    std::thread m_thread;
};

} // namespace velmo
