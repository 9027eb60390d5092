#pragma once

/// How a search compares texts.

#include <string>
#include <vector>

namespace velmo::music {

using Words = std::vector<std::string>;

/// In small letters, without the accents of Western languages.
Words wordsOf(const std::string &text);
/// Each word of the query begins a word of the text. An empty query matches nothing.
bool matches(const Words &query, const Words &text);
/// The query with each unknown word replaced by a known one that is one slip away; empty if that changes
/// nothing.
std::string corrected(const Words &query, const Words &known);

} // namespace velmo::music
