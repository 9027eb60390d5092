#pragma once

#include <transport/section.h>

#include <string>

namespace velmo::psip {

/// The first string of a multiple string structure that says anything, without control characters and blanks
/// at its ends: as Latin-1, or UTF-8 where that doesn't suffice. Nothing when a length inside it is wrong.
std::optional<std::string> readText(transport::Reader structure);

} // namespace velmo::psip
