#pragma once

#include "hlsfile.h"

namespace velmo {

/// An HlsFile as a player reads it: without ever waiting, and with what the probe has read given again.
/// Used by one thread at a time.
class HlsReader {
public:
    explicit HlsReader(HlsFile &file) : m_file(file) {}

    /// 0 at the end, be it a failure, and where the probe has read enough; nothing when no data is there yet.
    std::optional<size_t> read(void *buffer, size_t size);
    /// Back to the first byte. With `forGood` nothing is kept for another time.
    void rewind(bool forGood);
    /// As HlsFile::seekToTime(), in milliseconds.
    bool seek(uint32_t position);

private:
    HlsFile &m_file;
    std::string m_kept;
    size_t m_replayed = 0;
    bool m_keeping = true;
};

} // namespace velmo
