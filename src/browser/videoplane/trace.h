#pragma once

namespace velmo::videoplane {

/// One line to standard output, from any thread.
[[gnu::format(printf, 3, 4)]] void traceLine(int line, const char *operation, const char *format, ...);

} // namespace velmo::videoplane

#define TRACE(...) ::velmo::videoplane::traceLine(__LINE__, __func__, __VA_ARGS__)
