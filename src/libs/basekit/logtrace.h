#pragma once

#include "logger.h"

namespace velmo {

/// Logs the entry into a function and the return from it at trace level:
/// `const LogTrace trace(Q_FUNC_INFO, __FILE__, __LINE__);`
class LogTrace {
public:
    LogTrace(const QString &function, const char *file, int line)
        : m_function(function), m_file(file), m_line(line)
    {
        write("-->");
    }
    ~LogTrace() { write("<--"); }
    Q_DISABLE_COPY(LogTrace)

private:
    void write(const char *arrow) const { logAt(LOG_LEVEL_TRACE, m_file, m_line) << arrow << m_function; }

    QString m_function;
    const char *m_file;
    int m_line;
};

} // namespace velmo
