#pragma once

#include <string>

namespace velmo {

/// Carries out one request, a JSON object whose "action" names the work, and gives the reply's text.
/// Main thread only.
std::string processRequest(const char *text);

} // namespace velmo
