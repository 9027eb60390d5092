#pragma once

#include <string>

namespace velmo::nexus {

/// One line to standard error and to the system log.
void logFailure(const std::string &text);
/// The same, followed by the text of errno.
void logSystemFailure(const std::string &text);

} // namespace velmo::nexus
