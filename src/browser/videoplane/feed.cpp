/*
 * Turns blocking reads into requests to the engine. A read that finds too little in its window
 * reports that it wants data, together with its reader; the engine asks needData which bytes those
 * are and hands them to write, which fills the window and wakes the read. m_dataRequested marks
 * the open request, which both readers share, and m_changed is notified when it ends, when bytes
 * arrive and on cancelling. Failure and cancelling are permanent, as nothing resets them.
 */
#include "feed.h"

#include "trace.h"

#include <browserengine/videobackend.h>

#include <algorithm>

namespace velmo::videoplane {

namespace {

constexpr int32_t ProbeCapacity = 800000;
constexpr std::chrono::milliseconds LongestRead(200);

} // namespace

// The handle given out is the bfile_io_read base, which the rb_ functions cast back to the Reader
// to find its feed and window.
Feed::Reader::Reader(Feed &feed, StreamWindow buffer)
    : bfile_io_read{rb_read, rb_seek, rb_bounds}, feed(feed), buffer(std::move(buffer))
{
}

Feed::Feed(int64_t totalSize, Report report)
    : m_report(std::move(report)), m_data(*this, {totalSize, ProbeCapacity}), m_index(*this, {0, 1})
{
    // Reads of the index are served from its window alone and never ask the engine; loadIndex
    // fills it beforehand.
    m_index.complete = true;
}

bfile_io_read *Feed::playbackReader(int32_t capacity)
{
    const Lock lock(m_mutex);
    // Bytes for a request of the old window may still arrive. write drops them if their offset
    // isn't the new window's end.
    m_data.buffer = StreamWindow(m_data.buffer.totalSize(), capacity);
    m_data.synchronous = false;
    return &m_data;
}

bfile_io_read *Feed::loadIndex(int64_t offset, int32_t size)
{
    Lock lock(m_mutex);
    const auto isIdle = [this] { return !m_dataRequested || m_cancelled; };
    // A request for the stream's data may still be open, and request would do nothing until it has
    // ended.
    m_changed.wait(lock, isIdle);
    // The total size is set to where the index ends, so the window holds just the index: offset
    // 5000000 and size 300000 give a total of 5300000 and a capacity of 300000.
    m_index.buffer = StreamWindow(offset + size, size);
    m_index.buffer.seek(offset, SEEK_SET);
    if (!m_failed && !m_cancelled)
        request(m_index, lock);
    m_changed.wait(lock, isIdle);
    // An index that arrived only in part is refused, for instance when the engine ended the stream
    // early.
    return m_index.buffer.isComplete() && !m_cancelled ? &m_index : nullptr;
}

int Feed::needData(void *handle, int64_t *offset, int32_t *size)
{
    const Lock lock(m_mutex);
    const Reader *reader = find(handle);
    // The request has to be closed here as well, or no later one could be made and loadIndex would
    // go on waiting.
    if (!reader || reader->buffer.freeSpace() == 0) {
        endRequest();
        return -1;
    }
    *offset = reader->buffer.end();
    *size = int32_t(reader->buffer.freeSpace());
    return 0;
}

int Feed::write(void *handle, const void *data, int32_t size, int64_t offset, int status, int *more)
{
    Lock lock(m_mutex);
    *more = 0;
    Reader *reader = find(handle);
    if (!reader || status == VIDEO_WRITE_FAILED) {
        // Bytes that are already in a window can still be read after this.
        m_failed = true;
        endRequest();
        lock.unlock();
        TRACE("ERROR: Loading failed!");
        m_report(VIDEO_STATE_ERROR, nullptr);
        return -1;
    }

    const char *complaint = nullptr;
    if (status != VIDEO_WRITE_ENDED && offset != reader->buffer.end()) {
        // The reader has moved since; its next read asks for the right bytes.
        complaint = "ERROR: Write at unexpected offset!";
    } else if (status != VIDEO_WRITE_ENDED) {
        // A negative size would turn into a huge one as size_t, so it counts as empty.
        const std::string_view bytes(static_cast<const char *>(data), size_t(std::max(size, 0)));
        if (reader->buffer.write(bytes) < bytes.size())
            complaint = "ERROR: Could not write all data, wrong size requested?";
        *more = reader->buffer.freeSpace() > 0;
    }
    // The request stays open while the window has room. After an unexpected offset or the end of
    // the data it is closed, and a read that still waits wakes up and asks anew.
    m_dataRequested = *more;
    m_changed.notify_all();
    lock.unlock();
    if (complaint)
        TRACE("%s", complaint);
    return 0;
}

void Feed::cancel()
{
    const Lock lock(m_mutex);
    m_cancelled = true;
    m_changed.notify_all();
}

bool Feed::pause(std::chrono::milliseconds time)
{
    Lock lock(m_mutex);
    // Arriving data also notifies m_changed, but the condition lets the sleep go on until the time
    // is up or the feed is cancelled.
    return !m_changed.wait_for(lock, time, [this] { return isCancelled(); });
}

ssize_t Feed::rb_read(bfile_io_read *handle, void *destination, size_t length)
{
    auto &reader = *static_cast<Reader *>(handle);
    return reader.feed.read(reader, static_cast<char *>(destination), length);
}

off_t Feed::rb_seek(bfile_io_read *handle, off_t offset, int whence)
{
    auto &reader = *static_cast<Reader *>(handle);
    const Lock lock(reader.feed.m_mutex);
    reader.buffer.seek(offset, whence);
    return reader.buffer.position();
}

int Feed::rb_bounds(bfile_io_read *handle, off_t *first, off_t *last)
{
    auto &reader = *static_cast<Reader *>(handle);
    const Lock lock(reader.feed.m_mutex);
    *first = 0;
    *last = reader.buffer.totalSize();
    return 0;
}

ssize_t Feed::read(Reader &reader, char *destination, size_t length)
{
    Lock lock(m_mutex);
    StreamWindow &buffer = reader.buffer;
    const auto isAtEnd = [&] { return buffer.position() >= buffer.totalSize(); };
    const auto mustWait = [&] {
        // A read longer than the window could never be satisfied in full, so it waits for a full
        // window at most: 1000000 bytes from a window of 800000 wait for 800000.
        return buffer.unread() < std::min(length, buffer.capacity()) && !buffer.isComplete() && !isAtEnd() &&
               !reader.complete && !m_failed && !m_cancelled;
    };
    const auto deadline = std::chrono::steady_clock::now() + LongestRead;
    while (mustWait() && (reader.synchronous || std::chrono::steady_clock::now() < deadline)) {
        request(reader, lock);
        // Also ends when the request was closed with too little data, so that the loop can make
        // the next one.
        m_changed.wait_for(lock, LongestRead, [&] { return !mustWait() || !m_dataRequested; });
    }

    if (m_cancelled)
        return -1;
    if (isAtEnd() || length == 0)
        return 0;
    const size_t count = buffer.read(destination, length);
    // Nothing was read: -1 when nothing more will come, otherwise the code that asks the caller to
    // try again. A read that gets some bytes returns that smaller count.
    if (count == 0)
        return reader.complete || m_failed ? -1 : BFILE_ERROR_NO_DATA;
    // Asks ahead once more than half of the window is free, so a window of 2000000 is refilled
    // from 1000001 free bytes on and not after each small read.
    if (!reader.complete && !m_failed && !buffer.isComplete() && buffer.freeSpace() > buffer.capacity() / 2)
        request(reader, lock);
    return ssize_t(count);
}

void Feed::request(Reader &reader, Lock &lock)
{
    if (m_dataRequested)
        return;
    // Set before unlocking, so that another thread doesn't report a second request. Callers must
    // look at the state again afterwards, as it may have changed while the lock was open.
    m_dataRequested = true;
    lock.unlock();
    m_report(VIDEO_STATE_WANTS_DATA, static_cast<bfile_io_read *>(&reader));
    lock.lock();
}

void Feed::endRequest()
{
    m_dataRequested = false;
    m_changed.notify_all();
}

Feed::Reader *Feed::find(void *handle)
{
    for (Reader *reader : {&m_data, &m_index}) {
        if (handle == static_cast<bfile_io_read *>(reader))
            return reader;
    }
    return nullptr;
}

} // namespace velmo::videoplane
