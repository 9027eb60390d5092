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
/// the reader's jumps, and is taken up again when it breaks off.
class HttpOrigin : public Origin {
public:
    explicit HttpOrigin(HttpClient::Settings settings);
    ~HttpOrigin() override;

    /// Waits for the headers.
    bool open(const std::string &url);
    const HttpClient::Response &response() const { return m_response; }
    /// Waits for the first bytes; fewer only when no more will come.
    std::string head(size_t size);
    /// Gives the reader bounds, and lets it seek; needs a length. Without ranges each jump back means
    /// downloading all again.
    void allowSeeking();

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

    void work();
    void download(Lock &lock, uint64_t wanted);
    void noteFailure(Lock &lock);

    /// The download is no longer wanted where it is.
    std::atomic<bool> m_interrupted{false};
    /// These are constant once it is open.
    HttpClient::Response m_response;
    bool m_knowsRanges = false;

    // The thread's own.
    HttpClient m_client;
    uint64_t m_downloadAt = 0;
    int m_failuresInARow = 0;
    Clock::time_point m_lastHope;

    mutable std::mutex m_mutex; ///< Guards the rest.
    std::condition_variable m_changed;
    BlockCache m_cache;
    /// A live stream gets one when it ends.
    std::optional<uint64_t> m_size;
    uint64_t m_position = 0;
    bool m_rewound = false;
    bool m_closed = false;
    StreamFailure m_failure = StreamFailure::None;
    uint64_t m_received = 0;
    unsigned m_failures = 0;
    std::thread m_thread;
};

} // namespace velmo::playbackip
