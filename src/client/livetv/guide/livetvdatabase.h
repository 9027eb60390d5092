#pragma once

#include "guidefile.h"
#include "livetvprograminfo.h"

#include <basekit/worker.h>

#include <QObject>
#include <QTimer>

#include <optional>

namespace velmo {

/// The programme guide of all channels, in the SQLite file "livetv.sqlite". One for the process, made on the
/// GUI thread; from then on any thread may use it.
class LiveTvDatabase : public QObject {
    Q_OBJECT

public:
    /// A programme as it was broadcast.
    struct Event {
        /// In seconds since 1970 UTC.
        quint32 start = 0;
        quint32 duration = 0;
        quint32 eventId = 0;
        QString title, synopsis, rating;
    };

    static LiveTvDatabase *instance();
    /// Deletes the instance; runs by itself when the application ends.
    static void cleanup();

    QString getDBPath() const;
    QSqlError lastError() const { return m_file.lastError(); }

    /// Stores what a station offers for a channel, and tells how much of it was new. An event is not new when
    /// its channel has a row with the same start and end, unless that has another title or rating, or the
    /// station had changed that plan meanwhile.
    int addPrograms(const QString &channelId, const QVector<Event> &events);
    /// Up to that time the station lists only these events: what else is stored has been taken back, and
    /// goes. What is on now goes only where another event is for now. Tells whether anything has gone.
    bool keepListed(const QString &channelId, const QVector<Event> &events, qint64 to);
    /// Stores one event, but leaves a row with the same start and end as it is.
    bool addProgram(const QString &channelId, quint32 start, quint32 duration, quint32 eventId,
                    const QString &title, const QString &synopsis, const QString &rating,
                    const QString &unused = {});
    /// Forgets the programmes of all other channels.
    void keepOnly(const QStringList &channelIds);

    // The queries answer for visible channels only, and with nothing when they fail.
    /// What ends after `from` and starts before `to`.
    LiveTvProgramInfos queryAllChannelsForPrograms(time_t from, time_t to);
    /// The same for one channel; what was stored last comes first.
    LiveTvProgramInfos queryByChannelOverlapping(const QString &channelId, time_t from, time_t to);
    /// What starts at `from` or later and before `to`, in the order of the starts.
    LiveTvProgramInfos queryByChannelForPrograms(const QString &channelId, time_t from, time_t to);
    /// Includes what ends in this very second.
    LiveTvProgramInfos queryAllChannelsNow();
    LiveTvProgramInfos queryByChannelNow(const QString &channelId);

    /// On how many channels something is on at that time.
    int channelsOnAir(time_t at);
    /// The first start after that time, on one channel or else on any.
    std::optional<qint64> nextStart(time_t after, const QString &channelId = {});
    /// When the last programme ends, or the last that starts before that time.
    std::optional<qint64> lastEnd(time_t startBefore = UINT32_MAX);

    /// Puts the guide in that file in the place of ours. When it holds none, or anything else fails, ours
    /// stays and the result is false.
    bool newDatabse(const QString &path) { return m_file.replaceWith(path); }

public slots:
    /// Deletes the programmes that have ended. Runs by itself at the start and once an hour, away from the
    /// GUI thread.
    void deleteOldEntries();
    void dumpAll();

private:
    LiveTvDatabase();

    int store(const QString &channelId, const QVector<Event> &events, bool replace);
    LiveTvProgramInfos execInfoQuery(const char *condition, const QVariantList &values);
    std::optional<qint64> execNumberQuery(const char *statement, const QVariantList &values);

    GuideFile m_file;
    QTimer m_cleanUpTimer;
    Worker m_cleaner;
};

} // namespace velmo
