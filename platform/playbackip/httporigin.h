#pragma once

#include "blockcache.h"
#include "origin.h"
#include "serverjudge.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace velmo::playbackip {

/// What one address serves, downloaded ahead of its reader by a thread of its own. A file's download follows
/// the reader's jumps, and goes on as its ServerJudge says. A read fails when its place can't be had; another
/// may succeed.
class HttpOrigin : public Origin {
public:
    explicit HttpOrigin(HttpClient::Settings settings);
    ~HttpOrigin() override;

    /// Waits for the headers.
    bool open(const std::string &url);
    const HttpClient::Response &response() const { return m_response; }
    /// These two go by all that is known by now.
    bool knowsRanges() const;
    /// In bytes; nothing while a live stream goes on.
    std::optional<uint64_t> size() const;
    /// Waits for the first bytes; fewer only when no more will come.
    std::string head(size_t size);
    /// Back to the first byte. Gives a file's reader bounds and lets it seek, if the server knows ranges or
    /// the reader `must`: then each jump waits until all before has come.
    void allowSeeking(bool must);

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
    ServerJudge::Reader reader() const;
    void hopeAnew();

    void work();
    void ask(Lock &lock, uint64_t wanted);
    void receive(Lock &lock, uint64_t wanted);
    void judgeStop(Lock &lock);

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
    ServerJudge m_judge;
    ServerJudge::Verdict m_verdict = ServerJudge::Ask;
    uint64_t m_position = 0;
    /// When the reader last had something to hope for.
    Clock::time_point m_lastHope = Clock::now();
    bool m_mustSeek = false;
    bool m_isProbed = false;
    bool m_closed = false;
    uint64_t m_received = 0;
    unsigned m_failures = 0;
    std::thread m_thread;
};

} // namespace velmo::playbackip
