/*
 * Moves settings between the properties and the file as a map of names and values. save() copies
 * the properties under the lock, asyncSave() writes the copy on the worker, and the result returns
 * to the object's own thread, where the signals are emitted.
 */
#include "localsettings.h"

#include "device/deployment.h"

#include <basekit/logger.h>
#include <basekit/qobjecthelper.h>

#include <QDir>

namespace velmo {

LocalSettings::LocalSettings(const QString &userDirectory, QObject *parent)
    : QObject(parent), m_file(userDirectory)
{
    load();
}

void LocalSettings::load()
{
    if (m_loaded)
        return;
    if (const auto values = m_file.read()) {
        // Filling the properties from the file is no change that receivers should hear of.
        const QSignalBlocker silence(this);
        QObjectHelper::qvariant2qobject(*values, this);
        m_loaded = true;
    }
}

void LocalSettings::save()
{
    const std::lock_guard lock(m_mutex);
    // Cleared before the copy and under the same lock, so a change by another thread is either in
    // this copy or raises the flag for the next save().
    if (!std::exchange(m_changed, false))
        return;
    const QVariantMap values = QObjectHelper::qobject2qvariant(this, {"objectName"});
    m_writer.runNewest("save", [this, values] { asyncSave(values); });
}

void LocalSettings::asyncSave(const QVariantMap &values)
{
    const bool written = m_file.write(values);
    if (!written) {
        const std::lock_guard lock(m_mutex);
        m_changed = true;
    }
    QMetaObject::invokeMethod(this, [this, written] { onFutureStoreFinished(written); });
}

void LocalSettings::onFutureStoreFinished(bool written)
{
    if (!written) {
        logError() << "failed to save settings";
        emit saveFailed();
        return;
    }
    emit saved();
    logInfo() << "Saved local settings to" << m_file.path();
}

void LocalSettings::waitForSave()
{
    m_writer.waitUntilIdle();
}

void LocalSettings::clear()
{
    // A save still under way would bring the file back after its removal.
    waitForSave();
    m_file.remove();
}

QVariant LocalSettings::getBackgrounds() const
{
    const QString folder = m_skinDirectory + "/backgrounds";
    QVariantList paths;
    // Sorted by name regardless of case, so the pictures keep one order.
    for (const QString &name : QDir(folder).entryList(QDir::Files, QDir::Name | QDir::IgnoreCase))
        paths.append(QString(folder + '/' + name));
    return paths;
}

QString LocalSettings::serverHost() const
{
    const QString host = read(m_serverHost);
    return host.isEmpty() ? Deployment::current().serverHost : host;
}

QString LocalSettings::zuvadARServerHost() const
{
    const QString host = read(m_zuvadARServerHost);
    return host.isEmpty() ? Deployment::current().recordingHost : host;
}

void LocalSettings::setUseNullscanner(bool use)
{
    const std::lock_guard lock(m_mutex);
    m_useNullscanner = use;
}

void LocalSettings::setEnableLiveTVCC(bool enable)
{
    logDebug() << Q_FUNC_INFO << "old" << getEnableLiveTVCC() << "new" << enable;
    change(m_enableLiveTVCC, false, &LocalSettings::enableLiveTVCCChanged);
}

} // namespace velmo

#include "moc_localsettings.cpp"
