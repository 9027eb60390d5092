#pragma once

#include "livetvprograminfo.h"

#include <basekit/worker.h>

#include <QObject>
#include <QSqlDatabase>
#include <QTimer>

#include <mutex>
#include <optional>

class QSqlQuery;

namespace velmo {

/// The programme guide of all channels, in the SQLite file "livetv.sqlite". One for the process, made on the
/// GUI thread; from then on any thread may use it. Writers share one connection and readers another, with a
/// write-ahead log between them, so that a query never waits for a writer's disk.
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
    QSqlError lastError() const;

    /// Stores a channel's events in one transaction and tells how many were new. An event is not new when
    /// its channel has a row with the same start and end, whatever else that row says.
    int addPrograms(const QString &channelId, const QVector<Event> &events);
    /// The same for one event.
    bool addProgram(const QString &channelId, quint32 start, quint32 duration, quint32 eventId,
                    const QString &title, const QString &synopsis, const QString &rating,
                    const QString &unused = {});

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

    /// The first start after that time, on one channel or else on any.
    std::optional<qint64> nextStart(time_t after, const QString &channelId = {});
    std::optional<qint64> lastEnd();

    /// Puts the guide in that file in the place of ours. When it holds none, or anything else fails, ours
    /// stays and the result is false.
    bool newDatabse(const QString &path);

public slots:
    /// Deletes the programmes that have ended. Runs by itself once an hour, away from the GUI thread.
    void deleteOldEntries();
    void dumpAll();

private:
    struct Connection {
        QSqlDatabase database;
        mutable std::mutex mutex;
    };

    LiveTvDatabase();
    ~LiveTvDatabase() override;

    bool open();
    void close();
    /// False when the file is damaged.
    bool CreateTables();
    LiveTvProgramInfos execInfoQuery(const char *condition, const QVariantList &values);
    std::optional<qint64> execTimeQuery(const char *statement, const QVariantList &values);
    /// With the reader's mutex held.
    QSqlQuery select(const QString &statement, const QVariantList &values);

    Connection m_writer, m_reader;
    QTimer m_cleanUpTimer;
    Worker m_cleaner;
};

} // namespace velmo
