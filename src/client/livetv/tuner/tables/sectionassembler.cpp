/*
 * Rebuilds table sections from transport packets. push() reads a packet's header, finds its
 * payload and passes the bytes to fill(), which adds them to the open section and calls the
 * receiver once it is whole. Gathering begins only with a packet that starts a section.
 */
#include "sectionassembler.h"

#include <algorithm>
#include <utility>

namespace velmo {

namespace {

constexpr size_t headerSize = 3;
constexpr uint8_t stuffing = 0xFF;

/// As far as its first bytes tell.
size_t fullSize(const Section &section)
{
    return section.size() < headerSize ? headerSize : sectionSize(section.data());
}

} // namespace

void SectionAssembler::push(const uint8_t *packet)
{
    const bool damaged = packet[1] & 0x80;
    const bool startsSection = packet[1] & 0x40;
    const bool hasAdaptation = packet[3] & 0x20;
    const bool hasPayload = packet[3] & 0x10;
    const size_t payloadStart = hasAdaptation ? 5 + packet[4] : 4;
    if (damaged || !hasPayload || payloadStart >= packetSize)
        return;

    // A counter equal to the last marks a repeated packet, whose bytes would otherwise go in
    // twice; the initial -1 equals none.
    const int continuity = packet[3] & 0x0F;
    const bool repeated = std::exchange(m_continuity, continuity) == continuity;
    const uint8_t *at = packet + payloadStart;
    const uint8_t *const end = packet + packetSize;
    if (!startsSection) {
        if (!repeated && !m_section.empty())
            fill(at, end);
        return;
    }

    // The pointer counts the bytes that still belong to the previous section; it is cut to what
    // the packet holds.
    const ptrdiff_t pointer = *at++;
    const uint8_t *next = at + std::min(pointer, end - at);
    if (!m_section.empty())
        fill(at, next);
    m_section.clear();
    while (next < end && *next != stuffing)
        next = fill(next, end);
}

const uint8_t *SectionAssembler::fill(const uint8_t *from, const uint8_t *end)
{
    // The size is worked out anew each round: with a length field of 13, the first round takes the
    // 3 header bytes and the second 13 more, 16 in all.
    while (from < end && m_section.size() < fullSize(m_section)) {
        const size_t count = std::min(fullSize(m_section) - m_section.size(), size_t(end - from));
        m_section.insert(m_section.end(), from, from + count);
        from += count;
    }
    if (m_section.size() == fullSize(m_section)) {
        m_receiver(m_section);
        m_section.clear();
    }
    return from;
}

} // namespace velmo
