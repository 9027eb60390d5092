#pragma once

#include <QString>

namespace velmo {

/// Measures and unpacks zip archives. Any thread.
class ZipUtils {
public:
    /// 0 for a file that is no archive.
    static qint64 uncompressedSize(const QString &zipFile);

    /// Writes each entry to destDir + its name, so destDir normally ends with "/". An archive with a name
    /// that is absolute or holds ".." is refused whole; after other failures the entries before stay.
    static bool uncompress(const QString &zipFile, const QString &destDir);
};

} // namespace velmo
