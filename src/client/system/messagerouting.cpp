#include "messagerouting.h"

#include <basekit/logger.h>

#include <cstdio>
#include <syslog.h>

/// jemalloc's hook; weak, since a build with a sanitizer has another allocator.
extern "C" __attribute__((weak)) void (*malloc_message)(void *, const char *);

namespace velmo {

namespace {

void my_je_malloc_message(void *, const char *message)
{
    std::fprintf(stderr, "%s\n", message);
    syslog(LOG_ERR, "%s", message);
}

LOG_LEVEL_TYPE levelOf(QtMsgType type)
{
    switch (type) {
    case QtDebugMsg:
        return LOG_LEVEL_DEBUG;
    case QtInfoMsg:
        return LOG_LEVEL_INFO;
    case QtWarningMsg:
        return LOG_LEVEL_WARNING;
    default:
        return LOG_LEVEL_ERROR;
    }
}

void messageHandler(QtMsgType type, const QMessageLogContext &, const QString &text)
{
    // Qt gives up on a platform plug-in before the logger has a destination.
    if (type == QtFatalMsg)
        std::fprintf(stderr, "%s\n", qPrintable(text));
    if (levelOf(type) <= Logger::instance()->loggingLevel())
        Logger::instance()->write(text, levelOf(type));
}

} // namespace

void routeLibraryMessages()
{
    if (&malloc_message)
        malloc_message = my_je_malloc_message;
    qInstallMessageHandler(messageHandler);
}

} // namespace velmo
