#include "fileutils.h"

#include "logger.h"

#include <QDir>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace velmo {
namespace {

// The standard library takes names as the bytes that they are; Qt passes over those that it can't decode.
namespace fs = std::filesystem;

std::vector<fs::path> entriesOf(const fs::path &folder)
{
    std::vector<fs::path> entries;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
        entries.push_back(entry->path());
    return entries;
}

bool isRealFolder(const fs::path &path)
{
    std::error_code error;
    return fs::is_directory(fs::symlink_status(path, error));
}

bool removeTree(const fs::path &path)
{
    bool emptied = true;
    if (isRealFolder(path)) {
        for (const fs::path &entry : entriesOf(path))
            emptied &= removeTree(entry);
    }
    std::error_code error;
    if (emptied && !fs::remove(path, error) && error)
        logError() << "cannot remove" << QFile::decodeName(path.c_str()) << error.message().c_str();
    return emptied && !error;
}

qint64 sizeOfTree(const fs::path &folder)
{
    qint64 size = 0;
    for (const fs::path &entry : entriesOf(folder)) {
        if (struct stat status; lstat(entry.c_str(), &status) == 0)
            size += S_ISDIR(status.st_mode)   ? sizeOfTree(entry)
                    : S_ISREG(status.st_mode) ? status.st_size
                                              : 0;
    }
    return size;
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
    return (!folder.isSymLink() && !folder.isDir()) ||
           removeTree(QFile::encodeName(folder.filePath()).constData());
}

qint64 FileUtils::dirSize(const QString &dirName)
{
    return QFileInfo(dirName).isDir() ? sizeOfTree(QFile::encodeName(dirName).constData()) : -1;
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
