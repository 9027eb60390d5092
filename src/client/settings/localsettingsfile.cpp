/*
 * Reads, writes and deletes a settings map kept as JSON in a main file with a backup beside it. A
 * read first moves files with the older name to the new one, then tries the main file and falls
 * back on the backup. A write goes to the backup first and to the main file after it. The values
 * aren't kept here, so each read goes to the disk.
 */
#include "localsettingsfile.h"

#include "settingsfile.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFileInfo>

namespace velmo {
namespace {

QString backupOf(const QString &path)
{
    return path + ".tmp";
}

void takeOver(const QString &oldPath, const QString &path)
{
    if (!QFile::exists(oldPath))
        return;
    // QFile::rename() doesn't overwrite, so a file that already has the new name wins over the old
    // one.
    QFile::rename(oldPath, path);
    logInfo() << "Rename old settings file" << oldPath << "to" << path;
}

std::optional<json::Value> readOrPutAside(const QString &path)
{
    if (!QFile::exists(path))
        return {};
    auto root = SettingsFile::read(path, "Local settings");
    if (!root)
        FileUtils::putAside(path);
    return root;
}

std::optional<json::Value> readFileOrBackup(const QString &path)
{
    const QFileInfo file(path), backup(backupOf(path));
    if (!file.exists() && !backup.exists()) {
        logError() << "Local settings file does not exist, cannot load";
        return {};
    }
    if (file.exists() && file.size() == 0 && backup.size() > 0) {
        logWarning() << "The settings.json file is zero size. We will use the backup";
        return readOrPutAside(backup.filePath());
    }
    if (auto root = readOrPutAside(path))
        return root;

    // The display server reads the main file only, so it is restored at once.
    auto root = readOrPutAside(backup.filePath());
    if (root)
        SettingsFile::write(path, *root);
    return root;
}

} // namespace

LocalSettingsFile::LocalSettingsFile(const QString &userDirectory)
    : m_path(userDirectory + "/settings2.json"), m_oldPath(userDirectory + "/settings.json")
{
}

std::optional<QVariantMap> LocalSettingsFile::read() const
{
    takeOver(m_oldPath, m_path);
    takeOver(backupOf(m_oldPath), backupOf(m_path));

    const auto root = readFileOrBackup(m_path);
    if (!root)
        return {};
    logInfo() << "Loaded local settings from " << m_path
              << " Content:" << SettingsFile::maskedText(*root, {"userPassword", "networkConfig.password"});
    return root->toQVariant().toMap();
}

bool LocalSettingsFile::write(const QVariantMap &values) const
{
    const json::Value root{QVariant(values)};
    // If the backup can't be written, && stops here and the main file keeps its former values.
    if (SettingsFile::write(backupOf(m_path), root) && SettingsFile::write(m_path, root))
        return true;
    logError() << "Local settings file cannot be open for write";
    return false;
}

void LocalSettingsFile::remove() const
{
    // The old names go too, or the next read() would take those files over and bring the values
    // back.
    for (const QString &path : {m_path, backupOf(m_path), m_oldPath, backupOf(m_oldPath)})
        QFile::remove(path);
}

} // namespace velmo
