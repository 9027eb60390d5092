#pragma once

#include <QSharedPointer>
#include <QString>

namespace velmo {

enum LOG_LEVEL_TYPE {
    LOG_LEVEL_FATAL,
    LOG_LEVEL_ERROR,
    LOG_LEVEL_WARNING,
    LOG_LEVEL_INFO,
    LOG_LEVEL_DEBUG,
    LOG_LEVEL_TRACE,
};

/// Where finished log lines go. Called with the logger's lock held, so it must never log itself.
class LogDestination {
public:
    virtual ~LogDestination() = default;
    virtual void write(const QString &line, LOG_LEVEL_TYPE level) = 0;
};

using LogDestinationPtr = QSharedPointer<LogDestination>;

class LogDestinationFactory {
public:
    static LogDestinationPtr MakeSyslogDestination();
    /// Standard output, each line behind the local date and time.
    static LogDestinationPtr MakeDebugOutputDestination();
    /// Starts the file empty; at maxSize, and at the end, it becomes fileName + ".old".
    static LogDestinationPtr MakeFileDestination(const QString &fileName, unsigned long maxSize);
};

} // namespace velmo
