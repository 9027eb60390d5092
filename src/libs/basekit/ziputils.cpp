#include "ziputils.h"

#include "logger.h"

#include <QDir>

#include <zlib.h>
#include <zzip/lib.h>

#include <memory>
#include <sys/stat.h>

namespace velmo {
namespace {

using Archive = std::unique_ptr<ZZIP_DIR, decltype(&zzip_dir_close)>;

struct Entry {
    QByteArray name;
    qint64 size;
    quint32 crc;
};

Archive openArchive(const QString &zipFile, zzip_error_t *error = nullptr)
{
    return {zzip_dir_open(zipFile.toLocal8Bit(), error), zzip_dir_close};
}

QVector<Entry> entriesOf(const Archive &archive)
{
    QVector<Entry> entries;
    // The record that the next read describes is the only place where the library keeps the checksum.
    while (const zzip_dir_hdr *record = archive ? archive->hdr : nullptr) {
        if (ZZIP_DIRENT entry; zzip_dir_read(archive.get(), &entry))
            entries.append({entry.d_name, quint32(entry.st_size), record->d_crc32});
    }
    return entries;
}

bool leavesItsFolder(const Entry &entry)
{
    return entry.name.startsWith('/') || entry.name.split('/').contains("..");
}

bool copy(ZZIP_FILE *source, const Entry &entry, QFile &target)
{
    uLong crc = 0;
    char buffer[8192];
    for (;;) {
        const zzip_ssize_t count = zzip_file_read(source, buffer, sizeof buffer);
        if (count == 0 && target.pos() == entry.size && crc == entry.crc)
            return true;
        if (count <= 0 || target.pos() + count > entry.size) {
            logDebug() << "Error reading zip file:" << zzip_strerror(ZZIP_CORRUPTED);
            return false;
        }
        crc = crc32(crc, reinterpret_cast<const Bytef *>(buffer), uInt(count));
        if (target.write(buffer, count) != count) {
            logDebug() << "Error writing output file";
            return false;
        }
    }
}

bool extract(const Archive &archive, const Entry &entry, const QString &destDir)
{
    const std::unique_ptr<ZZIP_FILE, decltype(&zzip_file_close)> source(
        zzip_file_open(archive.get(), entry.name, 0), zzip_file_close);
    if (!source) {
        logDebug() << "Error zzip_file_open:" << zzip_strerror_of(archive.get());
        return false;
    }

    const QString path = destDir + QString::fromLocal8Bit(entry.name);
    QDir().mkpath(QFileInfo(path).absolutePath());
    if (path.endsWith('/'))
        return true;

    logDebug() << "output to" << path;
    QFile target(path);
    if (!target.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) {
        logDebug() << "Error opening file for output" << path;
        return false;
    }
    if (!copy(source.get(), entry, target)) {
        target.remove();
        return false;
    }
    fchmod(target.handle(), 0755);
    return true;
}

} // namespace

qint64 ZipUtils::uncompressedSize(const QString &zipFile)
{
    const Archive archive = openArchive(zipFile);
    logDebug() << "Queried" << zipFile << static_cast<const void *>(archive.get());
    qint64 size = 0;
    for (const Entry &entry : entriesOf(archive))
        size += entry.size;
    return size;
}

bool ZipUtils::uncompress(const QString &zipFile, const QString &destDir)
{
    zzip_error_t error = ZZIP_NO_ERROR;
    const Archive archive = openArchive(zipFile, &error);
    if (!archive) {
        logDebug() << "Error opening zip file" << zipFile << "error:" << zzip_strerror(error);
        return false;
    }

    const QVector<Entry> entries = entriesOf(archive);
    const auto unsafe = std::find_if(entries.begin(), entries.end(), leavesItsFolder);
    if (unsafe != entries.end()) {
        logDebug() << "Error opening file for output" << QString(destDir + unsafe->name);
        return false;
    }
    return std::all_of(entries.begin(), entries.end(),
                       [&](const Entry &entry) { return extract(archive, entry, destDir); });
}

} // namespace velmo
