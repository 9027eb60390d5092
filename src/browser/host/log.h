#pragma once

/// The browser hosts print their log; `client` puts that of `velmo-browser` into its own.

#include <string>

namespace velmo::browser {

enum class LogKind {
    Result, ///< always for standard output
    Note,
    Error
};

struct LogSite {
    const char *file;
    const char *function;
    int line;
};

/// Writes one line and flushes it. Each program has its own way.
void writeLog(LogKind kind, const LogSite &site, const std::string &text);

std::string format(const char *pattern, ...) __attribute__((format(printf, 1, 2)));

/// A text that holds an address, without the address's password, query and fragment.
std::string withoutSecrets(std::string text);

/// Ends the start-up, after the reason has been logged.
struct StartFailure {
    int exitStatus;
};

} // namespace velmo::browser

#define BROWSER_LOG(kind, ...)                                                                               \
    velmo::browser::writeLog(velmo::browser::LogKind::kind, {__FILE__, __func__, __LINE__},                  \
                             velmo::browser::format(__VA_ARGS__))
#define LOG_RESULT(...) BROWSER_LOG(Result, __VA_ARGS__)
#define LOG_NOTE(...) BROWSER_LOG(Note, __VA_ARGS__)
#define LOG_ERROR(...) BROWSER_LOG(Error, __VA_ARGS__)
#define FAIL_START(status, ...) (LOG_ERROR(__VA_ARGS__), throw velmo::browser::StartFailure{status})
