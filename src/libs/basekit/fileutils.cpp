#include "fileutils.h"

#include "logger.h"

#include <QDir>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace velmo {
namespace {

QFileInfoList entriesOf(const QString &folder)
{
    return QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                                      QDir::DirsFirst | QDir::Name);
}

void syncFolderOf(const QString &path)
{
    const int folder = open(QFile::encodeName(QFileInfo(path).absolutePath()), O_RDONLY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
}

} // namespace

bool FileUtils::freeTotalSpace(const QString &path, qint64 &freeBytes, qint64 &totalBytes)
{
    struct statvfs system;
    if (statvfs(path.toUtf8(), &system) != 0) {
        const int error = errno;
        logDebug() << (QFileInfo::exists(path) ? "statfs failed:" : "stat failed:") << std::strerror(error);
        return false;
    }
    freeBytes = qint64(system.f_frsize) * system.f_bavail;
    totalBytes = qint64(system.f_frsize) * system.f_blocks;
    return true;
}

bool FileUtils::deleteDir(const QString &dirName)
{
    // Without its trailing slash, or a link would pass for the folder it names.
    const QFileInfo folder(QDir::cleanPath(dirName));
    if (folder.isSymLink())
        return QFile::remove(folder.filePath());
    if (!folder.isDir())
        return true;
    for (const QFileInfo &entry : entriesOf(dirName)) {
        if (!(entry.isDir() ? deleteDir(entry.absoluteFilePath()) : QFile::remove(entry.absoluteFilePath())))
            return false;
    }
    return QDir().rmdir(dirName);
}

qint64 FileUtils::dirSize(const QString &dirName)
{
    if (!QFileInfo(dirName).isDir())
        return -1;
    qint64 size = 0;
    for (const QFileInfo &entry : entriesOf(dirName)) {
        if (!entry.isSymLink())
            size += entry.isDir() ? dirSize(entry.absoluteFilePath()) : entry.size();
    }
    return size;
}

bool FileUtils::writeAtomically(const QString &path, const QByteArray &content)
{
    // One fixed name, so that drafts which power cuts leave behind don't pile up.
    const QByteArray name = QFile::encodeName(path);
    const QByteArray draftName = name + ".new";
    unlink(draftName);
    const int descriptor = open(draftName, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    QFile draft;
    if (descriptor < 0 ||
        !draft.open(descriptor, QIODevice::WriteOnly | QIODevice::Unbuffered, QFile::AutoCloseHandle) ||
        draft.write(content) != content.size() || fsync(descriptor) != 0 ||
        std::rename(draftName, name) != 0) {
        const int error = errno;
        unlink(draftName);
        logError() << "cannot write" << path << std::strerror(error);
        return false;
    }
    syncFolderOf(path);
    return true;
}

bool FileUtils::putAside(const QString &path)
{
    QString aside = path + ".bad";
    for (int number = 1; QFileInfo::exists(aside); ++number)
        aside = path + ".bad" + QString::number(number);
    if (std::rename(QFile::encodeName(path), QFile::encodeName(aside)) != 0) {
        const int error = errno;
        logError() << "cannot put the damaged file" << path << "aside:" << std::strerror(error);
        return false;
    }
    logWarning() << "put the damaged file" << path << "aside as" << aside;
    return true;
}

} // namespace velmo
