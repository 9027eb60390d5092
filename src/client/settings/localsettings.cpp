#include "localsettings.h"

#include "application.h"
#include "device/deployment.h"

#include <basekit/logger.h>
#include <basekit/qobjecthelper.h>

#include <QDir>
#include <QtConcurrentRun>

namespace velmo {

LocalSettings::LocalSettings(const QString &userDirectory, QObject *parent)
    : QObject(parent), m_file(userDirectory)
{
    load();
}

LocalSettings::~LocalSettings()
{
    waitForSave();
}

void LocalSettings::load()
{
    if (m_loaded)
        return;
    if (const auto values = m_file.read()) {
        const QSignalBlocker silence(this);
        QObjectHelper::qvariant2qobject(*values, this);
        m_loaded = true;
    }
}

void LocalSettings::save()
{
    const std::lock_guard lock(m_mutex);
    if (!std::exchange(m_changed, false))
        return;
    m_unwritten = QObjectHelper::qobject2qvariant(this, {"objectName"});
    if (!std::exchange(m_taskRuns, true))
        m_task = QtConcurrent::run(this, &LocalSettings::asyncSave);
}

/// Goes on while new values arrive, so that the last save() is written even if the event loop has ended.
void LocalSettings::asyncSave()
{
    std::unique_lock lock(m_mutex);
    while (const auto values = std::exchange(m_unwritten, std::nullopt)) {
        lock.unlock();
        const bool written = m_file.write(*values);
        lock.lock();
        if (!written && !m_unwritten)
            m_changed = true;
        QMetaObject::invokeMethod(
            this, [this, written] { onFutureStoreFinished(written); }, Qt::QueuedConnection);
    }
    m_taskRuns = false;
}

void LocalSettings::onFutureStoreFinished(bool written)
{
    if (!written) {
        logError() << "failed to save settings";
        return;
    }
    emit saved();
    logInfo() << "Saved local settings to" << m_file.path();
}

void LocalSettings::waitForSave()
{
    read(m_task).waitForFinished();
}

void LocalSettings::clear()
{
    waitForSave();
    m_file.remove();
}

QVariant LocalSettings::getBackgrounds() const
{
    const QString folder = Application::instance()->skinDirectory() + "/backgrounds";
    QVariantList paths;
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
