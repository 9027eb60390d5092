/*
 * Downloads one URL into a cache on a thread of its own, while the reader takes bytes from the
 * cache without waiting. work() compares the first byte missing for the reader with where the
 * download is, then waits, reads on with receive() or makes a new request with ask(). Reads, jumps
 * and close() change the shared state under m_mutex and wake the thread through m_changed. The
 * client's calls run unlocked, and m_interrupted breaks them off. The verdict of ServerJudge
 * decides what follows an answer or a stop.
 */
#include "httporigin.h"

#include "core/log.h"
#include "core/thread.h"

#include <algorithm>
#include <utility>

namespace velmo::playbackip {

using namespace std::chrono_literals;

namespace {

constexpr size_t readAhead = 32 << 20;
/// A file's index and the last seconds are read again and again.
constexpr size_t cacheSize = readAhead + (16 << 20);
/// Up to here, reading on is quicker than asking anew.
constexpr size_t shortHop = 256 << 10;

} // namespace

HttpOrigin::HttpOrigin(HttpClient::Settings settings)
    : m_client(std::move(settings), [this] { return m_interrupted.load(); })
{
}

HttpOrigin::~HttpOrigin()
{
    HttpOrigin::close();
    if (m_thread.joinable())
        m_thread.join();
}

bool HttpOrigin::open(const std::string &url)
{
    Lock lock(m_mutex);
    m_url = url;
    m_lastHope = Clock::now();
    m_thread = nexus::startThread("ip download", [this] { work(); });
    m_changed.wait(lock, [this] { return m_judge.hasAnswered() || hasEnded(); });
    return m_judge.hasAnswered();
}

bool HttpOrigin::knowsRanges() const
{
    const Lock lock(m_mutex);
    return m_judge.knowsRanges();
}

std::optional<uint64_t> HttpOrigin::size() const
{
    const Lock lock(m_mutex);
    return m_judge.size();
}

std::string HttpOrigin::head(size_t size)
{
    Lock lock(m_mutex);
    m_changed.wait(lock, [&] { return m_cache.firstMissing(0) >= size || hasEnded(); });
    std::string bytes(size, '\0');
    // One read gives at most a block, so the size must not exceed 64 KiB.
    bytes.resize(m_cache.read(0, bytes.data(), size));
    return bytes;
}

void HttpOrigin::allowSeeking(bool must)
{
    // Before the lock, which moveTo() takes itself.
    moveTo(0, SEEK_SET);
    const Lock lock(m_mutex);
    m_mustSeek = must;
    // A null seek also tells hasJumped() and the trimming in receive() that the reader goes
    // straight through.
    seek = nullptr;
    bounds = nullptr;
    if (!m_response.length || !(must || m_judge.knowsRanges()))
        return;
    seek = [](bfile_io_read *self, off_t offset, int whence) {
        return static_cast<HttpOrigin *>(self)->moveTo(offset, whence);
    };
    bounds = [](bfile_io_read *self, off_t *first, off_t *last) {
        *first = 0;
        *last = off_t(*static_cast<HttpOrigin *>(self)->size());
        return 0;
    };
}

void HttpOrigin::rewind()
{
    moveTo(0, SEEK_SET);
    const Lock lock(m_mutex);
    m_isProbed = true;
    hopeAnew();
}

void HttpOrigin::skipToPresent()
{
    const Lock lock(m_mutex);
    if (!m_response.length)
        m_position = m_received;
    m_changed.notify_all();
}

void HttpOrigin::report(B_PlaybackIpStatus &status) const
{
    const Lock lock(m_mutex);
    // The first missing byte may lie before the reader, after a jump into the middle of an absent
    // block. The clamp makes that a depth of 0 instead of a wrapped number.
    status.curBufferDepth =
        std::clamp(m_cache.firstMissing(m_position), m_position, m_position + readAhead) - m_position;
    status.maxBufferDepth = readAhead;
    status.totalConsumed = m_received;
    status.numRecvTimeouts = m_failures;
    status.serverClosed = hasEnded();
    status.failure = m_judge.failure();
    status.cannotSeek = !m_judge.knowsRanges();
}

void HttpOrigin::close()
{
    const Lock lock(m_mutex);
    // This doesn't wait for the thread to finish; the destructor does.
    m_closed = m_interrupted = true;
    m_client.wake();
    m_changed.notify_all();
}

ssize_t HttpOrigin::readBytes(char *buffer, size_t size)
{
    const Lock lock(m_mutex);
    const size_t count = m_closed ? 0 : m_cache.read(m_position, buffer, size);
    // Cached bytes are served even after a failure. With none left, Failed has to be tested before
    // hasEnded(), which is true for it too.
    if (count == 0)
        return m_verdict == ServerJudge::Failed ? -1 : hasEnded() ? 0 : BFILE_ERROR_NO_DATA;
    m_position += count;
    m_lastHope = Clock::now();
    m_changed.notify_all();
    return ssize_t(count);
}

off_t HttpOrigin::moveTo(off_t offset, int whence)
{
    const Lock lock(m_mutex);
    const uint64_t target = uint64_t(offset) + (whence == SEEK_CUR   ? m_position
                                                : whence == SEEK_END ? m_judge.size().value_or(0)
                                                                     : 0);
    if (off_t(target) < 0)
        return -1;
    const auto place = [this] { return std::pair(m_cache.firstMissing(m_position), hasJumped()); };
    const auto before = place();
    m_position = target;
    // The download is disturbed only if the jump changes what is needed next. With everything up
    // to 1 MiB there, a jump from 0 to 500000 finds the same first gap and lacks nothing before
    // it, so the download just goes on.
    if (place() != before)
        hopeAnew();
    return off_t(target);
}

/// The reader will get no more than is there.
bool HttpOrigin::hasEnded() const
{
    return m_closed || m_verdict == ServerJudge::End || m_verdict == ServerJudge::Failed ||
           std::max(m_position, m_cache.firstMissing(m_position)) >= m_judge.size().value_or(UINT64_MAX);
}

ServerJudge::Reader HttpOrigin::reader() const
{
    const bool hasData = m_cache.firstMissing(m_position) > m_position;
    return {m_downloadAt, hasJumped() && !m_mustSeek,
            std::chrono::ceil<std::chrono::milliseconds>(hasData ? 0s : Clock::now() - m_lastHope)};
}

/// What a file's reader wants now may be had, whatever was before.
void HttpOrigin::hopeAnew()
{
    if (!m_response.length)
        return;
    // A running download keeps its Wait, so that work() may still use it for a short hop; End and
    // Failed are lifted.
    if (m_verdict != ServerJudge::Wait)
        m_verdict = ServerJudge::Ask;
    m_judge.hopeAnew();
    m_lastHope = Clock::now();
    m_interrupted = true;
    m_client.wake();
    m_changed.notify_all();
}

void HttpOrigin::work()
{
    Lock lock(m_mutex);
    while (!m_closed) {
        m_interrupted = false;
        const uint64_t wanted = m_cache.firstMissing(m_position);
        // With the download at 1000000 and 1200000 wanted, the 200000 bytes between are less than
        // the hop of 262144 and are read through. Without ranges any distance forward is read
        // through. Going back takes a new request in either case.
        const bool isOnItsWay = m_verdict == ServerJudge::Wait && m_downloadAt <= wanted &&
                                (wanted - m_downloadAt <= shortHop || !m_judge.knowsRanges());
        if (hasEnded() || wanted >= m_position + readAhead)
            m_changed.wait(lock);
        else if (isOnItsWay)
            receive(lock, wanted);
        else
            ask(lock, wanted);
    }
}

void HttpOrigin::ask(Lock &lock, uint64_t wanted)
{
    const ServerJudge::Request request = m_judge.request();
    m_client.setPatience(request.patience);
    // The earlier download ends here. If this request is interrupted, Ask remains and work() makes
    // another for the reader's new place.
    m_verdict = ServerJudge::Ask;
    m_downloadAt = wanted;
    lock.unlock();
    const bool succeeded = m_client.get(m_url, {wanted, {}, request.isForPart});
    lock.lock();
    if (m_interrupted)
        return;

    const bool isFirst = !m_judge.hasAnswered();
    if (isFirst)
        m_response = m_client.response();
    if (!succeeded)
        return judgeStop(lock);
    m_verdict = m_judge.answered(m_client.response(), reader());
    // Whether there is a length later tells a file from a live stream, so the judge's finding
    // replaces the header's.
    if (isFirst)
        m_response.length = m_judge.size();
    if (m_verdict == ServerJudge::Failed)
        nexus::logFailure("the server has promised ranges and knows none");
    m_changed.notify_all();
}

void HttpOrigin::receive(Lock &lock, uint64_t wanted)
{
    m_client.setPatience(m_judge.request().patience);
    lock.unlock();
    const std::string bytes = m_client.receive();
    lock.lock();
    if (bytes.empty()) {
        // Empty bytes may also mean an interruption, or nothing so far from a running transfer;
        // then work() simply comes round again.
        if (!m_interrupted && !m_client.isRunning())
            judgeStop(lock);
        return;
    }

    m_cache.store(m_downloadAt, bytes);
    // What lies behind the reader of a stream is of use only until the probe is done.
    m_cache.trim(m_isProbed && !seek ? 0 : cacheSize, m_position,
                 std::max(m_position, wanted) + bytes.size());
    m_downloadAt += bytes.size();
    m_received += bytes.size();
    m_judge.hopeAnew();
    m_lastHope = Clock::now();
    m_changed.notify_all();
}

void HttpOrigin::judgeStop(Lock &lock)
{
    if (m_client.failure() != StreamFailure::None) {
        nexus::logFailure(m_client.failureText());
        ++m_failures;
    }
    m_verdict = m_judge.stopped(m_client.response(), m_client.failure(), m_client.wasSilent(), reader());
    m_changed.notify_all();
    // The pause gives up the lock, so reads go on meanwhile, and close() or a file's reader in
    // need of other bytes cuts it short.
    if (m_verdict == ServerJudge::Ask)
        m_changed.wait_for(lock, m_judge.pause(), [this] { return m_interrupted.load(); });
}

} // namespace velmo::playbackip
