/*
 * Builds a script call around a text that is escaped one character at a time, so that quotes,
 * backslashes and line breaks can't end the string literal early.
 */
#include "scriptcall.h"

namespace velmo::browser {

namespace {

constexpr size_t longestScript = 999;
constexpr std::string_view ending = "');";

/// The first character of UTF-8 text.
std::string_view firstCharacter(std::string_view text)
{
    // Bytes of the form 10xxxxxx continue a UTF-8 character, so "é" (c3 a9) gives 2.
    size_t length = 1;
    while (length < text.size() && (text[length] & 0xc0) == 0x80)
        ++length;
    return text.substr(0, length);
}

std::string escaped(std::string_view character)
{
    // clang-format off
    switch (character[0]) {
    case '\\': return "\\\\";
    case '\'': return "\\'";
    case '\n': return "\\n";
    case '\r': return "\\r";
    default: return std::string(character);
    }
    // clang-format on
}

} // namespace

std::string scriptCall(std::string_view function, std::string_view text)
{
    std::string script = std::string(function) + "('";
    while (!text.empty()) {
        const std::string_view character = firstCharacter(text);
        const std::string piece = escaped(character);
        // Counts the escaped piece and the ending, so neither is ever split: function "f" leaves
        // 999 - 3 - 3 = 993 bytes.
        if (script.size() + piece.size() + ending.size() > longestScript)
            break;
        script += piece;
        text.remove_prefix(character.size());
    }
    return script.append(ending);
}

} // namespace velmo::browser
