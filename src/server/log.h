#pragma once

#include <crash/wqlog.h>

#include <cstdint>

namespace velmo {

/// Run as a daemon; otherwise every log line is echoed on standard output.
inline bool g_Daemonize = true;

void openLog();

inline const char *yesNo(bool value)
{
    return value ? "yes" : "no";
}

/// A handle as the log shows it, for "0x%x".
inline unsigned logId(const void *handle)
{
    return unsigned(reinterpret_cast<uintptr_t>(handle));
}

} // namespace velmo
