#pragma once

#include <string>

namespace velmo {

/// Which socket a request has come through.
enum class Requester { Program, Browser };

/// Carries out one request, a JSON object whose "action" names the work, and gives the reply's text.
/// Main thread only.
std::string processRequest(const char *text, Requester requester);

} // namespace velmo
