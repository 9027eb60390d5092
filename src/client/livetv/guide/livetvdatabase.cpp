/*
 * Stores the programmes of the channels in one table and answers what is on and what comes. Times
 * go in as text of ten digits, so values compared with them must pass through timeText(). A row's
 * slot is its start, end and channel; its rowid tells its age, the highest being the newest plan,
 * which is how overlaps are settled. Writes hand their work to the file, which may run it twice,
 * so a work sets its counts afresh. Queries for programmes leave out channels that are unknown or
 * hidden, queries for numbers don't. Old rows go at the start and then every hour.
 */
#include "livetvdatabase.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <QDateTime>

namespace velmo {

namespace {

LiveTvDatabase *self = nullptr;

constexpr std::chrono::hours cleanUpInterval(1);

/// A slot that is known already keeps its row. If a newer row stands in its way that the station no longer
/// offers, the plan has been taken back, and the slot becomes the newest again.
constexpr char INSERT_QUERY[] =
    "INSERT INTO events (id, start, end, channel_id, title, synopsis, rating) VALUES (?, ?, ?, ?, ?, ?, ?) "
    "ON CONFLICT (start, end, channel_id) DO UPDATE SET rowid = (SELECT max(rowid) + 1 FROM events) "
    "WHERE EXISTS (SELECT 1 FROM events AS other INDEXED BY channel_index "
    "WHERE other.channel_id = excluded.channel_id AND other.rowid > events.rowid "
    "AND other.start < excluded.end AND other.end > excluded.start "
    "AND other.start <= ? AND instr(?, other.start || other.end) = 0)";
/// A slot's old programme must not lend its name or its rating, by which parental limits go, to another. What
/// the station leaves out is null, which differs from nothing.
constexpr char deleteOther[] =
    "DELETE FROM events WHERE start = ? AND end = ? AND channel_id = ? AND (title != ? OR rating != ?)";
/// Stations send the texts apart, and some of them late.
constexpr char describe[] =
    "UPDATE events SET synopsis = ? WHERE start = ? AND end = ? AND channel_id = ? AND synopsis != ?";
// The values are the channel, the end of the span, now twice, whether the list has a programme on
// now, and the list's slots. A row that has begun goes only if that flag is set.
constexpr char deleteUnlisted[] =
    "DELETE FROM events WHERE channel_id = ? AND start < ? AND end > ? AND (start > ? OR ?) "
    "AND instr(?, start || end) = 0";
// execInfoQuery() reads the columns by their position here, and appends its condition after the
// final space.
constexpr char selectAll[] = "SELECT id, start, end, channel_id, title, synopsis, rating FROM events ";

/// The table compares times as text. With fewer than ten digits, a clock that still says 1970 would stand
/// after every programme.
QString timeText(qint64 seconds)
{
    // So 86400 becomes 0000086400 and stands before 1700000000.
    return QString::number(seconds).rightJustified(10, '0');
}

/// Never null, which SQL couldn't search.
QString slotsOf(const QVector<LiveTvDatabase::Event> &events)
{
    QString all = "";
    // A start of 1700000000 and a duration of 1800 give 17000000001700001800 and a space. SQL
    // looks for start and end joined in the same way, and the space keeps a match from running
    // from one slot into the next.
    for (const LiveTvDatabase::Event &event : events)
        all += timeText(event.start) + timeText(event.start + event.duration) + ' ';
    return all;
}

QVariant textOrNull(const QString &text)
{
    // Comparing with null is never true in SQL, so a text left out neither deletes a row through
    // deleteOther nor overwrites a synopsis through describe.
    return text.trimmed().isEmpty() ? QVariant(QVariant::String) : text;
}

QString failureOf(const QSqlQuery &query)
{
    return query.lastQuery() + " error: " + query.lastError().text();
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

LiveTvDatabase::LiveTvDatabase() : m_file(getDBPath())
{
    const auto cleanUp = [this] { m_cleaner.run([this] { deleteOldEntries(); }); };
    connect(&m_cleanUpTimer, &QTimer::timeout, this, cleanUp);
    m_cleanUpTimer.start(cleanUpInterval);
    cleanUp();
}

QString LiveTvDatabase::getDBPath() const
{
    return Application::instance()->userDirectory() + "/livetv.sqlite";
}

bool LiveTvDatabase::addProgram(const QString &channelId, quint32 start, quint32 duration, quint32 eventId,
                                const QString &title, const QString &synopsis, const QString &rating,
                                const QString &)
{
    // Without replace, a known slot keeps its title, rating and synopsis; the insert can only add
    // a row or make the slot the newest again, and either counts as success.
    return store(channelId, {{start, duration, eventId, title, synopsis, rating}}, false) > 0;
}

int LiveTvDatabase::addPrograms(const QString &channelId, const QVector<Event> &events)
{
    return store(channelId, events, true);
}

int LiveTvDatabase::store(const QString &channelId, const QVector<Event> &events, bool replace)
{
    // What begins later may be offered with the next events.
    QString lastStart;
    for (const Event &event : events)
        lastStart = qMax(lastStart, timeText(event.start));
    // The insert takes a newer row that overlaps, but is missing here, for withdrawn. Say row 5 is
    // 8:00 to 9:00 and the newest, row 9, is 8:30 to 9:30. If the station now offers 8:00 to 9:00
    // and 9:00 to 10:00, lastStart is 9:00, row 9 starts before that without being listed, and row
    // 5 becomes row 10, ahead of it.
    const QString offered = slotsOf(events);

    int stored = 0;
    const bool written = m_file.write([&](QSqlDatabase &database) {
        stored = 0;
        QSqlQuery insert(database), clear(database), update(database);
        const std::pair<QSqlQuery *, const char *> statements[] = {
            {&insert, INSERT_QUERY}, {&clear, deleteOther}, {&update, describe}};
        for (const auto &[query, text] : statements) {
            if (!query->prepare(text))
                return query->lastError();
        }
        for (const Event &event : events) {
            const QString id = QString::number(event.eventId) + channelId;
            const QVariant title = textOrNull(event.title), synopsis = textOrNull(event.synopsis),
                           rating = textOrNull(event.rating);
            insert.bindValue(0, id);
            insert.bindValue(1, timeText(event.start));
            insert.bindValue(2, timeText(event.start + event.duration));
            insert.bindValue(3, channelId);
            // The table gets a text even for what was left out: with a stored null, the != tests
            // in deleteOther and describe would never be true, and the real text couldn't replace
            // it when it comes later.
            insert.bindValue(4, title.isNull() ? tr("No Title") : title);
            insert.bindValue(5, synopsis.isNull() ? tr("No Detailed Information") : synopsis);
            insert.bindValue(6, rating.isNull() ? "" : rating);
            insert.bindValue(7, lastStart);
            insert.bindValue(8, offered);
            // Parameters 1 to 3 of the insert are the slot. The delete has it at 0 to 2, the
            // update at 1 to 3.
            for (int i = 1; i <= 3; ++i) {
                clear.bindValue(i - 1, insert.boundValue(i));
                update.bindValue(i, insert.boundValue(i));
            }
            clear.bindValue(3, title);
            clear.bindValue(4, rating);
            update.bindValue(0, synopsis);
            update.bindValue(4, synopsis);
            // The delete must come first: a row with another title or rating would otherwise
            // conflict with the insert and stay. Once it is gone, the update finds nothing and the
            // insert brings the new synopsis.
            if (replace && !clear.exec())
                return clear.lastError();
            if (replace && !update.exec())
                return update.lastError();
            // SQLite counts for the last statement only.
            const bool isDescribed = replace && update.numRowsAffected() > 0;
            if (!insert.exec()) {
                logDebug() << "couldn't insert query: " << failureOf(insert);
                return insert.lastError();
            }
            // A known slot whose synopsis and place stay as they were affects no row, and isn't
            // counted.
            if (isDescribed || insert.numRowsAffected() > 0) {
                logInfo() << "adding id" << id << event.title;
                ++stored;
            }
        }
        return QSqlError();
    });
    return written ? stored : 0;
}

bool LiveTvDatabase::keepListed(const QString &channelId, const QVector<Event> &events, qint64 to)
{
    const qint64 now = WallClock::secsSinceEpoch();
    // Until the list names a programme that is on now, the stored one that has begun stays. At
    // 8:10, with a span up to 10:00, a list that starts at 9:00 removes a row from 8:30 to 9:00
    // but not one from 8:00 to 9:00. An empty list has none on either.
    const bool isOneOn = std::any_of(events.begin(), events.end(), [now](const Event &event) {
        return event.start <= now && now < qint64(event.start) + event.duration;
    });
    int gone = 0;
    m_file.write([&](QSqlDatabase &database) {
        QSqlQuery query(database);
        query.prepare(deleteUnlisted);
        for (const QVariant &value :
             QVariantList{channelId, timeText(to), timeText(now), timeText(now), isOneOn, slotsOf(events)})
            query.addBindValue(value);
        if (!query.exec())
            logError() << "couldn't execute query: " << failureOf(query);
        gone = query.numRowsAffected();
        return query.lastError();
    });
    return gone > 0;
}

void LiveTvDatabase::keepOnly(const QStringList &channelIds)
{
    m_file.write([&](QSqlDatabase &database) {
        QSqlQuery query(database);
        query.prepare("DELETE FROM events WHERE instr(?, ' ' || channel_id || ' ') = 0");
        // The spaces at both ends let an id match only as a whole, so 12 isn't found in 112. With
        // no ids, nothing matches and the rows of all channels go.
        query.addBindValue(' ' + channelIds.join(' ') + ' ');
        if (!query.exec())
            logError() << "couldn't execute query: " << failureOf(query);
        return query.lastError();
    });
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

// The newest row comes first, as GuideSchedule::layOut() expects when it settles overlaps. A
// programme that only touches the span, ending at its beginning or starting at its end, is left
// out.
LiveTvProgramInfos LiveTvDatabase::queryByChannelOverlapping(const QString &channelId, time_t from, time_t to)
{
    return execInfoQuery(
        "INDEXED BY channel_index WHERE channel_id = ? AND end > ? AND start < ? ORDER BY rowid DESC",
        {channelId, timeText(from), timeText(to)});
}

// Goes by the start alone, so a programme that began before the span is missing even if it is
// still on. EPGProgramsModel relies on the ascending order.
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

// A channel with overlapping rows counts once, and hidden channels count too.
int LiveTvDatabase::channelsOnAir(time_t at)
{
    return int(execNumberQuery("SELECT count(DISTINCT channel_id) FROM events WHERE start <= ? AND end > ?",
                               {timeText(at), timeText(at)})
                   .value_or(0));
}

std::optional<qint64> LiveTvDatabase::nextStart(time_t after, const QString &channelId)
{
    if (channelId.isEmpty())
        return execNumberQuery("SELECT min(start) FROM events WHERE start > ?", {timeText(after)});
    return execNumberQuery("SELECT min(start) FROM events WHERE start > ? AND channel_id = ?",
                           {timeText(after), channelId});
}

std::optional<qint64> LiveTvDatabase::lastEnd(time_t startBefore)
{
    // Goes by the latest start and not by the greatest end: with programmes from 10 to 14 and from
    // 12 to 13, the answer is 13.
    return execNumberQuery("SELECT end FROM events WHERE start < ? ORDER BY start DESC, end DESC LIMIT 1",
                           {timeText(startBefore)});
}

std::optional<qint64> LiveTvDatabase::execNumberQuery(const char *statement, const QVariantList &values)
{
    std::optional<qint64> number;
    m_file.read(statement, values, [&](const QSqlQuery &row) {
        // min() gives a row even when nothing matches, and it holds null; the number then stays
        // unset.
        if (!row.isNull(0))
            number = row.value(0).toLongLong();
    });
    return number;
}

LiveTvProgramInfos LiveTvDatabase::execInfoQuery(const char *condition, const QVariantList &values)
{
    LiveTvProgramInfos programs;
    const LiveTvChannelsData *channels = Application::instance()->liveTVChannels();
    m_file.read(QString(selectAll) + condition, values, [&](const QSqlQuery &row) {
        LiveTvProgramInfo program;
        program.channelId = row.value(3).toString();
        const LiveTvChannelItemPtr channel = channels->getChannelById(program.channelId);
        if (!channel || !channel->isVisible())
            return;
        program.programDbId = row.value(0).toString();
        program.startTime = row.value(1).toLongLong();
        program.endTime = row.value(2).toLongLong();
        program.title = row.value(4).toString();
        program.synopsis = row.value(5).toString();
        program.ratingTv = row.value(6).toString();
        programs.append(std::move(program));
    });
    return programs;
}

void LiveTvDatabase::deleteOldEntries()
{
    // The dumps stand outside the work, because each takes the writer's mutex, which write() holds
    // while the work runs.
    dumpAll();
    const qint64 now = WallClock::secsSinceEpoch();
    logInfo() << "about to remove entries older than" << now;
    const bool written = m_file.write([now](QSqlDatabase &database) {
        QSqlQuery query(database);
        // Times of fewer digits, which stand anywhere in the order, are from before 2001.
        query.prepare("DELETE FROM events WHERE end < ? OR length(start) < 10 OR length(end) < 10");
        query.addBindValue(timeText(now));
        if (!query.exec())
            logError() << "couldn't execute query: " << failureOf(query);
        return query.lastError();
    });
    if (written)
        logInfo() << "successfully removed old entries";
    dumpAll();
}

// On the writers' connection, since it reads the whole file and no viewer waits for it.
void LiveTvDatabase::dumpAll()
{
    int count = 0;
    m_file.write([&count](QSqlDatabase &database) {
        QSqlQuery query(database);
        query.setForwardOnly(true);
        if (!query.exec(selectAll))
            logError() << "couldn't execute query: " << failureOf(query);
        for (count = 0; query.next(); ++count) {
            logDebug() << "found row" << query.value(0).toString() << query.value(1).toString()
                       << query.value(2).toString() << query.value(3).toString();
        }
        // An error met while stepping through the rows is returned as well, so this full read can
        // also show write() that the file has to go.
        return query.lastError();
    });
    logInfo() << "found" << count << "records";
}

} // namespace velmo

#include "moc_livetvdatabase.cpp"
