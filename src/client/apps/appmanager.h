#pragma once

#include "appdescriptor.h"
#include "appssettings.h"

#include <basekit/worker.h>

#include <QFileSystemWatcher>
#include <QVariantMap>

#include <chrono>
#include <functional>
#include <map>
#include <optional>

namespace velmo {

struct ApplicationData;

/// Knows the installed apps and starts them (appmanager.cpp); installs, upgrades and removes them
/// (appinstall.cpp, appremoval.cpp). QML knows it as "AppMgr". Owned by the Application; lives on the GUI
/// thread.
class AppManager : public QObject {
    Q_OBJECT

public:
    enum InstallResult { UpToDate, InstallUnderWay };

    enum Failure {
        NotInCatalogue,
        NoSettings,
        UnknownType,
        NoRoom,
        DownloadFailed,
        Cancelled,
        Untrusted,
        BadPackage,
        RemovalFailed,
    };
    Q_ENUM(Failure)

    explicit AppManager(QObject *parent = nullptr);
    ~AppManager() override;

    /// Called when the catalogue has been loaded.
    void init() {}

    /// With the file browser.
    const AppMap &installedApps() const { return m_installedApps; }
    /// Null also when its folder has gone, as when a developer has removed it.
    AppPointer installedApp(const QString &appId);
    /// The catalogue, with the developer's apps and the file browser put in.
    AppMap getServerAndLocalApps() const;
    bool isInstalledAppLocal(const QString &appId) const;

    /// Installs or upgrades the app first where that is needed. Only built-in and developer's apps start
    /// without the catalogue.
    Q_INVOKABLE void runApp(const QString &appId, const QVariantMap &appArgs = {});
    /// The version that is installed, though the catalogue has a newer one.
    Q_INVOKABLE void runWithoutUpgrade(const QString &appId);
    Q_INVOKABLE void appClosed();
    Q_INVOKABLE QString getSplashScreen(const QString &appId) const;

    // Of the last app that was asked for, whether it runs or not.
    Q_INVOKABLE QString currRunningAppId() const { return m_currentId; }
    Q_INVOKABLE QString currRunningAppVersion() const { return m_currentVersion; }
    Q_INVOKABLE QString currRunningAppPath() const { return m_currentPath; }
    Q_INVOKABLE QString currRunningAppName() const { return m_currentName; }

    // See AppsSettings.
    Q_INVOKABLE QVariant appSetting(const QString &key);
    Q_INVOKABLE bool setAppSetting(const QString &key, const QVariant &value);
    Q_INVOKABLE bool saveAppSetting();
    Q_INVOKABLE bool resetAppSetting();
    bool prepareAppSettings(const QString &appId) { return m_settings.setCurrApp(appId); }
    /// Gives QML the app's settings and its imports, and no other app's.
    Q_INVOKABLE bool prepareQmlApp(const QString &appId);

    /// A request for an app that is being installed joins that install.
    InstallResult installOrUpgradeAppIfNeeded(const AppPointer &desc, bool run, const QVariantMap &args);
    /// How much of the package has arrived, in percent; nothing unless the app is being installed.
    std::optional<int> installProgress(const QString &appId) const;
    /// Lets the install go on, but not start the app.
    Q_INVOKABLE void cancelLaunch(const QString &appId);
    /// Has no effect once the whole package is there.
    Q_INVOKABLE void cancelInstall(const QString &appId);
    /// A download of which nothing arrives for this long fails.
    void setStallLimit(std::chrono::milliseconds limit) { m_stallLimit = limit; }

    /// What the app has stored stays, for the next version.
    Q_INVOKABLE bool uninstallApp(const QString &appId);
    Q_INVOKABLE bool eraseAppData(const QString &appId);
    /// Web apps that have gone, also by hand, and whose pages have left data.
    QStringList goneWebApps() const;
    /// Tells whether that many bytes are free for apps, after removing those that ran least recently if need
    /// be. Built-in and developer's apps stay, as does the one that runs; one that is being upgraded goes
    /// first.
    void freeRequiredSize(qint64 required, const std::function<void(bool)> &then,
                          const QString &upgradedId = {});
    qint64 getInstalledAppsTotalSize() const;

signals:
    void runHtmlApp(QString url, QString splashUrl, bool stopMedia, int pauseKey, QVariantMap options);
    void runQmlApp(QString qmlPath, QVariantMap appArgs, QString splashUrl, bool stopMedia);
    void appRunFailed(QString errorMsg);
    void appInstallStarted(QString splashUrl);
    void appInstallComplete(bool success);

    // Several installs can be under way, so the screens need to be told of which app.
    /// It was installed or removed, or its install has moved on.
    void appChanged(QString appId);
    /// Follows each appRunFailed.
    void appFailed(QString appId, velmo::AppManager::Failure failure);
    /// Comes before the app starts, which cancelLaunch() can still prevent.
    void appInstalled(QString appId);
    void appRemovedForRoom(QString appId);

private:
    AppPointer fileBrowser() const;
    void loadInstalledApps();
    void loadAppsLastRunDates();
    void saveAppsLastRunDates();
    void noticeChange(const QString &folder);
    void noticeLocalApp(const QString &appId);
    void actualRunApp(const AppPointer &desc, const QVariantMap &args);
    void reportLaunch(const AppDesc &desc);
    void fail(const QString &appId, Failure failure, const QString &message);

    void installApp(const AppPointer &desc, bool run, const QVariantMap &args);
    void prepareDownload(ApplicationData &install);
    void zipDownloadComplete(ApplicationData &install, const QString &errMsg);
    void downloadComplete(ApplicationData &install);
    void extract(ApplicationData &install, qint64 size);
    void extractComplete(ApplicationData &install, bool extracted);
    void installError(ApplicationData &install, Failure failure, const QString &message);
    std::unique_ptr<ApplicationData> release(ApplicationData &install);
    bool removeApps(qint64 bytes, const QString &upgradedId);
    void announceRoom(const QString &appId);

    AppMap m_installedApps;
    QFileSystemWatcher m_folders;
    /// By app id.
    std::map<QString, std::unique_ptr<ApplicationData>> m_installs;
    std::chrono::milliseconds m_stallLimit{30'000};
    QString m_currentId;
    QString m_currentName;
    QString m_currentPath;
    QString m_currentVersion;
    /// Empty while no app runs.
    QString m_runningId;
    AppsSettings m_settings;
    Worker m_disk;
};

} // namespace velmo
