/*
 * Packs values of various widths into bytes and builds strings and whole sections from them. A
 * Writer remembers the free bits of its last byte between calls, so fields may straddle bytes, but
 * a block of bytes must start on a byte boundary. Parts with a length in front are written first
 * with a Writer of their own, since their size has to be known.
 */
#include "tables/writer.h"

#include <transport/section.h>

#include <algorithm>

namespace velmo::air {

namespace {

/// Enough for what has been through a JSON parser; beyond 16 bits a character becomes a question mark.
std::u16string toUtf16(const std::string &text)
{
    std::u16string units;
    for (size_t at = 0; at < text.size();) {
        const uint8_t lead = text[at++];
        const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0;
        // The bytes C3 A9 give C3 & 0x1F = 3, then 3 << 6 | 0x29 = 0xE9.
        uint32_t code = more ? lead & 0x3F >> more : lead;
        for (int i = 0; i < more && at < text.size(); ++i)
            code = code << 6 | (text[at++] & 0x3F);
        units += code > 0xFFFF ? u'?' : char16_t(code);
    }
    return units;
}

} // namespace

Writer &Writer::put(unsigned bits, uint64_t value)
{
    while (bits-- > 0) {
        if (m_freeBits == 0) {
            m_bytes.push_back(0);
            m_freeBits = 8;
        }
        // Bits of the value above the width are dropped. reserved(3).put(13, 0x100) gives the
        // bytes E1 00.
        m_bytes.back() |= (value >> bits & 1) << --m_freeBits;
    }
    return *this;
}

Writer &Writer::put(const Bytes &bytes)
{
    m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
    return *this;
}

Writer &Writer::language(const std::string &code)
{
    for (size_t i = 0; i < 3; ++i)
        put(8, i < code.size() ? code[i] : 0);
    return *this;
}

Writer &Writer::utf16(const std::string &text, size_t units)
{
    std::u16string filled = toUtf16(text);
    filled.resize(units);
    for (const char16_t unit : filled)
        put(16, unit);
    return *this;
}

Bytes multipleString(const std::string &text, const std::string &language, size_t room)
{
    constexpr size_t headerSize = 5;
    constexpr size_t segmentHeaderSize = 3;
    // Fits the length byte and is even, so a full segment holds whole 16-bit units.
    constexpr size_t longestSegment = 254;
    constexpr uint8_t latin1Mode = 0x00;
    constexpr uint8_t utf16Mode = 0x3F;

    const std::u16string units = toUtf16(text);
    const bool isWide = std::any_of(units.begin(), units.end(), [](char16_t unit) { return unit > 0xFF; });
    Writer segments;
    unsigned count = 0;
    // The 2 leaves space for one wide character, so each pass takes at least one unit and the loop
    // ends. 300 Latin-1 characters in a room of 255 give one segment of 247; the rest is cut.
    for (size_t at = 0; at < units.size() && headerSize + segments.size() + segmentHeaderSize + 2 <= room;
         ++count) {
        const size_t space =
            std::min(longestSegment, room - headerSize - segments.size() - segmentHeaderSize);
        Writer characters;
        while (at < units.size() && characters.size() + 1 + isWide <= space)
            characters.put(isWide ? 16 : 8, units[at++]);
        segments.put(8, 0).put(8, isWide ? utf16Mode : latin1Mode).counted(8, characters);
    }
    return count ? Writer().put(8, 1).language(language).put(8, count).put(segments) : Bytes();
}

Sections toSections(TableName name, const std::vector<Bytes> &bodies)
{
    const bool isPrivate = name.id >= 0x40;
    Sections sections;
    for (const Bytes &body : bodies) {
        Writer section;
        // The length counts what follows it: five bytes of header, the body and four of CRC.
        section.put(8, name.id).put(1, 1).put(1, isPrivate).reserved(2).put(12, 5 + body.size() + 4);
        section.put(16, name.extension).reserved(2).put(5, name.version).put(1, 1);
        section.put(8, sections.size()).put(8, bodies.size() - 1).put(body);
        const Bytes &bytes = section;
        // The CRC is computed before put appends it, so it covers all bytes from the table id on.
        sections.push_back(section.put(32, transport::crc32(bytes.data(), bytes.size())));
    }
    return sections;
}

} // namespace velmo::air
