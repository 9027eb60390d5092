/*
 * Gives GoogleTest readable text for Qt strings, bytes and variants, and gives tests their waits
 * and files. waitUntil() checks its condition between short calls of runFor(), whose local event
 * loop lets timers and sockets work meanwhile. writeFile() and fillDisk() report trouble as test
 * failures, whereas readFile() just gives an empty array.
 */
#include "testing.h"

#include <QDeadlineTimer>
#include <QDebug>
#include <QDir>
#include <QEventLoop>
#include <QStorageInfo>
#include <QTemporaryFile>
#include <QTimer>

void PrintTo(const QString &text, std::ostream *out)
{
    *out << '"' << text.toStdString() << '"';
}

void PrintTo(const QByteArray &bytes, std::ostream *out)
{
    *out << testing::PrintToString(bytes.toStdString());
}

void PrintTo(const QVariant &variant, std::ostream *out)
{
    QString text;
    QDebug(&text) << variant;
    *out << text.toStdString();
}

namespace velmo::test {

bool waitUntil(const std::function<bool()> &condition, std::chrono::milliseconds limit)
{
    const QDeadlineTimer deadline(limit);
    // The condition comes before the deadline, so it is tried at least once, even with a limit of
    // 0.
    while (!condition()) {
        if (deadline.hasExpired())
            return false;
        runFor(5ms);
    }
    return true;
}

void runFor(std::chrono::milliseconds time)
{
    QEventLoop loop;
    QTimer::singleShot(time, Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

QByteArray readFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void writeFile(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).absolutePath());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly)) << path.toStdString();
    ASSERT_EQ(file.write(content), content.size());
}

std::shared_ptr<void> fillDisk(const QString &folder)
{
    if (QStorageInfo(folder).rootPath() != folder) {
        ADD_FAILURE() << folder.toStdString() << " is no disk of its own";
        return nullptr;
    }
    const QByteArray piece(1 << 20, 'x');
    auto filler = std::make_shared<QTemporaryFile>(folder + "/filler");
    EXPECT_TRUE(filler->open());
    // A write that fails or takes less than the whole MiB ends the loop. The temporary file is
    // deleted with the last copy of the result, which frees the room again.
    while (filler->write(piece) == piece.size()) {
    }
    return filler;
}

} // namespace velmo::test
