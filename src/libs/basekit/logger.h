#pragma once

#include "logdestination.h"

#include <QDebug>
#include <QMutex>
#include <QVector>

#include <atomic>

/// A log statement: `logInfo() << "loading" << name;`. Below the logging level no item is evaluated.
#define logFatal() logAt(::velmo::LOG_LEVEL_FATAL, __FILE__, __LINE__)
#define logError() logAt(::velmo::LOG_LEVEL_ERROR, __FILE__, __LINE__)
#define logWarning() logAt(::velmo::LOG_LEVEL_WARNING, __FILE__, __LINE__)
#define logInfo() logAt(::velmo::LOG_LEVEL_INFO, __FILE__, __LINE__)
#define logDebug() logAt(::velmo::LOG_LEVEL_DEBUG, __FILE__, __LINE__)
#define logTrace() logAt(::velmo::LOG_LEVEL_TRACE, __FILE__, __LINE__)

#define logAt(level, file, line)                                                                             \
    for (bool logged = (level) > ::velmo::Logger::instance()->loggingLevel(); !logged; logged = true)        \
    ::velmo::Logger::Helper((level), (file), (line))

namespace velmo {

/// The one logger of a process, shared by the program and all its libraries. Any thread may log.
class Logger {
public:
    class Helper;

    /// Outlives every thread and every static object; its destinations are released at exit.
    static Logger *instance();

    void setLoggingLevel(int level);
    /// 100 while no destination is attached.
    int loggingLevel() const { return m_effectiveLevel.load(std::memory_order_relaxed); }

    void addDestination(LogDestinationPtr destination);
    void removeDestination(const LogDestinationPtr &destination);
    /// Lets them write what they still hold. A program that ends without exit() calls this last.
    void closeDestinations();

    /// Hands a finished line to every destination, whatever the logging level.
    void write(const QString &line, LOG_LEVEL_TYPE level);

private:
    Logger() = default;
    void updateEffectiveLevel();

    QMutex m_mutex;
    int m_level = LOG_LEVEL_INFO;
    std::atomic<int> m_effectiveLevel{100};
    QVector<LogDestinationPtr> m_destinations;
};

/// Collects the items of one statement, a blank after each, and writes the line when it is destroyed.
/// Texts stand in double quotes as they are, without QDebug's escapes; URLs have their secrets masked.
class Logger::Helper {
public:
    Helper(LOG_LEVEL_TYPE level, const char *file, int line);
    ~Helper();

    Helper &operator<<(const QString &text);
    Helper &operator<<(const QByteArray &text);
    Helper &operator<<(const QUrl &url);
    Helper &operator<<(const char *text);
    template <typename T>
    Helper &operator<<(const T &item)
    {
        m_stream << item;
        return *this;
    }

    QDebug &stream() { return m_stream; }

private:
    void writeToLog();

    LOG_LEVEL_TYPE m_level;
    QString m_buffer;
    QDebug m_stream;
    const char *m_file;
    int m_line;
};

/// A URL as a log line may show it: the password and the values of the query are replaced by "***".
QString maskedUrl(const QUrl &url);

} // namespace velmo
