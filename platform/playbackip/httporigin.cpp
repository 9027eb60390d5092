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
/// How long a reader that has nothing is kept hoping.
constexpr auto lastWait = 10s;
/// So many answers without a byte mean that there is none.
constexpr int mostEmptyAnswers = 3;
/// What is cut off of a live stream can't be asked for again.
constexpr auto patienceWithLiveStream = 20s;
constexpr auto patienceWithFile = 4s;
/// Twice as long the second time. Some servers have to wake a disk first, or to convert the film.
constexpr auto patienceWithFirstAnswer = 10s;

} // namespace

HttpOrigin::HttpOrigin(HttpClient::Settings settings)
    : m_client(std::move(settings), [this] { return m_interrupted.load(); })
{
    m_client.setPatience(patienceWithFirstAnswer);
}

HttpOrigin::~HttpOrigin()
{
    HttpOrigin::close();
    if (m_thread.joinable())
        m_thread.join();
}

bool HttpOrigin::open(const std::string &url)
{
    const bool answered = m_client.get(url, 0) || (m_client.isWorthAskingAgain() && m_client.get(url, 0));
    const Lock lock(m_mutex);
    m_url = url;
    m_response = m_client.response();
    if (!answered) {
        m_failure = m_client.failure();
        if (!m_closed)
            nexus::logFailure(m_client.failureText());
        return false;
    }
    if (m_response.total)
        m_response.length = m_response.total;
    // Radio servers that name a length mean none by it.
    if (!m_response.header("icy-name").empty())
        m_response.length.reset();
    m_client.setPatience(m_response.length ? patienceWithFile : patienceWithLiveStream);
    m_size = m_response.length;
    m_knowsRanges = m_response.status == 206 || m_response.header("Accept-Ranges") == "bytes";
    m_isSizeGuessed = !m_knowsRanges;
    hopeAnew();
    m_thread = nexus::startThread("ip download", [this] { work(); });
    return true;
}

std::string HttpOrigin::head(size_t size)
{
    Lock lock(m_mutex);
    m_changed.wait(lock, [&] { return m_cache.firstMissing(0) >= size || hasEnded(); });
    std::string bytes(size, '\0');
    bytes.resize(m_cache.read(0, bytes.data(), size));
    return bytes;
}

