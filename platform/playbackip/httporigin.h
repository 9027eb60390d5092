#pragma once

#include "blockcache.h"
#include "origin.h"

#include <streamcatch/httpclient.h>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace velmo::playbackip {

/// What one address serves, downloaded ahead of its reader by a thread of its own. A file's download follows
/// the reader's jumps, and is taken up again when it breaks off or falls silent. A read fails when its place
/// can't be had; another may succeed.
class HttpOrigin : public Origin {
public:
    explicit HttpOrigin(HttpClient::Settings settings);
    ~HttpOrigin() override;

    /// Waits for the headers.
    bool open(const std::string &url);
    const HttpClient::Response &response() const { return m_response; }
    /// Waits for the first bytes; fewer only when no more will come.
    std::string head(size_t size);
    /// Back to the first byte. If allowed, gives the reader bounds, and lets it seek; needs a length. Without
    /// ranges each jump back means downloading all again.
    void allowSeeking(bool allowed);
    /// The server serves parts, for all that is known by now.
    bool knowsRanges() const;
    /// In bytes, for all that is known by now; nothing while a live stream goes on.
    std::optional<uint64_t> size() const;

    void rewind() override;
    void skipToPresent() override;
    void report(B_PlaybackIpStatus &status) const override;
    void close() override;

private:
    using Clock = std::chrono::steady_clock;
    using Lock = std::unique_lock<std::mutex>;

    ssize_t readBytes(char *buffer, size_t size) override;
    off_t moveTo(off_t offset, int whence);
    bool hasEnded() const;
    /// It lacks what stands before the reader, which so doesn't just read on.
    bool hasJumped() const
    {
        return seek && m_position > 0 && m_cache.firstMissing(m_position - 1) < m_position;
    }

    void hopeAnew();

    void work();
    void download(Lock &lock, uint64_t wanted);
    bool ask(Lock &lock, uint64_t wanted);
    void noteFailure(Lock &lock);

    /// The download is no longer wanted where it is.
    std::atomic<bool> m_interrupted{false};
    /// These are constant once it is open.
    std::string m_url;
    HttpClient::Response m_response;

    // The thread's own.
    HttpClient m_client;
    uint64_t m_downloadAt = 0;

    mutable std::mutex m_mutex; ///< Guards the rest.
    std::condition_variable m_changed;
    BlockCache m_cache;
    std::optional<uint64_t> m_size;
    bool m_knowsRanges = false;
    /// Without ranges, a jump waits until all before has come.
    bool m_skipsThrough = false;
    /// As for a film that the server makes as it goes.
    bool m_isSizeGuessed = false;
    /// Here the probe has taken a server in trouble, or one that overstates its length, for the end. The film
    /// itself may go on; if not, its player knows whether it was through.
    std::optional<uint64_t> m_emptyAt;
    uint64_t m_position = 0;
    bool m_rewound = false;
    int m_failuresInARow = 0;
    Clock::time_point m_lastHope;
    bool m_closed = false;
    StreamFailure m_failure = StreamFailure::None;
    uint64_t m_received = 0;
    unsigned m_failures = 0;
    std::thread m_thread;
};

} // namespace velmo::playbackip
