#include "words.h"

#include <algorithm>

namespace velmo::music {

namespace {

/// For U+00C0 to U+00DF, and again for their small forms.
constexpr char plainLetters[] = "aaaaaaaceeeeiiiidnooooo ouuuuyts";

/// A letter too many, too few or wrong, or two swapped.
bool isOneSlipApart(std::string_view a, std::string_view b)
{
    while (!a.empty() && !b.empty() && a.front() == b.front())
        a.remove_prefix(1), b.remove_prefix(1);
    while (!a.empty() && !b.empty() && a.back() == b.back())
        a.remove_suffix(1), b.remove_suffix(1);
    return (a.size() <= 1 && b.size() <= 1) ||
           (a.size() == 2 && b.size() == 2 && a[0] == b[1] && a[1] == b[0]);
}

} // namespace

Words wordsOf(const std::string &text)
{
    Words words(1);
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned char letter = text[i];
        if (letter == 0xc3 && i + 1 < text.size())
            letter = plainLetters[text[++i] & 31];
        if (letter >= 0x80 || isalnum(letter))
            words.back() += char(tolower(letter));
        else if (letter != '\'' && !words.back().empty())
            words.emplace_back();
    }
    if (words.back().empty())
        words.pop_back();
    return words;
}

bool matches(const Words &query, const Words &text)
{
    return !query.empty() && std::all_of(query.begin(), query.end(), [&](const std::string &start) {
        return std::any_of(text.begin(), text.end(), [&](const std::string &word) {
            return word.compare(0, start.size(), start) == 0;
        });
    });
}

std::string corrected(const Words &query, const Words &known)
{
    std::string result;
    bool isChanged = false;
    for (const std::string &word : query) {
        const auto near = matches({word}, known)
                              ? known.end()
                              : std::find_if(known.begin(), known.end(), [&](const std::string &other) {
                                    return isOneSlipApart(word, other);
                                });
        isChanged |= near != known.end();
        result += (result.empty() ? "" : " ") + (near != known.end() ? *near : word);
    }
    return isChanged ? result : "";
}

} // namespace velmo::music
