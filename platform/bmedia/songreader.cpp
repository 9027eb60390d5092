/*
 * Splits an Ogg stream into its songs and passes other streams through unchanged. read collects a
 * page's header, hands it out, then counts down the page's body in m_left. Where a new song begins
 * it answers 0, as at an end, and keeps that header until next lets it through. Apart from this,
 * areOfDifferentSongs compares a file's two ends.
 */
#include "songreader.h"

#include <algorithm>
#include <string_view>

namespace velmo::bmedia {

namespace {

constexpr std::string_view pageMark = "OggS";
/// Of a page's header. The last of these bytes tells how many more follow, the sizes of the page's parts.
constexpr size_t fixedSize = 27;

bool beginsTrack(const std::string &bytes, size_t page = 0)
{
    // Bit 2 of the flags marks the first page of a track.
    return bytes[page + 5] & 2;
}

std::string_view trackOf(const std::string &bytes, size_t page)
{
    return std::string_view(bytes).substr(page + 14, 4);
}

} // namespace

bool SongReader::areOfDifferentSongs(const std::string &front, const std::string &back)
{
    if (std::min(front.size(), back.size()) < fixedSize)
        return false;
    size_t page = front.find(pageMark);
    const size_t last = back.rfind(pageMark, back.size() - fixedSize);
    if (page == std::string::npos || last == std::string::npos)
        return false;
    const size_t end = front.size() - fixedSize;
    // A song's tracks all begin before its data, so the first other page ends the search.
    for (; page <= end && beginsTrack(front, page); page = front.find(pageMark, page + 1)) {
        if (trackOf(front, page) == trackOf(back, last))
            return false;
    }
    return true;
}

ssize_t SongReader::read(uint8_t *buffer, size_t size)
{
    if (m_left > 0) {
        const ssize_t count = m_source->read(m_source, buffer, std::min(size, m_left));
        // A failure or a lack of data leaves the count as it was.
        m_left -= size_t(std::max<ssize_t>(count, 0));
        return count;
    }

    if (const ssize_t result = readHeader(); result <= 0)
        return result;
    if (!isPage()) {
        m_left = SIZE_MAX;
    } else {
        // Several tracks may begin in a row within one song; only after data does a beginning mean
        // a new one.
        m_atNext = m_hasData && beginsTrack(m_header);
        if (m_atNext)
            return 0;
        m_hasData = !beginsTrack(m_header);
        m_isOgg = true;
        // Parts of 255, 255 and 10 bytes make a body of 520.
        for (size_t at = fixedSize; at < m_header.size(); ++at)
            m_left += uint8_t(m_header[at]);
    }
    // The buffer must hold a whole header, up to 282 bytes.
    const size_t count = m_header.copy(reinterpret_cast<char *>(buffer), size);
    m_header.clear();
    return ssize_t(count);
}

/// As bfile_io_read::read, until the header is whole.
ssize_t SongReader::readHeader()
{
    for (;;) {
        const size_t more = m_header.size() < fixedSize ? 0 : uint8_t(m_header[fixedSize - 1]);
        if (m_header.size() == fixedSize + more)
            return 1;
        char bytes[fixedSize + UINT8_MAX];
        const ssize_t count = m_source->read(m_source, bytes, fixedSize + more - m_header.size());
        // What has been collected stays for the next call.
        if (count <= 0)
            return count;
        m_header.append(bytes, size_t(count));

        if (!m_isOgg && !isPage())
            return 1;
        while (!isPage()) // It is damaged.
            m_header.erase(0, 1);
    }
}

bool SongReader::isPage() const
{
    // Compares only the bytes there are, so an empty or partial mark passes.
    return m_header.compare(0, pageMark.size(), pageMark, 0, std::min(m_header.size(), pageMark.size())) == 0;
}

bool SongReader::next()
{
    if (!m_atNext)
        return false;
    m_hasData = m_atNext = false;
    return true;
}

} // namespace velmo::bmedia
