#include "log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

void velmo::openLog()
{
    openlog("velmo-server", LOG_PID | LOG_CONS | LOG_NDELAY, LOG_DAEMON);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
}

void wqLog(int level, const char *format, ...)
{
    static const char *const LevelNames[] = {"EMERG",  "ALERT", "CRIT",  "ERR",  "WARNING",
                                             "NOTICE", "INFO",  "DEBUG", "TRACE"};
    char *message = nullptr;
    va_list arguments;
    va_start(arguments, format);
    const int length = vasprintf(&message, format, arguments);
    va_end(arguments);
    if (length < 0)
        return;

    if (!velmo::g_Daemonize)
        std::printf("%s: %s\n", LevelNames[level], message);
    syslog(level == LOG_TRACE ? LOG_ALERT : level, "%s", message);
    std::free(message);
}
