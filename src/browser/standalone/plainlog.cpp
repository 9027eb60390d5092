// browser-standalone prints its lines as they are.

#include <crash/wqlog.h>
#include <host/log.h>

#include <cstdarg>
#include <cstdio>

// Prints each log text as a line without any prefix: Result texts and those of wqLog go to stdout,
// the other kinds to stderr, and each is flushed at once.
void velmo::browser::writeLog(LogKind kind, const LogSite &, const std::string &text)
{
    FILE *output = kind == LogKind::Result ? stdout : stderr;
    std::fprintf(output, "%s\n", text.c_str());
    std::fflush(output);
}

void wqLog(int, const char *format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::vprintf(format, arguments);
    va_end(arguments);
    std::putchar('\n');
    std::fflush(stdout);
}
