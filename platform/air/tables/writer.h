#pragma once

#include <transport/packet.h>

#include <string>

namespace velmo::air {

using transport::Bytes;

/// Writes the fields of a table, from the highest bit down. Texts are UTF-8.
class Writer {
public:
    Writer &put(unsigned bits, uint64_t value);
    /// Bits that are set.
    Writer &reserved(unsigned bits) { return put(bits, ~uint64_t()); }
    Writer &put(const Bytes &bytes);
    /// Their number in so many bits, then the bytes.
    Writer &counted(unsigned bits, const Bytes &bytes) { return put(bits, bytes.size()).put(bytes); }
    Writer &descriptor(uint8_t tag, const Bytes &content) { return put(8, tag).counted(8, content); }
    /// Three letters; zeros for none.
    Writer &language(const std::string &code);
    /// So many UTF-16 units, filled up with zeros.
    Writer &utf16(const std::string &text, size_t units);

    operator const Bytes &() const { return m_bytes; }
    size_t size() const { return m_bytes.size(); }

private:
    Bytes m_bytes;
    /// In the last byte.
    unsigned m_freeBits = 0;
};

/// A multiple string structure of ATSC A/65 with one string, cut so that it fits into `room` bytes; nothing
/// for an empty text.
Bytes multipleString(const std::string &text, const std::string &language, size_t room);

struct TableName {
    uint8_t id;
    uint16_t extension;
    uint8_t version;
};

using Sections = std::vector<Bytes>;

/// A section for each body, with header and CRC.
Sections toSections(TableName name, const std::vector<Bytes> &bodies);

} // namespace velmo::air
