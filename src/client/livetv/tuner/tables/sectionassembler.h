#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

namespace velmo {

constexpr size_t packetSize = 188;
constexpr uint8_t syncByte = 0x47;

inline unsigned packetPid(const uint8_t *packet)
{
    return (packet[1] & 0x1Fu) << 8 | packet[2];
}

/// A whole section of a table, from its table id to its CRC.
using Section = std::vector<uint8_t>;

/// Of the section that begins with these three bytes.
inline size_t sectionSize(const uint8_t *header)
{
    return 3 + ((header[1] & 0x0Fu) << 8 | header[2]);
}

/// Puts the sections of one PID together from its transport packets, and never holds more than one. A section
/// that was cut short is dropped; one that has lost a packet in the middle is left to its CRC.
class SectionAssembler {
public:
    using Receiver = std::function<void(const Section &)>;

    explicit SectionAssembler(Receiver receiver) : m_receiver(std::move(receiver)) {}

    void push(const uint8_t *packet);

private:
    /// Takes what the open section still lacks, and hands it over when whole. Answers the first byte left.
    const uint8_t *fill(const uint8_t *from, const uint8_t *end);

    Receiver m_receiver;
    Section m_section;
    int m_continuity = -1;
};

} // namespace velmo
