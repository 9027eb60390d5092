/*
 * Turns messages into bytes and back: one byte of kind, four each of document and request, then
 * tagged fields up to the end, without a count. A message with the single text "ab" takes 9 + 1 +
 * 4 + 2 = 16 bytes. Numbers keep the machine's byte order, so both ends must run on the same kind
 * of machine.
 */
#include "base/message.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace velmo::web {

namespace {

// The values are part of the format, so both ends must agree on them. A bool is carried by its tag
// alone.
enum Tag : uint8_t { Nothing, False, True, Number, Text };

template <typename T>
void put(std::string &bytes, T value)
{
    bytes.append(reinterpret_cast<const char *>(&value), sizeof value);
}

template <typename T>
bool take(std::string_view &bytes, T &value)
{
    // On failure neither the view nor the value is changed.
    if (bytes.size() < sizeof value)
        return false;
    std::memcpy(&value, bytes.data(), sizeof value);
    bytes.remove_prefix(sizeof value);
    return true;
}

std::optional<Field> takeField(std::string_view &bytes)
{
    Tag tag = Nothing;
    take(bytes, tag);
    // An empty field is a valid result, unlike the nullopt at the end, which makes decode() refuse
    // the whole message.
    if (tag == Nothing)
        return Field();
    if (tag == False || tag == True)
        return tag == True;
    if (double number = 0; tag == Number && take(bytes, number))
        return number;
    // The size comes from the other end, so it is held against what is left before the text is cut
    // out.
    if (uint32_t size = 0; tag == Text && take(bytes, size) && size <= bytes.size()) {
        std::string text(bytes.substr(0, size));
        bytes.remove_prefix(size);
        return text;
    }
    return std::nullopt;
}

} // namespace

std::string Message::encode() const
{
    std::string bytes;
    put(bytes, kind);
    put(bytes, document);
    put(bytes, request);
    for (const Field &field : fields) {
        if (const auto *flag = std::get_if<bool>(&field)) {
            put(bytes, *flag ? True : False);
        } else if (const auto *number = std::get_if<double>(&field)) {
            put(bytes, Number);
            put(bytes, *number);
        } else if (const auto *text = std::get_if<std::string>(&field)) {
            put(bytes, Text);
            put(bytes, uint32_t(text->size()));
            bytes += *text;
        } else {
            put(bytes, Nothing);
        }
    }
    return bytes;
}

std::optional<Message> Message::decode(std::string_view bytes)
{
    Message message;
    if (!take(bytes, message.kind) || !take(bytes, message.document) || !take(bytes, message.request))
        return std::nullopt;
    while (!bytes.empty()) {
        std::optional<Field> field = takeField(bytes);
        // Checked before the field is added: 65536 fields pass, and one more refuses the message.
        if (!field || message.fields.size() == maxFields)
            return std::nullopt;
        message.fields.push_back(std::move(*field));
    }
    return message;
}

int Arguments::integer()
{
    // 268435456, of which seven still add up within an int.
    constexpr double limit = 1 << 28;
    const double value = number();
    // clamp() would let NaN through, and its conversion to int is undefined.
    return std::isnan(value) ? 0 : int(std::clamp(value, -limit, limit));
}

} // namespace velmo::web
