#include "logcapture.h"

#include <basekit/logger.h>

namespace velmo::test {

class LogCapture::Destination : public LogDestination {
public:
    void write(const QString &line, LOG_LEVEL_TYPE) override
    {
        QMutexLocker lock(&mutex);
        lines.append(line);
    }

    QMutex mutex;
    QStringList lines;
};

LogCapture::LogCapture(LOG_LEVEL_TYPE level) : m_destination(QSharedPointer<Destination>::create())
{
    Logger::instance()->addDestination(m_destination);
    Logger::instance()->setLoggingLevel(level);
}

LogCapture::~LogCapture()
{
    Logger::instance()->removeDestination(m_destination);
}

QStringList LogCapture::lines() const
{
    QMutexLocker lock(&m_destination->mutex);
    // A list of its own: the thread sanitizer does not follow the release of a shared one.
    return {m_destination->lines.cbegin(), m_destination->lines.cend()};
}

} // namespace velmo::test
