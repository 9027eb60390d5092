#pragma once

#include "logdestination.h"

#include <QObject>

namespace velmo {

/// The logger as QML sees it.
class QMLog : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    Q_INVOKABLE void fatal(const QString &msg) { actualLog(msg, LOG_LEVEL_FATAL); }
    Q_INVOKABLE void error(const QString &msg) { actualLog(msg, LOG_LEVEL_ERROR); }
    Q_INVOKABLE void warning(const QString &msg) { actualLog(msg, LOG_LEVEL_WARNING); }
    Q_INVOKABLE void info(const QString &msg) { actualLog(msg, LOG_LEVEL_INFO); }
    Q_INVOKABLE void debug(const QString &msg) { actualLog(msg, LOG_LEVEL_DEBUG); }
    Q_INVOKABLE void trace(const QString &msg) { actualLog(msg, LOG_LEVEL_TRACE); }

private:
    static void actualLog(const QString &msg, LOG_LEVEL_TYPE level, const char *file = "NA", int line = -1);
};

} // namespace velmo
