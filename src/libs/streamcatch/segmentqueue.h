#pragma once

#include "streamfailure.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>

namespace velmo::hls {

/// The segments that were read ahead, between the thread that downloads and the one that reads. Each seek
/// begins a new numbered run; what the downloader does for an earlier one has no effect, and doesn't wait.
class SegmentQueue {
public:
    using Run = unsigned;
    static constexpr size_t mostSegments = 15;
    static constexpr size_t mostBytes = 64 << 20;

    // For the reader: see HlsFile.
    int read(void *buffer, size_t size);
    int available() const;
    bool isAtEnd() const;
    StreamFailure failure() const;
    /// Drops all, for a new run.
    void restart();
    void close();

    // For the downloader.
    Run run() const;
    bool isCurrent(Run run) const;
    bool isClosed() const;
    /// The reader has little or nothing left.
    bool isLow() const;
    /// Waits for room.
    void beginSegment(Run run, bool resetMark);
    /// Waits while too many bytes are held.
    void append(Run run, std::string_view bytes);
    void endSegment(Run run);
    /// Nothing more comes in this run.
    void end(Run run, StreamFailure failure);
    /// Less long when the run ends.
    void rest(Run run, std::chrono::duration<double> time);

private:
    struct Buffer {
        std::string bytes;
        size_t taken = 0;
        bool complete = false;
        bool resetMark = false;

        size_t left() const { return bytes.size() - taken; }
    };

    size_t bytesLeft() const;
    void dropSpentBuffers();

    mutable std::mutex m_mutex;
    std::condition_variable m_changed;
    /// The last may still be downloading.
    std::deque<Buffer> m_buffers;
    Run m_run = 0;
    bool m_ended = false;
    bool m_closed = false;
    StreamFailure m_failure = StreamFailure::None;
};

} // namespace velmo::hls
