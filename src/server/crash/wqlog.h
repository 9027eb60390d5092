#pragma once

#include <syslog.h>

/// The level below syslog's LOG_EMERG to LOG_DEBUG.
constexpr int LOG_TRACE = 8;

/// The one log call of `server` and of the crash handler; each program that uses the handler defines its own.
void wqLog(int level, const char *format, ...) __attribute__((format(printf, 2, 3)));
