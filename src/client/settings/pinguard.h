#pragma once

#include <QDeadlineTimer>
#include <QObject>

namespace velmo {

/// Keeps the parental PIN from being guessed: after five wrong tries, each further one waits twice as long as
/// the one before, up to a quarter of an hour. The count outlasts a restart, which begins the wait anew.
/// Owned by the QML engine.
class PinGuard : public QObject {
    Q_OBJECT

public:
    explicit PinGuard(const QString &userDirectory);

    /// Until the next try is taken; 0 when it is now.
    Q_INVOKABLE int secondsToWait() const;
    /// While the wait lasts, even the right PIN is refused, and the try doesn't count.
    Q_INVOKABLE bool admits(const QString &entered, const QString &pin);

private:
    void startWaiting();

    const QString m_path;
    int m_wrongTries = 0;
    QDeadlineTimer m_nextTry;
};

} // namespace velmo
