#pragma once

#include <transport/section.h>

#include <string>

namespace velmo::psip {

/// The first string of a multiple string structure that says anything, as Latin-1 without control characters
/// and without blanks at its ends. Nothing when a length inside it is wrong.
std::optional<std::string> readText(transport::Reader structure);

} // namespace velmo::psip
