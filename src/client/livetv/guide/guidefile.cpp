/*
 * Runs SQL on the guide's file, writes on one connection and reads on another. A write opens the
 * file when it isn't open, runs the work in a transaction and has an error judged; a failed read
 * is judged too. The verdict is only a flag, which the next round of a write acts on by putting
 * the file aside and starting an empty one. Where both mutexes are needed, the writer's is taken
 * first, and reads lock only their own.
 */
#include "guidefile.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFile>
#include <QFileInfo>

#include <filesystem>

namespace velmo {

namespace {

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

bool holdsGuide(const QString &path)
{
    const QString name = "livetv-candidate";
    bool good = false;
    {
        // The connection and its query must be gone before removeDatabase(), which is why they
        // live in a block of their own.
        QSqlDatabase candidate = QSqlDatabase::addDatabase("QSQLITE", name);
        candidate.setDatabaseName(path);
        candidate.open();
        QSqlQuery check(candidate);
        // The select fails when the table or a column is missing, while a table without rows
        // passes.
        good = check.exec("SELECT id, start, end, channel_id, title, synopsis, rating FROM events LIMIT 1") &&
               check.exec("PRAGMA quick_check") && check.next() && check.value(0) == "ok";
    }
    QSqlDatabase::removeDatabase(name);
    return good;
}

} // namespace

GuideFile::GuideFile(const QString &path) : m_path(path)
{
    for (auto [connection, name] : {std::pair(&m_writer, "livetv"), std::pair(&m_reader, "livetv-reader")}) {
        connection->database = QSqlDatabase::addDatabase("QSQLITE", name);
        connection->database.setDatabaseName(path);
        // In milliseconds. Only other programs lock the file, and the interface can't wait for them.
        connection->database.setConnectOptions("QSQLITE_BUSY_TIMEOUT=50");
    }
    // The work is empty because write() itself opens the file, creates the table and replaces a
    // file that can't be used. The future is the last member, so the others exist before the
    // thread starts.
    m_firstOpening =
        std::async(std::launch::async, [this] { return write([](QSqlDatabase &) { return QSqlError(); }); });
}

GuideFile::~GuideFile()
{
    m_firstOpening.wait();
    close();
    for (Connection *connection : {&m_reader, &m_writer}) {
        // The exchange drops our handle of the connection, since Qt wants none left when the name
        // is removed.
        const QString name = std::exchange(connection->database, {}).connectionName();
        QSqlDatabase::removeDatabase(name);
    }
}

bool GuideFile::write(const Work &work)
{
    const std::lock_guard lock(m_writer.mutex);
    // The second round is for a file that the first has found unusable. When a read has already
    // marked it, the first round puts it aside.
    for (int attempts = 0; attempts < 2; ++attempts) {
        if (m_unusable) {
            abandon();
            QFile::remove(m_path + ".bad");
            FileUtils::putAside(m_path);
        }
        const QSqlError error = attempt(work);
        if (!error.isValid())
            return true;
        logError() << "error" << error.text();
        judge(error);
        if (!m_unusable)
            return false;
    }
    return false;
}

QSqlError GuideFile::attempt(const Work &work)
{
    QSqlDatabase &database = m_writer.database;
    // The opening comes before the transaction, in which SQLite couldn't switch to the write-ahead
    // log. After a failure half way, close() makes the next write begin again with the whole
    // schema.
    if (!database.isOpen()) {
        if (const QSqlError error = open(); error.isValid()) {
            close();
            return error;
        }
    }
    if (!database.transaction())
        return database.lastError();
    QSqlError error = work(database);
    if (!error.isValid() && !database.commit())
        error = database.lastError();
    if (error.isValid())
        database.rollback();
    return error;
}

void GuideFile::read(const QString &statement, const QVariantList &values,
                     const std::function<void(const QSqlQuery &)> &takeRow)
{
    m_firstOpening.wait();
    const std::lock_guard lock(m_reader.mutex);
    if (!m_reader.database.isOpen())
        return;
    QSqlQuery query(m_reader.database);
    query.setForwardOnly(true);
    if (query.prepare(statement)) {
        for (const QVariant &value : values)
            query.addBindValue(value);
        query.exec();
        // takeRow runs under the reader's mutex and so must not read from the guide itself.
        while (query.next())
            takeRow(query);
    }
    if (const QSqlError error = query.lastError(); error.isValid()) {
        logError() << "failed to exec query (query" << statement << ", error" << error.text() << ")";
        judge(error);
    }
}

QSqlError GuideFile::open()
{
    if (!m_writer.database.open())
        return m_writer.database.lastError();
    QSqlQuery query(m_writer.database);
    for (const char *statement : schema) {
        if (!query.exec(statement))
            return query.lastError();
    }
    const std::lock_guard lock(m_reader.mutex);
    return m_reader.database.open() ? QSqlError() : m_reader.database.lastError();
}

void GuideFile::close()
{
    {
        const std::lock_guard lock(m_reader.mutex);
        m_reader.database.close();
    }
    m_writer.database.close();
}

// read() calls this without the writer's mutex, so it does no more than set the atomic flag. If
// the free space can't be found out, space() gives the largest number, and the code alone decides.
void GuideFile::judge(const QSqlError &error)
{
    constexpr int busy = 5, locked = 6, full = 13;
    // With less than this, SQLite fails in other ways too.
    constexpr uintmax_t leastRoom = 1 << 20;
    const int code = error.nativeErrorCode().toInt();
    std::error_code unknown;
    const auto disk = std::filesystem::space(QFileInfo(m_path).path().toStdString(), unknown);
    if (code != busy && code != locked && code != full && disk.available >= leastRoom)
        m_unusable = true;
}

void GuideFile::abandon()
{
    close();
    m_unusable = false;
    // Beside a read-only guide, SQLite makes both read-only, too.
    for (const char *companion : {"-wal", "-shm"})
        QFile::remove(m_path + companion);
}

bool GuideFile::replaceWith(const QString &path)
{
    const std::lock_guard lock(m_writer.mutex);

    // Only a file of the same file system can take the old one's place in one step.
    const QString beside = m_path + ".new";
    QFile::remove(beside);
    // The file is moved before it is checked, so the caller loses it even when it holds no guide.
    if (!QFile::rename(path, beside) || !holdsGuide(beside)) {
        logError() << "cannot take a guide from" << path;
        QFile::remove(beside);
        return false;
    }

    abandon();
    const bool replaced = ::rename(QFile::encodeName(beside), QFile::encodeName(m_path)) == 0;
    if (!replaced)
        logError() << "cannot replace" << m_path << qt_error_string();
    // This runs even after a failed rename, because abandon() has closed our own file and reads
    // would find nothing until it is open again.
    return !attempt([](QSqlDatabase &) { return QSqlError(); }).isValid() && replaced;
}

QSqlError GuideFile::lastError() const
{
    const std::lock_guard lock(m_writer.mutex);
    return m_writer.database.lastError();
}

} // namespace velmo
