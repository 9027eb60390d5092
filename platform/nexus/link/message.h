#pragma once

#include "core/filedescriptor.h"

#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <type_traits>

namespace velmo::nexus {

/// What crosses between the board and a process: a small record or a text, and maybe a file descriptor.
/// A record is a plain struct with a `static constexpr uint32_t tag`, unique in its service and not 0.
class Message {
public:
    static constexpr size_t maxSize = 16384;

    Message() = default;
    /// The descriptor is duplicated.
    template <class Record, class = decltype(Record::tag)>
    Message(const Record &record, int descriptor = -1)
        : Message(Record::tag, std::string(reinterpret_cast<const char *>(&record), sizeof record),
                  descriptor)
    {
        static_assert(std::is_trivially_copyable_v<Record> && sizeof record <= maxSize);
    }
    Message(uint32_t tag, std::string bytes, int descriptor = -1);

    /// Nothing when the message is something else.
    template <class Record>
    std::optional<Record> as() const
    {
        if (m_tag != Record::tag || m_bytes.size() != sizeof(Record))
            return std::nullopt;
        Record record;
        std::memcpy(static_cast<void *>(&record), m_bytes.data(), sizeof record);
        return record;
    }

    uint32_t tag() const { return m_tag; }
    const std::string &bytes() const { return m_bytes; }
    /// -1 when there is none; closed with the message.
    int descriptor() const { return m_descriptor.get(); }

private:
    friend class Socket;

    uint32_t m_tag = 0;
    std::string m_bytes;
    FileDescriptor m_descriptor;
};

} // namespace velmo::nexus
