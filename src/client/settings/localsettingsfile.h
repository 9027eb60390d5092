#pragma once

#include <QVariantMap>

#include <optional>

namespace velmo {

/// "settings2.json" and its backup, "settings2.json.tmp". At any moment each of the two is complete.
/// Holds nothing but the paths, so any thread may use it.
class LocalSettingsFile {
public:
    explicit LocalSettingsFile(const QString &userDirectory);

    QString path() const { return m_path; }

    /// The stored values, from the backup where the file itself is missing or damaged. Takes over the files
    /// of an older installation and puts damaged ones aside.
    std::optional<QVariantMap> read() const;
    bool write(const QVariantMap &values) const;
    void remove() const;

private:
    QString m_path;
    QString m_oldPath;
};

} // namespace velmo
