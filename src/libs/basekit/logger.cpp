#include "logger.h"

#include <QStringBuilder>
#include <QThread>
#include <QUrl>

#include <cstdlib>
#include <unistd.h>

namespace velmo {

Logger *Logger::instance()
{
    static Logger *const logger = [] {
        std::atexit([] { instance()->closeDestinations(); });
        return new Logger;
    }();
    return logger;
}

void Logger::setLoggingLevel(int level)
{
    QMutexLocker lock(&m_mutex);
    m_level = level;
    updateEffectiveLevel();
}

void Logger::addDestination(LogDestinationPtr destination)
{
    Q_ASSERT(destination);
    QMutexLocker lock(&m_mutex);
    m_destinations.append(std::move(destination));
    updateEffectiveLevel();
}

void Logger::removeDestination(const LogDestinationPtr &destination)
{
    QMutexLocker lock(&m_mutex);
    m_destinations.removeAll(destination);
    updateEffectiveLevel();
}

void Logger::closeDestinations()
{
    QMutexLocker lock(&m_mutex);
    m_destinations.clear();
}

void Logger::updateEffectiveLevel()
{
    m_effectiveLevel = m_destinations.isEmpty() ? 100 : m_level;
}

void Logger::write(const QString &line, LOG_LEVEL_TYPE level)
{
    QMutexLocker lock(&m_mutex);
    for (const LogDestinationPtr &destination : qAsConst(m_destinations))
        destination->write(line, level);
}

Logger::Helper::Helper(LOG_LEVEL_TYPE level, const char *file, int line)
    : m_level(level), m_stream(&m_buffer), m_file(file), m_line(line)
{
}

Logger::Helper::~Helper()
{
    try {
        writeToLog();
    } catch (const std::exception &) {
        // Out of memory: the line is lost, the program goes on.
    }
}

Logger::Helper &Logger::Helper::operator<<(const QString &text)
{
    m_stream.noquote() << QString('"' + text + '"');
    m_stream.quote();
    return *this;
}

Logger::Helper &Logger::Helper::operator<<(const QByteArray &text)
{
    return *this << QString::fromUtf8(text);
}

Logger::Helper &Logger::Helper::operator<<(const QUrl &url)
{
    return *this << maskedUrl(url);
}

Logger::Helper &Logger::Helper::operator<<(const char *text)
{
    m_stream << text;
    return *this;
}

void Logger::Helper::writeToLog()
{
    static thread_local const bool isMainThread = gettid() == getpid();
    const QString thread =
        isMainThread ? QStringLiteral("--MAIN--") : QString::number(quintptr(QThread::currentThreadId()), 16);
    const QString line = QLatin1Char("FEWIDT"[m_level]) % " [" % thread % "] " % QLatin1String(m_file) % ':' %
                         QString::number(m_line) % ' ' % m_buffer;
    instance()->write(line, m_level);
}

QString maskedUrl(const QUrl &url)
{
    QUrl masked = url;
    if (!url.userInfo().isEmpty())
        masked.setUserInfo("***");
    if (url.hasQuery()) {
        QStringList items = url.query(QUrl::FullyEncoded).split('&');
        for (QString &item : items)
            item = item.left(item.indexOf('=') + 1) + "***";
        masked.setQuery(items.join('&'));
    }
    return masked.toString();
}

} // namespace velmo
