#pragma once

#include <QString>

#include <optional>

namespace velmo {

/// The folders that the program works in.
struct Directories {
    /// Finds the folders from the environment and makes the missing ones; nothing when one can't be made.
    static std::optional<Directories> prepare(const QString &executableFolder);

    QString app;
    QString temp;
    QString user;
    /// These two end with a slash.
    QString applications;
    QString applicationsData;
};

} // namespace velmo
