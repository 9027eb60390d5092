/*
 * Adapts an HLS file and its reader to the Origin interface. Bytes and seeks go through m_reader,
 * while opening, closing and most status figures come from m_file, whose seconds become
 * milliseconds here.
 */
#pragma once

#include "core/log.h"
#include "origin.h"

#include <streamcatch/hlsreader.h>

#include <atomic>

namespace velmo::playbackip {

class HlsOrigin : public Origin {
public:
    bool open(const std::string &url, const std::string &userAgent)
    {
        m_file.m_userAgent = userAgent;
        return m_file.open(url);
    }
    /// Milliseconds.
    unsigned duration() const { return unsigned(m_file.exactTotalTime() * 1000); }
    uint32_t startTime() const { return uint32_t(m_file.startTime() * 1000); }

    void rewind() override { m_reader.rewind(true); }
    bool canSeekByTime() const override { return m_file.canSeek(); }
    // Answers with the start time as it is after the seek, not with the position asked for; a
    // failed seek gives 0.
    uint32_t seekTime(uint32_t position) override { return m_reader.seek(position) ? startTime() : 0; }
    void close() override { m_file.close(); }

    void report(B_PlaybackIpStatus &status) const override
    {
        status.duration = canSeekByTime() ? duration() : 0;
        if (const std::optional<double> newest = m_file.newestTime())
            status.newestPosition = uint32_t(*newest * 1000);
        status.curBufferDepth = m_file.getAvailableRead();
        // Raised to the current depth when that exceeds the queue's limit, so that the buffer is
        // never reported as more than full.
        status.maxBufferDepth = std::max(status.curBufferDepth, hls::SegmentQueue::mostBytes);
        status.totalConsumed = m_consumed;
        status.serverClosed = m_file.isEOF();
        status.failure = m_file.failure();
    }

private:
    static void logFailures(HlsMsgLevel level, const char *text)
    {
        if (level == HlsMsgFailure)
            nexus::logFailure(text);
    }

    ssize_t readBytes(char *buffer, size_t size) override
    {
        // No count becomes the error for missing data, which keeps it apart from a count of 0.
        const std::optional<size_t> count = m_reader.read(buffer, size);
        m_consumed += count.value_or(0);
        return count ? ssize_t(*count) : BFILE_ERROR_NO_DATA;
    }

    HlsFile m_file{logFailures};
    // Declared after m_file, which it is built on, and so destroyed before it.
    HlsReader m_reader{m_file};
    std::atomic<uint64_t> m_consumed{0};
};

} // namespace velmo::playbackip
