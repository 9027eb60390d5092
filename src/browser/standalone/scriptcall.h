#pragma once

#include <string>
#include <string_view>

namespace velmo::browser {

/// The script "function('text');", at most 999 bytes long: a text that doesn't fit is cut between two
/// characters.
std::string scriptCall(std::string_view function, std::string_view text);

} // namespace velmo::browser
