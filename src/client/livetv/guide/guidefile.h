#pragma once

#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <QVariant>

#include <atomic>
#include <functional>
#include <future>
#include <mutex>

namespace velmo {

/// The SQLite file of the guide. Writers share one connection and readers another, with a write-ahead log
/// between them, so that a query never waits for a writer's disk. Any thread may call.
///
/// The guide is only a cache of the broadcast: a file that can't be used is put aside, and an empty one takes
/// its place. A lock and a full disk pass: meanwhile there is nothing to read, and every write tries anew.
class GuideFile {
public:
    /// Answers with the error that has ended it, if any.
    using Work = std::function<QSqlError(QSqlDatabase &)>;

    /// Returns before the file is open. Until then a read waits.
    explicit GuideFile(const QString &path);
    ~GuideFile();

    /// Does the work in one transaction; once more when the file had to be put aside. False when nothing has
    /// been written.
    bool write(const Work &work);
    void read(const QString &statement, const QVariantList &values,
              const std::function<void(const QSqlQuery &)> &takeRow);

    /// Puts another guide's file in the place of ours. When it holds none, or anything else fails, ours stays
    /// and the result is false.
    bool replaceWith(const QString &path);
    QSqlError lastError() const;

private:
    struct Connection {
        QSqlDatabase database;
        mutable std::mutex mutex;
    };

    // With the writer's mutex held.
    QSqlError open();
    void close();
    /// Makes way for another file, which would take the log of this one for its own.
    void abandon();
    QSqlError attempt(const Work &work);
    /// Notes whether the file has to go.
    void judge(const QSqlError &error);

    const QString m_path;
    Connection m_writer, m_reader;
    std::atomic<bool> m_unusable{false};
    std::future<bool> m_firstOpening;
};

} // namespace velmo