void HttpOrigin::allowSeeking(bool allowed)
{
    moveTo(0, SEEK_SET);
    const Lock lock(m_mutex);
    m_skipsThrough = !m_knowsRanges;
    seek = nullptr;
    bounds = nullptr;
    if (!allowed)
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

bool HttpOrigin::knowsRanges() const
{
    const Lock lock(m_mutex);
    return m_knowsRanges;
}

std::optional<uint64_t> HttpOrigin::size() const
{
    const Lock lock(m_mutex);
    return m_size;
}

void HttpOrigin::rewind()
{
    moveTo(0, SEEK_SET);
    const Lock lock(m_mutex);
    m_rewound = true;
    if (!m_emptyAt)
        return;
    m_size = m_response.length;
    hopeAnew();
    m_changed.notify_all();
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
    status.curBufferDepth =
        std::clamp(m_cache.firstMissing(m_position), m_position, m_position + readAhead) - m_position;
    status.maxBufferDepth = readAhead;
    status.totalConsumed = m_received;
    status.numRecvTimeouts = m_failures;
    status.serverClosed = hasEnded();
    status.failure = m_failure;
    status.cannotSeek = !m_knowsRanges;
}

void HttpOrigin::close()
{
    const Lock lock(m_mutex);
    m_closed = m_interrupted = true;
    m_client.wake();
    m_changed.notify_all();
}

ssize_t HttpOrigin::readBytes(char *buffer, size_t size)
{
    const Lock lock(m_mutex);
    const size_t count = m_closed ? 0 : m_cache.read(m_position, buffer, size);
    if (count == 0)
        return m_failure != StreamFailure::None ? -1 : hasEnded() ? 0 : BFILE_ERROR_NO_DATA;
    m_position += count;
    m_changed.notify_all();
    return ssize_t(count);
}

off_t HttpOrigin::moveTo(off_t offset, int whence)
{
    const Lock lock(m_mutex);
    const uint64_t target = uint64_t(offset) + (whence == SEEK_CUR   ? m_position
                                                : whence == SEEK_END ? m_size.value_or(0)
                                                                     : 0);
    if (off_t(target) < 0)
        return -1;
    const auto place = [this] { return std::pair(m_cache.firstMissing(m_position), hasJumped()); };
    const auto before = place();
    m_position = target;
    if (m_response.length && place() != before) {
        m_interrupted = true;
        m_client.wake();
        hopeAnew();
        m_changed.notify_all();
    }
    return off_t(target);
}

/// The reader will get no more than is there.
bool HttpOrigin::hasEnded() const
{
    return m_closed || m_failure != StreamFailure::None ||
           (m_size && std::max(m_position, m_cache.firstMissing(m_position)) >= *m_size);
}

void HttpOrigin::hopeAnew()
{
    m_failure = StreamFailure::None;
    m_failuresInARow = 0;
    m_lastHope = Clock::now();
}

void HttpOrigin::work()
{
    Lock lock(m_mutex);
    while (!m_closed) {
        m_interrupted = false;
        const uint64_t wanted = m_cache.firstMissing(m_position);
        if (hasEnded() || wanted >= m_position + readAhead) {
            m_changed.wait(lock);
            m_lastHope = Clock::now();
        } else {
            download(lock, wanted);
            m_changed.notify_all();
        }
    }
}

void HttpOrigin::download(Lock &lock, uint64_t wanted)
{
    const bool isOnItsWay = m_client.isRunning() && m_downloadAt <= wanted &&
                            (wanted - m_downloadAt <= shortHop || !m_knowsRanges);
    if ((m_response.length || m_failuresInARow > 0) && !isOnItsWay && !ask(lock, wanted))
        return;
    lock.unlock();
    const std::string bytes = m_client.receive();
    lock.lock();

    m_cache.store(m_downloadAt, bytes);
    // What lies behind the reader of a stream is of use only until the probe is done.
    m_cache.trim(m_rewound && !seek ? 0 : cacheSize, m_position, std::max(m_position, wanted) + bytes.size());
    m_downloadAt += bytes.size();
    m_received += bytes.size();

    if (!bytes.empty())
        hopeAnew();
    else if (!m_interrupted && !m_client.isRunning() && !hasEnded())
        noteFailure(lock);
}

/// False when the reader has jumped, and the server sends nothing but the whole against its promise.
bool HttpOrigin::ask(Lock &lock, uint64_t wanted)
{
    // Where a redirect has led to may have expired.
    const std::string &url = m_failuresInARow % 2 == 0 ? m_response.url : m_url;
    lock.unlock();
    m_client.get(url, m_downloadAt = wanted);
    lock.lock();

    const HttpClient::Response &answer = m_client.response();
    if (answer.total)
        m_size = answer.total;
    if (answer.status != 200 || wanted == 0)
        return true;
    m_knowsRanges = false;
    m_isSizeGuessed = true;
    if (m_response.length && (m_skipsThrough || !hasJumped()))
        return true;
    nexus::logFailure("the server has promised ranges and knows none");
    m_failure = m_response.length ? StreamFailure::ServerFault : StreamFailure::BrokenOff;
    return false;
}

void HttpOrigin::noteFailure(Lock &lock)
{
    const StreamFailure failure = m_client.failure();
    if (failure != StreamFailure::None) {
        nexus::logFailure(m_client.failureText());
        ++m_failures;
    }
    if (!m_response.length && (failure == StreamFailure::None || !m_knowsRanges)) {
        m_size = m_downloadAt;
        m_failure = failure;
        return;
    }

    ++m_failuresInARow;
    const bool isAwaited = m_cache.firstMissing(m_position) <= m_position;
    // In the middle of a film, that would be a server in trouble.
    const bool mayBeEnd =
        hasJumped() || m_isSizeGuessed || !m_rewound || m_emptyAt.value_or(0) == m_downloadAt;
    const bool hasNothingHere =
        mayBeEnd && m_client.response().status / 100 == 2 && m_failuresInARow >= mostEmptyAnswers;
    if (!isAwaited)
        m_lastHope = Clock::now();
    if (!isAwaited || m_client.isWorthAskingAgain() ||
        (!hasNothingHere && Clock::now() - m_lastHope < lastWait)) {
        m_changed.wait_for(lock, std::min(m_failuresInARow, 10) * 100ms,
                           [this] { return m_interrupted.load(); });
    } else if (hasNothingHere && !hasJumped() && (m_isSizeGuessed || !m_rewound)) {
        m_size = m_downloadAt;
        if (!m_isSizeGuessed)
            m_emptyAt = m_downloadAt;
    } else {
        m_isSizeGuessed |= hasNothingHere && hasJumped();
        const bool stillAnswers = m_client.response().status / 100 == 2 && !m_client.wasSilent();
        m_failure = stillAnswers ? StreamFailure::EndsEarly : failure;
    }
}

} // namespace velmo::playbackip
