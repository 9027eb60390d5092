#pragma once

#include <basekit/logdestination.h>

#include <QStringList>

namespace velmo::test {

/// Keeps the lines that the process logs, from any thread, for as long as it lives.
class LogCapture {
public:
    explicit LogCapture(LOG_LEVEL_TYPE level = LOG_LEVEL_DEBUG);
    ~LogCapture();

    QStringList lines() const;
    /// The number of lines that hold this text.
    int count(const QString &text) const { return lines().filter(text).size(); }
    bool contains(const QString &text) const { return count(text) > 0; }

private:
    class Destination;
    QSharedPointer<Destination> m_destination;
};

} // namespace velmo::test
