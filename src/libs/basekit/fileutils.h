#pragma once

#include <QByteArray>
#include <QString>

namespace velmo {

/// Space, folder trees, and files that must survive a power cut. Any thread.
class FileUtils {
public:
    /// Of the file system that holds the path; false leaves both values alone.
    static bool freeTotalSpace(const QString &path, qint64 &freeBytes, qint64 &totalBytes);

    /// True when the folder is gone or never existed. Links are removed, never followed. What can't be
    /// removed is logged, and doesn't keep the rest from going.
    static bool deleteDir(const QString &dirName);
    /// The bytes of all files below the folder, links counting nothing; -1 when it does not exist.
    static qint64 dirSize(const QString &dirName);

    /// Writes the content under another name, waits for the disk and renames it: whenever the power
    /// fails, the file is whole, old or new. Only its owner may read it. A failure is logged.
    /// One writer at a time for each path.
    static bool writeAtomically(const QString &path, const QByteArray &content);
    /// Renames a damaged file to path + ".bad" (".bad1", ... when that is taken) and logs it.
    static bool putAside(const QString &path);
};

} // namespace velmo
