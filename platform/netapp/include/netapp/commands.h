#pragma once

/// "tvctl cable" and "tvctl wifi". They work on a file, so they need no running television and outlast a
/// restart.

#include <string>
#include <vector>

namespace velmo::netapp {

/// Takes all words and answers what is to be printed. Throws a std::exception that says what is wrong.
std::string execute(const std::vector<std::string> &words);

} // namespace velmo::netapp
