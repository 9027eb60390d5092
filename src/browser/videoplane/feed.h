#pragma once

#include <bmedia/bfile.h>
#include <streamwindow/streamwindow.h>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>

namespace velmo::videoplane {

/// Joins the engine, which pushes a stream's bytes when it is asked, to the probe and the playback, which
/// pull them through readers. One request to the engine is open at a time.
///
/// Owned by an instance. The engine's thread calls needData, write and cancel; the readers are used on the
/// set-up thread and on the playback's. One mutex guards all, and is never held while the engine is told.
class Feed {
public:
    /// Takes a VideoState and, with a request, its reader.
    using Report = std::function<void(int state, void *reader)>;

    Feed(int64_t totalSize, Report report);
    int64_t totalSize() const { return m_data.buffer.totalSize(); }

    /// A read of it waits until there is data, which the probe needs.
    bfile_io_read *probeReader() { return &m_data; }
    /// Starts anew with an empty window. From now on a read gives up after a while and asks to be tried
    /// again.
    bfile_io_read *playbackReader(int32_t capacity);
    /// Waits until these bytes are there, for a reader of their own. Null when they don't come.
    bfile_io_read *loadIndex(int64_t offset, int32_t size);

    int needData(void *reader, int64_t *offset, int32_t *size);
    int write(void *reader, const void *data, int32_t size, int64_t offset, int status, int *more);
    /// Every read fails from now on, also one that waits.
    void cancel();
    bool isCancelled() const { return m_cancelled; }
    /// Sleeps; false as soon as it is cancelled.
    bool pause(std::chrono::milliseconds time);

private:
    using Lock = std::unique_lock<std::mutex>;
    struct Reader : bfile_io_read {
        Reader(Feed &feed, StreamWindow buffer);

        Feed &feed;
        StreamWindow buffer;
        /// All that it will ever get is in its buffer.
        bool complete = false;
        bool synchronous = true;
    };

    static ssize_t rb_read(bfile_io_read *reader, void *destination, size_t length);
    static off_t rb_seek(bfile_io_read *reader, off_t offset, int whence);
    static int rb_bounds(bfile_io_read *reader, off_t *first, off_t *last);

    ssize_t read(Reader &reader, char *destination, size_t length);
    /// Unless a request is open.
    void request(Reader &reader, Lock &lock);
    void endRequest();
    /// Null when it is neither of the two.
    Reader *find(void *reader);

    const Report m_report;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    Reader m_data;
    Reader m_index;
    bool m_dataRequested = false;
    bool m_failed = false;
    std::atomic<bool> m_cancelled = false;
};

} // namespace velmo::videoplane
