#include "segmentqueue.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace velmo::hls {

int SegmentQueue::read(void *buffer, size_t size)
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_ended || bytesLeft() > 0; });
    if (m_buffers.empty() || std::exchange(m_buffers.front().resetMark, false))
        return 0;

    Buffer &oldest = m_buffers.front();
    size = oldest.bytes.copy(static_cast<char *>(buffer), size, oldest.taken);
    oldest.taken += size;
    if (oldest.taken > mostBytes / 4)
        oldest.bytes.erase(0, std::exchange(oldest.taken, 0));
    dropSpentBuffers();
    return int(size);
}

int SegmentQueue::available() const
{
    const std::lock_guard lock(m_mutex);
    if (m_buffers.empty())
        return 0;
    const size_t queued = std::max<size_t>(m_buffers.size() - !m_buffers.back().complete, 1);
    return int(std::min<size_t>(queued * m_buffers.front().left(), INT_MAX));
}

bool SegmentQueue::isAtEnd() const
{
    const std::lock_guard lock(m_mutex);
    return m_ended && bytesLeft() == 0;
}

StreamFailure SegmentQueue::failure() const
{
    const std::lock_guard lock(m_mutex);
    return m_failure;
}

void SegmentQueue::restart()
{
    const std::lock_guard lock(m_mutex);
    ++m_run;
    m_buffers.clear();
    m_ended = m_closed;
    m_failure = StreamFailure::None;
    m_changed.notify_all();
}

void SegmentQueue::close()
{
    const std::lock_guard lock(m_mutex);
    ++m_run;
    m_buffers.clear();
    m_ended = m_closed = true;
    m_changed.notify_all();
}

SegmentQueue::Run SegmentQueue::run() const
{
    const std::lock_guard lock(m_mutex);
    return m_run;
}

bool SegmentQueue::isCurrent(Run run) const
{
    const std::lock_guard lock(m_mutex);
    return run == m_run && !m_closed;
}

bool SegmentQueue::isClosed() const
{
    const std::lock_guard lock(m_mutex);
    return m_closed;
}

bool SegmentQueue::isLow() const
{
    const std::lock_guard lock(m_mutex);
    return m_buffers.size() <= 2;
}

void SegmentQueue::beginSegment(Run run, bool resetMark)
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [&] { return run != m_run || m_buffers.size() < mostSegments; });
    if (run == m_run && !m_closed)
        m_buffers.emplace_back().resetMark = resetMark;
}

void SegmentQueue::append(Run run, std::string_view bytes)
{
    std::unique_lock lock(m_mutex);
    if (run != m_run || m_closed)
        return;
    m_buffers.back().bytes += bytes;
    m_changed.notify_all();
    m_changed.wait(lock, [&] { return run != m_run || bytesLeft() < mostBytes; });
}

void SegmentQueue::endSegment(Run run)
{
    const std::lock_guard lock(m_mutex);
    if (run != m_run || m_closed)
        return;
    m_buffers.back().complete = true;
    if (m_buffers.back().left() == 0)
        m_buffers.pop_back();
}

void SegmentQueue::end(Run run, StreamFailure failure)
{
    const std::lock_guard lock(m_mutex);
    if (run != m_run || m_closed)
        return;
    m_ended = true;
    m_failure = failure;
    m_changed.notify_all();
}

void SegmentQueue::rest(Run run, std::chrono::duration<double> time)
{
    std::unique_lock lock(m_mutex);
    m_changed.wait_for(lock, time, [&] { return run != m_run || m_closed; });
}

size_t SegmentQueue::bytesLeft() const
{
    size_t sum = 0;
    for (const Buffer &buffer : m_buffers)
        sum += buffer.left();
    return sum;
}

void SegmentQueue::dropSpentBuffers()
{
    if (m_buffers.front().complete && m_buffers.front().left() == 0)
        m_buffers.pop_front();
    m_changed.notify_all();
}

} // namespace velmo::hls
