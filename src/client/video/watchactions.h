#pragma once

#include <QObject>

namespace velmo {

/// Listens to what the user watches. It reports to no server and keeps only when playback last started.
/// Owned by the application; lives on the GUI thread.
class WatchActions : public QObject {
    Q_OBJECT
public:
    explicit WatchActions(QObject *parent = nullptr);

    /// Seconds since 1970; 0 while nothing plays.
    qint64 startTime() const { return m_startTime; }

public slots:
    void onWatchAction(const QString &) {}
    void onMediaState(int state);
    /// Releases the reply that has called it.
    void onPostReply();

private:
    qint64 m_startTime = 0;
};

} // namespace velmo
