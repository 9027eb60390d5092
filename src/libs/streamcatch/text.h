#pragma once

/// Reading the small texts of playlists, addresses and headers. Nothing here depends on the locale.

#include <charconv>
#include <optional>
#include <string_view>

namespace velmo::hls {

inline std::string_view trimmed(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view()
                              : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

/// Takes what stands before the separator, or else all, off the text; the separator goes too.
inline std::string_view takeUntil(std::string_view &text, char separator)
{
    const std::string_view taken = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

/// Takes the prefix off the text, if it is there.
inline bool takePrefix(std::string_view &text, std::string_view prefix)
{
    const bool found = text.substr(0, prefix.size()) == prefix;
    text.remove_prefix(found ? prefix.size() : 0);
    return found;
}

/// Nothing unless the whole text is a number from `least` to `most`.
template <typename Number>
std::optional<Number> toNumber(std::string_view text, Number least, Number most)
{
    text = trimmed(text);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const bool good = error == std::errc() && end == text.data() + text.size();
    return good && number >= least && number <= most ? std::optional(number) : std::nullopt;
}

} // namespace velmo::hls
