#pragma once

#include <playbackip/playbackip.h>

namespace velmo::playbackip {

/// Where a session's bytes come from. One thread at a time reads and moves it, and never has to wait;
/// report() and close() may come from any.
class Origin : public bfile_io_read {
public:
    Origin(const Origin &) = delete;
    virtual ~Origin() = default;

    /// After the probe: back to the first byte.
    virtual void rewind() = 0;
    virtual bool canSeekByTime() const { return false; }
    /// As NEXUS_FilePlay::seekTime.
    virtual uint32_t seekTime(uint32_t position) { return position; }
    /// Drops what has piled up of a live stream.
    virtual void skipToPresent() {}

    /// Fills in the buffer, the counts, serverClosed and the failure.
    virtual void report(B_PlaybackIpStatus &status) const = 0;
    /// Ends its opening too. Reads answer 0 from now on.
    virtual void close() = 0;

protected:
    Origin()
    {
        read = [](bfile_io_read *self, void *buffer, size_t size) {
            return static_cast<Origin *>(self)->readBytes(static_cast<char *>(buffer), size);
        };
    }

    /// As bfile_io_read::read.
    virtual ssize_t readBytes(char *buffer, size_t size) = 0;
};

} // namespace velmo::playbackip
