#include <transport/section.h>

#include <array>
#include <utility>

namespace velmo::transport {

namespace {

constexpr size_t crcSize = 4;
constexpr uint8_t stuffing = 0xFF;

constexpr auto crcTable = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < table.size(); ++byte) {
        uint32_t crc = byte << 24;
        for (int bit = 0; bit < 8; ++bit)
            crc = crc << 1 ^ (crc >> 31 ? 0x04C11DB7 : 0);
        table[byte] = crc;
    }
    return table;
}();

bool isLongForm(const uint8_t *section)
{
    return section[1] & 0x80;
}

} // namespace

uint32_t crc32(const uint8_t *data, size_t size)
{
    uint32_t crc = 0xFFFFFFFF;
    for (size_t i = 0; i < size; ++i)
        crc = crc << 8 ^ crcTable[crc >> 24 ^ data[i]];
    return crc;
}

uint32_t Reader::number(size_t bytes)
{
    const Reader field = take(bytes);
    uint32_t number = 0;
    for (size_t i = 0; i < field.m_size; ++i)
        number = number << 8 | field.m_at[i];
    return number;
}

Reader Reader::take(size_t size)
{
    if (m_failed || size > m_size) {
        m_failed = true;
        m_size = 0;
        return *this;
    }
    m_size -= size;
    return {std::exchange(m_at, m_at + size), size};
}

std::optional<Section> Section::parse(const uint8_t *data, size_t size)
{
    constexpr size_t headerSize = 8;
    if (size < headerSize + crcSize || statedSize(data) > size)
        return std::nullopt;
    size = statedSize(data);
    const bool isInForce = data[5] & 1;
    if (size < headerSize + crcSize || !isLongForm(data) || !isInForce || crc32(data, size) != 0)
        return std::nullopt;

    Section section;
    section.tableId = data[0];
    section.extension = data[3] << 8 | data[4];
    section.version = data[5] >> 1 & 0x1F;
    section.number = data[6];
    section.lastNumber = data[7];
    section.body = {data + headerSize, size - headerSize - crcSize};
    return section;
}

void SectionGatherer::take(Packet packet, const Receiver &receiver)
{
    if (packet.isDamaged() || packet.isScrambled() || !packet.hasPayload())
        return;
    const std::optional<unsigned> previous = std::exchange(m_counter, packet.counter());
    if (previous == packet.counter() && !packet.beginsUnit())
        return;
    if (previous != (packet.counter() + 15) % 16)
        m_bytes.clear();

    Reader payload(packet.bytes + packet.payloadOffset(), packetSize - packet.payloadOffset());
    const Reader rest = payload.take(packet.beginsUnit() ? payload.number(1) : payload.size());
    if (!m_bytes.empty()) {
        m_bytes.insert(m_bytes.end(), rest.data(), rest.data() + rest.size());
        deliver(receiver);
    }
    if (packet.beginsUnit()) {
        m_bytes.assign(payload.data(), payload.data() + payload.size());
        deliver(receiver);
    }
}

void SectionGatherer::deliver(const Receiver &receiver)
{
    while (!m_bytes.empty()) {
        if (m_bytes[0] == stuffing)
            return m_bytes.clear();
        if (m_bytes.size() < 3 || m_bytes.size() < Section::statedSize(m_bytes.data()))
            return;
        const size_t size = Section::statedSize(m_bytes.data());
        if (!isLongForm(m_bytes.data()) || crc32(m_bytes.data(), size) == 0)
            receiver(m_bytes.data(), size);
        m_bytes.erase(m_bytes.begin(), m_bytes.begin() + ptrdiff_t(size));
    }
}

} // namespace velmo::transport
