#pragma once

/// "tvctl air". The commands work on a file, so that they need no running television and outlast a restart.

#include <string>
#include <vector>

namespace velmo::air {

/// Takes the words after "air" and answers what is to be printed. Throws a std::exception that says what is
/// wrong.
std::string execute(const std::vector<std::string> &words);

} // namespace velmo::air
