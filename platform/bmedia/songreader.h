#pragma once

#include <bmedia/bfile.h>

#include <cstdint>
#include <string>

namespace velmo::bmedia {

/// Radio in Ogg, and a recording of it, is a chain of songs, each complete with headers, tracks and a time of
/// its own. This reads one after the other. Bytes that aren't Ogg pass as they are.
class SongReader {
public:
    static constexpr size_t largestPage = 65307;

    /// Of the first and the last bytes of an Ogg file, each enough for a page.
    static bool areOfDifferentSongs(const std::string &front, const std::string &back);

    explicit SongReader(bfile_io_read *source) : m_source(source) {}

    /// As bfile_io_read::read, but ends after each song. Needs room for 300 bytes.
    ssize_t read(uint8_t *buffer, size_t size);
    /// Goes on to the next song; false where none has begun.
    bool next();

private:
    ssize_t readHeader();
    /// As far as the header was read.
    bool isPage() const;

    bfile_io_read *const m_source;
    /// How much of the page at hand is left, and what was read of the next one's header.
    size_t m_left = 0;
    std::string m_header;
    bool m_isOgg = false;
    bool m_hasData = false;
    bool m_atNext = false;
};

} // namespace velmo::bmedia
