/*
 * Keeps one app's settings open at a time, in a JSON file in that app's data folder. setCurrApp()
 * has to succeed before get(), set(), save() or reset() can work on anything, while the static
 * functions and erase() take any app's id.
 */
#include "appssettings.h"

#include "appdescriptor.h"
#include "appfolder.h"
#include "application.h"
#include "settings/localstoredsettings.h"

#include <basekit/logger.h>

#include <QDir>
#include <QJSValue>

namespace velmo {

namespace {

constexpr char settingsFile[] = "/settings.json";

QString dataFolder(const QString &appId)
{
    return Application::instance()->applicationsDataDirectory() + appId;
}

} // namespace

// Defined here, where LocalStoredSettings is a complete type, as the unique_ptr needs that to
// delete it.
AppsSettings::AppsSettings() = default;
AppsSettings::~AppsSettings() = default;

QString AppsSettings::webFolder(const QString &appId)
{
    return dataFolder(appId) + "/web";
}

bool AppsSettings::hasValues(const QString &appId)
{
    // A file of at most three bytes holds no more than an empty object, and a missing one has size
    // 0; neither counts as saved values.
    return QFileInfo(dataFolder(appId) + settingsFile).size() > qstrlen("{}\n") ||
           QFileInfo::exists(webFolder(appId));
}

bool AppsSettings::setCurrApp(const QString &appId)
{
    const QString folder = dataFolder(appId);
    // The id is checked before mkdir(), so an invalid one never creates a folder.
    if (!AppDesc::isValidId(appId) || !(QDir(folder).exists() || QDir().mkdir(folder))) {
        logError() << "Could not create app data dir, aborting:" << folder;
        return false;
    }
    m_store.reset(); // Writes its file, which may be the one that is read next.
    m_store = std::make_unique<LocalStoredSettings>(folder + settingsFile);
    m_appId = appId;
    return true;
}

QVariant AppsSettings::get(const QString &key)
{
    return m_store && m_store->exists(key) ? (*m_store)[key] : QVariant();
}

bool AppsSettings::set(const QString &key, const QVariant &value)
{
    if (!m_store)
        return false;
    // A script's arrays and objects arrive as handles into its engine, which ends with the app.
    (*m_store)[key] =
        value.userType() == qMetaTypeId<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
    return true;
}

bool AppsSettings::save()
{
    return m_store && m_store->save();
}

bool AppsSettings::reset()
{
    return m_store && m_store->reset();
}

bool AppsSettings::erase(const QString &appId, Worker &disk)
{
    // The store writes its file when it is destroyed, so it has to go before the folder does.
    // Afterwards nothing is current until the next setCurrApp().
    if (appId == m_appId)
        m_store.reset();
    return AppDesc::isValidId(appId) && AppFolder::remove(dataFolder(appId), disk);
}

} // namespace velmo
