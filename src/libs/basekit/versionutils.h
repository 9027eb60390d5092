#pragma once

#include <QString>

namespace velmo {

class VersionUtils {
public:
    /// -1, 0 or 1 as the first dotted version is older than, equal to or newer than the second.
    /// A part that is no number counts as 0, and "1.2" is older than "1.2.0".
    static int compare(const QString &first, const QString &second);
};

} // namespace velmo
