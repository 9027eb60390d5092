#include "livetvdatabase.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <QDateTime>
#include <QFile>
#include <QSqlError>
#include <QSqlQuery>

namespace velmo {

namespace {

LiveTvDatabase *self = nullptr;

constexpr std::chrono::hours cleanUpInterval(1);

constexpr const char *schema[] = {
    // NOLINTNEXTLINE(bugprone-suspicious-missing-comma): one statement on several lines
    "CREATE TABLE IF NOT EXISTS events (  id VARCHAR(32),   start VARCHAR(32),   end VARCHAR(32),   "
    "channel_id VARCHAR(32),   title VARCHAR(128),  synopsis VARCHAR(1024),   rating VARCHAR(128))",
    "CREATE INDEX IF NOT EXISTS time_index ON events (  start,  end)",
    "CREATE INDEX IF NOT EXISTS start_time_index ON events (  start,  channel_id)",
    "CREATE INDEX IF NOT EXISTS channel_index ON events (  channel_id,  start,  end)",
    "CREATE INDEX IF NOT EXISTS end_time_index ON events (  end)",
    "CREATE UNIQUE INDEX IF NOT EXISTS event_index ON events (  start, end, channel_id)",
    // A power cut may then cost the last rows, which the broadcast repeats, but never the file.
    "PRAGMA journal_mode = WAL",
    "PRAGMA synchronous = NORMAL",
};

constexpr char INSERT_QUERY[] = "INSERT INTO events (id, start, end, channel_id, title, synopsis, rating) "
                                "VALUES (?, ?, ?, ?, ?, ?, ?)";
constexpr char selectAll[] = "SELECT id, start, end, channel_id, title, synopsis, rating FROM events ";

/// The table compares times as text. With fewer than ten digits, a clock that still says 1970 would stand
/// after every programme.
QString timeText(qint64 seconds)
{
    return QString::number(seconds).rightJustified(10, '0');
}

/// SQLITE_CORRUPT or SQLITE_NOTADB.
bool meansDamage(const QSqlError &error)
{
    return error.nativeErrorCode() == "11" || error.nativeErrorCode() == "26";
}

QString failureOf(const QSqlQuery &query)
{
    return query.lastQuery() + " error: " + query.lastError().text();
}

bool holdsGuide(const QString &path)
{
    const QString name = "livetv-candidate";
    bool good = false;
    {
        QSqlDatabase candidate = QSqlDatabase::addDatabase("QSQLITE", name);
        candidate.setDatabaseName(path);
        candidate.open();
        QSqlQuery check(candidate);
        good = check.exec(selectAll + QString("LIMIT 1")) && check.exec("PRAGMA quick_check") &&
               check.next() && check.value(0) == "ok";
    }
    QSqlDatabase::removeDatabase(name);
    return good;
}

LiveTvProgramInfos logged(const LiveTvProgramInfos &programs, qint64 now)
{
    logInfo() << "now" << now;
    for (const LiveTvProgramInfo &program : programs)
        logInfo() << program.programDbId << program.startTime << program.endTime;
    return programs;
}

} // namespace

LiveTvDatabase *LiveTvDatabase::instance()
{
    if (!self) {
        self = new LiveTvDatabase;
        qAddPostRoutine(cleanup);
    }
    return self;
}

void LiveTvDatabase::cleanup()
{
    delete std::exchange(self, nullptr);
}

LiveTvDatabase::LiveTvDatabase()
{
    m_writer.database = QSqlDatabase::addDatabase("QSQLITE", "livetv");
    m_reader.database = QSqlDatabase::addDatabase("QSQLITE", "livetv-reader");
    if (!open())
        return;

    connect(&m_cleanUpTimer, &QTimer::timeout, this,
            [this] { m_cleaner.run([this] { deleteOldEntries(); }); });
    m_cleanUpTimer.start(cleanUpInterval);
}

LiveTvDatabase::~LiveTvDatabase()
{
    m_cleaner.waitUntilIdle();
    close();
    for (Connection *connection : {&m_reader, &m_writer}) {
        const QString name = std::exchange(connection->database, {}).connectionName();
        QSqlDatabase::removeDatabase(name);
    }
}

QString LiveTvDatabase::getDBPath() const
{
    return Application::instance()->userDirectory() + "/livetv.sqlite";
}

QSqlError LiveTvDatabase::lastError() const
{
    const std::lock_guard lock(m_writer.mutex);
    return m_writer.database.lastError();
}

bool LiveTvDatabase::open()
{
    for (Connection *connection : {&m_writer, &m_reader}) {
        connection->database.setDatabaseName(getDBPath());
        if (!connection->database.open()) {
            logError() << "cannot open database" << connection->database.lastError().text();
            return false;
        }
    }
    if (CreateTables())
        return true;
    close();
    return FileUtils::putAside(getDBPath()) && open();
}

void LiveTvDatabase::close()
{
    m_reader.database.close();
    m_writer.database.close();
}

bool LiveTvDatabase::CreateTables()
{
    bool whole = true;
    QSqlQuery query(m_writer.database);
    for (const char *statement : schema) {
        if (query.exec(statement))
            continue;
        logError() << "error" << query.lastError().text();
        whole &= !meansDamage(query.lastError());
    }
    return whole;
}

bool LiveTvDatabase::addProgram(const QString &channelId, quint32 start, quint32 duration, quint32 eventId,
                                const QString &title, const QString &synopsis, const QString &rating,
                                const QString &)
{
    return addPrograms(channelId, {{start, duration, eventId, title, synopsis, rating}}) > 0;
}

int LiveTvDatabase::addPrograms(const QString &channelId, const QVector<Event> &events)
{
    const std::lock_guard lock(m_writer.mutex);
    if (!m_writer.database.transaction())
        return 0;

    int stored = 0;
    QSqlQuery insert(m_writer.database);
    insert.prepare(INSERT_QUERY);
    for (const Event &event : events) {
        const QString id = QString::number(event.eventId) + channelId;
        insert.bindValue(0, id);
        insert.bindValue(1, qint64(event.start));
        insert.bindValue(2, qint64(event.start + event.duration));
        insert.bindValue(3, channelId);
        insert.bindValue(4, event.title.isEmpty() ? tr("No Title") : event.title);
        insert.bindValue(5, event.synopsis.isEmpty() ? tr("No Detailed Information") : event.synopsis);
        insert.bindValue(6, event.rating.isEmpty() ? "" : event.rating);
        // The collector offers every row again and again; saying so would push all else out of the log.
        constexpr char sqliteConstraint[] = "19";
        if (insert.exec()) {
            logInfo() << "adding id" << id;
            ++stored;
        } else if (insert.lastError().nativeErrorCode() != sqliteConstraint) {
            logDebug() << "couldn't insert query: " << failureOf(insert);
        }
    }

    if (m_writer.database.commit())
        return stored;
    logError() << "cannot store the guide of" << channelId << m_writer.database.lastError().text();
    m_writer.database.rollback();
    return 0;
}

// Left to itself, SQLite would look for what is on now among all that ends later, which is the whole guide.
LiveTvProgramInfos LiveTvDatabase::queryAllChannelsForPrograms(time_t from, time_t to)
{
    logInfo() << "programs from" << QDateTime::fromSecsSinceEpoch(from).toString() << "to"
              << QDateTime::fromSecsSinceEpoch(to).toString();
    const LiveTvProgramInfos programs =
        execInfoQuery("INDEXED BY time_index WHERE end > ? AND start < ?", {timeText(from), timeText(to)});
    logInfo() << "number of programs" << programs.size();
    return programs;
}

LiveTvProgramInfos LiveTvDatabase::queryByChannelOverlapping(const QString &channelId, time_t from, time_t to)
{
    return execInfoQuery(
        "INDEXED BY channel_index WHERE channel_id = ? AND end > ? AND start < ? ORDER BY rowid DESC",
        {channelId, timeText(from), timeText(to)});
}

LiveTvProgramInfos LiveTvDatabase::queryByChannelForPrograms(const QString &channelId, time_t from, time_t to)
{
    return execInfoQuery("WHERE channel_id = ? AND start >= ? AND start < ? ORDER BY start asc",
                         {channelId, timeText(from), timeText(to)});
}

LiveTvProgramInfos LiveTvDatabase::queryAllChannelsNow()
{
    const qint64 now = WallClock::secsSinceEpoch();
    return logged(
        execInfoQuery("INDEXED BY time_index WHERE start <= ? AND end >= ?", {timeText(now), timeText(now)}),
        now);
}

LiveTvProgramInfos LiveTvDatabase::queryByChannelNow(const QString &channelId)
{
    const qint64 now = WallClock::secsSinceEpoch();
    return logged(execInfoQuery("WHERE start <= ? AND end > ? AND channel_id = ?",
                                {timeText(now), timeText(now), channelId}),
                  now);
}

std::optional<qint64> LiveTvDatabase::nextStart(time_t after, const QString &channelId)
{
    if (channelId.isEmpty())
        return execTimeQuery("SELECT min(start) FROM events WHERE start > ?", {timeText(after)});
    return execTimeQuery("SELECT min(start) FROM events WHERE start > ? AND channel_id = ?",
                         {timeText(after), channelId});
}

std::optional<qint64> LiveTvDatabase::lastEnd()
{
    return execTimeQuery("SELECT max(end) FROM events", {});
}

QSqlQuery LiveTvDatabase::select(const QString &statement, const QVariantList &values)
{
    QSqlQuery query(m_reader.database);
    query.setForwardOnly(true);
    query.prepare(statement);
    for (const QVariant &value : values)
        query.addBindValue(value);
    if (!query.exec())
        logError() << "failed to exec query (query" << statement << ", error" << query.lastError().text()
                   << ")";
    return query;
}

std::optional<qint64> LiveTvDatabase::execTimeQuery(const char *statement, const QVariantList &values)
{
    const std::lock_guard lock(m_reader.mutex);
    QSqlQuery query = select(statement, values);
    if (!query.next() || query.isNull(0))
        return std::nullopt;
    return query.value(0).toLongLong();
}

LiveTvProgramInfos LiveTvDatabase::execInfoQuery(const char *condition, const QVariantList &values)
{
    const std::lock_guard lock(m_reader.mutex);
    QSqlQuery query = select(QString(selectAll) + condition, values);
    LiveTvProgramInfos programs;
    const LiveTvChannelsData *channels = Application::instance()->liveTVChannels();
    while (query.next()) {
        LiveTvProgramInfo program;
        program.channelId = query.value(3).toString();
        const LiveTvChannelItemPtr channel = channels->getChannelById(program.channelId);
        if (!channel || !channel->isVisible())
            continue;
        program.programDbId = query.value(0).toString();
        program.startTime = query.value(1).toLongLong();
        program.endTime = query.value(2).toLongLong();
        program.title = query.value(4).toString();
        program.synopsis = query.value(5).toString();
        program.ratingTv = query.value(6).toString();
        programs.append(std::move(program));
    }
    return programs;
}

void LiveTvDatabase::deleteOldEntries()
{
    dumpAll();
    {
        const std::lock_guard lock(m_writer.mutex);
        const qint64 now = WallClock::secsSinceEpoch();
        logInfo() << "about to remove entries older than" << now;
        QSqlQuery query(m_writer.database);
        query.prepare("DELETE FROM events WHERE end < ?");
        query.addBindValue(timeText(now));
        if (query.exec())
            logInfo() << "successfully removed old entries";
        else
            logError() << "couldn't execute query: " << failureOf(query);
    }
    dumpAll();
}

// On the writers' connection, since it reads the whole file and no viewer waits for it.
void LiveTvDatabase::dumpAll()
{
    const std::lock_guard lock(m_writer.mutex);
    QSqlQuery query(m_writer.database);
    query.setForwardOnly(true);
    if (!query.exec(selectAll))
        logError() << "couldn't execute query: " << failureOf(query);
    int count = 0;
    for (; query.next(); ++count) {
        logDebug() << "found row" << query.value(0).toString() << query.value(1).toString()
                   << query.value(2).toString() << query.value(3).toString();
    }
    logInfo() << "found" << count << "records";
}

bool LiveTvDatabase::newDatabse(const QString &path)
{
    const std::lock_guard writing(m_writer.mutex);

    // Only a file of the same file system can take the old one's place in one step.
    const QString beside = getDBPath() + ".new";
    QFile::remove(beside);
    if (!QFile::rename(path, beside) || !holdsGuide(beside)) {
        logError() << "cannot take a guide from" << path;
        QFile::remove(beside);
        return false;
    }

    const std::lock_guard reading(m_reader.mutex);
    close();
    const bool replaced = ::rename(QFile::encodeName(beside), QFile::encodeName(getDBPath())) == 0;
    if (!replaced)
        logError() << "cannot replace" << getDBPath() << qt_error_string();
    return open() && replaced;
}

} // namespace velmo
