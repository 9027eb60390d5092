#pragma once

#include "managers.h"
#include "system/directories.h"

#include <QApplication>
#include <QElapsedTimer>

class QNetworkAccessManager;
class QQmlEngine;

namespace velmo {

class LiveTvDatabase;

/// The program: owns every manager and hands them out, and is what QML knows as "Application".
/// Lives on the GUI thread; the accessors may be used from any thread once initialize() has returned.
class Application : public QApplication {
    Q_OBJECT
    Q_PROPERTY(bool networkResourcesState READ networkResourcesLoaded NOTIFY loadNetworkResourcesComplete)
    Q_PROPERTY(QString browserPage READ readBrowserPage CONSTANT)
    Q_PROPERTY(QString upTime READ upTime)
    Q_PROPERTY(bool useServer READ useServer CONSTANT)
    Q_PROPERTY(bool autoFTU READ autoFTU CONSTANT)

public:
    enum NetworkResourcesStage : int { StageZero, StageOne, StageTwo, StageThree };
    Q_ENUM(NetworkResourcesStage)

    /// The keys that these buttons of the remote control produce.
    enum VelmoKeys {
        BackKey = Qt::Key_Escape,
        InfoKey = Qt::Key_Tab,
        SelectKey = Qt::Key_Return,
        HomeKey = Qt::Key_Home,
    };
    Q_ENUM(VelmoKeys)

    enum RebootCause {
        ResetButton,
        HardwareFailure,
        SoftwareFailure,
        UpgradeRequest,
        RecoveryRequest,
        RemoteRequest,
        RecoveryButton,
        RmaButton,
        RemoteFactoryRestore,
    };
    Q_ENUM(RebootCause)

    static Application *create(int &argc, char **argv);
    static Application *instance();
    ~Application() override;

    // The steps of the start, in their order.
    /// False when the skin's folder does not exist.
    bool loadSkin(const QString &name);
    void loadTranslation();
    void initialize();
    /// False when the skin's texture pack does not open. Errors in the QML are only logged.
    bool show(const QString &qmlFile, bool fullScreen);

    /// Logs a standard exception that leaves the receiver, and goes on.
    bool notify(QObject *receiver, QEvent *event) override;

    const QString &appDirectory() const { return m_directories.app; }
    const QString &userDirectory() const { return m_directories.user; }
    const QString &tempDirectory() const { return m_directories.temp; }
    const QString &skinDirectory() const { return m_skinDirectory; }
    const QString &applicationsDataDirectory() const { return m_directories.applicationsData; }
    Q_INVOKABLE QString applicationsDirectory() const { return m_directories.applications; }

    LocalSettings *localSettings() const { return m_managers.localSettings.get(); }
    AppTranslator *appTranslator() const { return m_managers.appTranslator.get(); }
    DeviceInfo *deviceInfo() const { return m_managers.deviceInfo.get(); }
    NetworkAccessManagerFactory *networkAccessManagerFactory() const
    {
        return m_managers.networkAccessManagerFactory.get();
    }
    ServerComm *serverCommAgent() const { return m_managers.serverCommAgent.get(); }
    ServerWS *serverWebSocket() const { return m_managers.serverWebSocket.get(); }
    DeviceSettings *deviceSettings() const { return m_managers.deviceSettings.get(); }
    UpdateManager *updateManager() const { return m_managers.updateManager.get(); }
    SessionManager *sessionManager() const { return m_managers.sessionManager.get(); }
    UserProfile *userProfile() const { return m_managers.userProfile.get(); }
    MediaPlayerManager *mediaPlayerManager() const { return m_managers.mediaPlayerManager.get(); }
    LocalMedia *localMedia() const { return m_managers.localMedia.get(); }
    Edta *edta() const { return m_managers.edta.get(); }
    MainWindow *mainWindow() const { return m_managers.mainWindow.get(); }
    LiveTvChannelsData *liveTVChannels() const { return m_managers.liveTVChannels.get(); }
    LiveTV *liveTV() const { return m_managers.liveTV.get(); }
    LiveTvServerComm *liveTvServerCommAgent() const { return m_managers.liveTvServerCommAgent.get(); }
    RecordingsServerComm *recordingsServerComm() const { return m_managers.recordingsServerComm.get(); }
    AppsServerComm *appsServerComm() const { return m_managers.appsServerComm.get(); }
    AppManager *appManager() const { return m_managers.appManager.get(); }
    StatsManager *statsManager() const { return m_managers.statsManager.get(); }
    NetworkManager *networkManager() const { return m_managers.networkManager.get(); }
    NetworkMonitor *networkMonitor() const { return m_managers.networkMonitor.get(); }
    Playlist *musicPlaylist() const { return m_managers.musicPlaylist.get(); }
    Playlist *picturePlaylist() const { return m_managers.picturePlaylist.get(); }
    AudioPlayer *audioPlayer() const { return m_managers.audioPlayer.get(); }
    DeclarativeView *declarativeView() const { return m_managers.declarativeView.get(); }
    TexturePackFileReader *texturePackFileReader() const { return m_managers.texturePackFileReader.get(); }
    LiveTvDatabase *liveTvModel() const;
    /// Null until show() has built the view.
    QQmlEngine *declarativeEngine() const;
    QNetworkAccessManager *networkAccessManager() const;
    bool isGuiThread() const;

    Q_INVOKABLE QString velmoVersion() const { return applicationVersion(); }
    /// The time since initialize(), as "hh:mm".
    QString upTime() const;
    QString readBrowserPage() const { return "OperaBrowserPage.qml"; }
    bool useServer() const { return false; }
    bool autoFTU() const { return false; }

    // See StagedLoader and TimezoneService.
    Q_INVOKABLE void loadNetworkResources(NetworkResourcesStage resources);
    Q_INVOKABLE bool networkResourcesLoaded() const;
    Q_INVOKABLE bool isWebSocketConnected() const;
    Q_INVOKABLE void getTimezone();

    // See SystemActions.
    Q_INVOKABLE void rebootHost(RebootCause why);
    Q_INVOKABLE void bootToRecovery();
    Q_INVOKABLE bool initiateUpgrade();
    Q_INVOKABLE void factoryReset();
    /// These two end the event loop; the system's start-up starts the program again.
    Q_INVOKABLE void clearSettingsAndRestart();
    Q_INVOKABLE void restart();

    /// With queued, any thread may call, and waits until the GUI thread has gone home.
    void goHome(bool queued);
    /// Any thread may call these two.
    Q_INVOKABLE void launchBrowser(const QString &url);
    Q_INVOKABLE void closeBrowser();
    /// Plays the last argument, or runs it when it reads app://ID?NAME=VALUE; true only for an app.
    Q_INVOKABLE bool autoPlayFromCommandLine();
    Q_INVOKABLE void startLiveTV();

signals:
    void loadNetworkResourcesComplete(bool success);
    void webSocketStateChange(bool connected);
    void timezoneChanged();
    void onGoHome();
    void launchBrowserRequest(const QString &url);
    void closeBrowserRequest();
    void rebootRequest(const QString &message);

private:
    Application(int &argc, char **argv);
    void createManagers();
    void initJsonRpcServer();
    void deleteManagers();
    DeclarativeView *loadQml(const QString &path, bool fullScreen);

    Directories m_directories;
    QString m_skinDirectory;
    Managers m_managers;
    QElapsedTimer m_sinceInitialize;
};

} // namespace velmo
