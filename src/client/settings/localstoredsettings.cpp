/*
 * Holds a map in memory from the load in the constructor to the save in the destructor; changes
 * made in between reach the disk only through save(). A failed load leaves the damaged file in
 * place and sets a flag, on which the next save() acts.
 */
#include "localstoredsettings.h"

#include "settingsfile.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFile>

namespace velmo {

LocalStoredSettings::LocalStoredSettings(const QString &filePath, QObject *parent)
    : QObject(parent), m_filePath(filePath)
{
    load();
}

LocalStoredSettings::~LocalStoredSettings()
{
    save();
}

bool LocalStoredSettings::load()
{
    m_values.clear();
    m_loadFailed = false;
    if (!QFile::exists(m_filePath)) {
        logInfo() << "Local stored settings file does not exist, starting empty settings.";
        return true;
    }
    const auto root = SettingsFile::read(m_filePath, "Local stored settings");
    if (root)
        m_values = root->toQVariant().toMap();
    m_loadFailed = !root;
    return root.has_value();
}

bool LocalStoredSettings::save()
{
    // The flag is cleared as it is read, or the following save would put aside the intact file
    // written here.
    if (std::exchange(m_loadFailed, false))
        FileUtils::putAside(m_filePath);
    if (!SettingsFile::write(m_filePath, QVariant(m_values))) {
        logError() << "Local stored settings file cannot be open for write";
        return false;
    }
    logDebug() << "Saved local stored settings to" << m_filePath;
    return true;
}

bool LocalStoredSettings::reset()
{
    QFile::remove(m_filePath);
    return load();
}

} // namespace velmo

#include "moc_localstoredsettings.cpp"
