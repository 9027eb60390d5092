#include "hlsreader.h"

namespace velmo {

namespace {

/// A probe that has found no track by then finds none.
constexpr size_t mostKept = 16 << 20;

} // namespace

std::optional<size_t> HlsReader::read(void *buffer, size_t size)
{
    char *bytes = static_cast<char *>(buffer);
    if (m_replayed < m_kept.size()) {
        size = m_kept.copy(bytes, size, m_replayed);
        m_replayed += size;
        return size;
    }
    if (m_keeping && m_kept.size() >= mostKept)
        return 0;
    // A reset mark needs no care: the chip finds jumps in the time stamps by itself.
    while (size > 0 && m_file.getAvailableRead() > 0) {
        if (const int count = m_file.read(bytes, unsigned(size))) {
            if (m_keeping)
                m_replayed = m_kept.append(bytes, count).size();
            return count;
        }
    }
    return size == 0 || m_file.isEOF() ? std::optional<size_t>(0) : std::nullopt;
}

void HlsReader::rewind(bool forGood)
{
    m_replayed = 0;
    m_keeping = !forGood;
}

bool HlsReader::seek(uint32_t position)
{
    m_kept.clear();
    rewind(true);
    return m_file.seekToTime(int(position / 1000));
}

} // namespace velmo
