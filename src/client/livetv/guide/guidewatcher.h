#pragma once

#include <QTimer>

namespace velmo {

/// Tells its owner, on the GUI thread, when what it has read from the guide may be out of date: the database
/// has new rows, the channel list was rebuilt, or the clock was set.
class GuideWatcher : public QObject {
    Q_OBJECT

public:
    explicit GuideWatcher(QObject *parent = nullptr);

signals:
    /// New rows come in bursts, and are told a few times a second at most.
    void changed();
    /// Comes before the changed() that it causes.
    void clockChanged();

private:
    QTimer m_burst;
};

/// A single-shot timer that is set to a time of day.
class Alarm : public QTimer {
public:
    Alarm();

    /// In seconds since 1970; a time that has passed rings in a moment.
    void ringAt(qint64 time);
};

} // namespace velmo
