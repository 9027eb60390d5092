#pragma once

/// The sections that tables are made of: gathering them from packets, and reading them within their bounds.

#include <transport/packet.h>

#include <functional>

namespace velmo::transport {

/// Over a whole section, with its last four bytes, it is 0.
uint32_t crc32(const uint8_t *data, size_t size);

/// Reads big-endian numbers from bytes that it doesn't own. Past their end it answers 0, and has failed for
/// good.
class Reader {
public:
    Reader() = default;
    Reader(const uint8_t *data, size_t size) : m_at(data), m_size(size) {}

    /// Of one to four bytes.
    uint32_t number(size_t bytes);
    /// The next bytes as a reader of their own; an empty, failed one when there are not so many.
    Reader take(size_t size);
    void skip(size_t size) { take(size); }

    const uint8_t *data() const { return m_at; }
    size_t size() const { return m_size; }
    bool failed() const { return m_failed; }

private:
    const uint8_t *m_at = nullptr;
    size_t m_size = 0;
    bool m_failed = false;
};

/// A section of the long form.
struct Section {
    /// Nothing unless the bytes begin with a whole section that is in force and has the right CRC.
    static std::optional<Section> parse(const uint8_t *data, size_t size);
    /// What the first three bytes say of the whole.
    static size_t statedSize(const uint8_t *data) { return 3 + ((data[1] & 0x0F) << 8 | data[2]); }

    uint8_t tableId = 0;
    uint16_t extension = 0;
    uint8_t version = 0;
    uint8_t number = 0;
    uint8_t lastNumber = 0;
    /// Between the header and the CRC.
    Reader body;
};

/// Puts the sections of one PID together. One that lacks a packet or has a wrong CRC is dropped.
class SectionGatherer {
public:
    using Receiver = std::function<void(const uint8_t *section, size_t size)>;

    void take(Packet packet, const Receiver &receiver);

private:
    void deliver(const Receiver &receiver);

    Bytes m_bytes;
    std::optional<unsigned> m_counter;
};

} // namespace velmo::transport
