#include "qmlog.h"

#include "logger.h"

namespace velmo {

void QMLog::actualLog(const QString &msg, LOG_LEVEL_TYPE level, const char *file, int line)
{
    logAt(level, file, line) << msg;
}

} // namespace velmo

#include "moc_qmlog.cpp"
