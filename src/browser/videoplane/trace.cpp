/*
 * Cuts a message to 255 characters, prints it with one call and flushes, so that it isn't held
 * back in the output buffer.
 */
#include "trace.h"

#include <cstdarg>
#include <cstdio>

namespace velmo::videoplane {

void traceLine(int line, const char *operation, const char *format, ...)
{
    char text[256];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    std::printf("videoplane:%d> [VP] %s: %s\n", line, operation, text);
    std::fflush(stdout);
}

} // namespace velmo::videoplane
