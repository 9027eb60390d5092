#pragma once

/// What crosses the bridge between the host and a web process.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace velmo::web {

/// A script's primitive value.
using Field = std::variant<std::monostate, bool, double, std::string>;
using Fields = std::vector<Field>;

struct Message {
    enum Kind : uint8_t {
        // From the web process.
        Hello,   ///< the number of its window
        Open,    ///< a new document: its origin, and whether it is the window's top one
        Close,   ///< the document is gone
        Request, ///< a name and arguments; the script stands still until the reply
        Done,    ///< the request's callback has returned
        // From the host.
        Reply,
        Callback, ///< to be run inside that request
        Notice    ///< to be run when no script is running
    };
    static constexpr size_t maxSize = 8 << 20;
    static constexpr size_t maxFields = 1 << 16;

    Kind kind = Hello;
    uint32_t document = 0;
    uint32_t request = 0;
    Fields fields;

    std::string encode() const;
    static std::optional<Message> decode(std::string_view bytes);
};

/// Takes fields in their order. One that is missing or of another type reads as empty, 0 or false.
class Arguments {
public:
    explicit Arguments(const Fields &fields) : m_fields(fields) {}

    bool atEnd() const { return m_next >= m_fields.size(); }
    const std::string &text() { return take<std::string>(); }
    bool flag() { return take<bool>(); }
    double number() { return take<double>(); }
    /// Cut to a size at which sums of a few don't overflow.
    int integer();

private:
    template <typename T>
    const T &take()
    {
        static const T none = {};
        const T *value = atEnd() ? nullptr : std::get_if<T>(&m_fields[m_next++]);
        return value ? *value : none;
    }

    const Fields &m_fields;
    size_t m_next = 0;
};

} // namespace velmo::web
