#pragma once

#include "directories.h"
#include "managers.h"

#include <QApplication>

class QNetworkAccessManager;
class QQmlEngine;

namespace velmo {

class LiveTvDatabase;

/// The program: owns every manager and hands them out, and is what QML knows as "Application".
/// Lives on the GUI thread; the accessors may be used from any thread once initialize() has returned.
class Application : public QApplication {
    Q_OBJECT

public:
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

    /// Creates and wires the managers.
    void initialize();

    const QString &appDirectory() const { return m_directories.app; }
    const QString &userDirectory() const { return m_directories.user; }
    const QString &tempDirectory() const { return m_directories.temp; }
    const QString &skinDirectory() const { return m_skinDirectory; }
    const QString &applicationsDataDirectory() const { return m_directories.applicationsData; }
    Q_INVOKABLE QString applicationsDirectory() const { return m_directories.applications; }

    LocalSettings *localSettings() const { return m_managers.localSettings; }
    AppTranslator *appTranslator() const { return m_managers.appTranslator; }
    DeviceInfo *deviceInfo() const { return m_managers.deviceInfo; }
    ServerComm *serverCommAgent() const { return m_managers.serverCommAgent; }
    ServerWS *serverWebSocket() const { return m_managers.serverWebSocket; }
    DeviceSettings *deviceSettings() const { return m_managers.deviceSettings; }
    UpdateManager *updateManager() const { return m_managers.updateManager; }
    SessionManager *sessionManager() const { return m_managers.sessionManager; }
    UserProfile *userProfile() const { return m_managers.userProfile; }
    MediaPlayerManager *mediaPlayerManager() const { return m_managers.mediaPlayerManager; }
    LocalMedia *localMedia() const { return m_managers.localMedia; }
    Edta *edta() const { return m_managers.edta; }
    MainWindow *mainWindow() const { return m_managers.mainWindow; }
    LiveTvChannelsData *liveTVChannels() const { return m_managers.liveTVChannels; }
    LiveTV *liveTV() const { return m_managers.liveTV; }
    LiveTvServerComm *liveTvServerCommAgent() const { return m_managers.liveTvServerCommAgent; }
    RecordingsServerComm *recordingsServerComm() const { return m_managers.recordingsServerComm; }
    AppsServerComm *appsServerComm() const { return m_managers.appsServerComm; }
    AppManager *appManager() const { return m_managers.appManager; }
    StatsManager *statsManager() const { return m_managers.statsManager; }
    NetworkManager *networkManager() const { return m_managers.networkManager; }
    NetworkMonitor *networkMonitor() const { return m_managers.networkMonitor; }
    Playlist *musicPlaylist() const { return m_managers.musicPlaylist; }
    Playlist *picturePlaylist() const { return m_managers.picturePlaylist; }
    AudioPlayer *audioPlayer() const { return m_managers.audioPlayer; }
    DeclarativeView *declarativeView() const { return m_managers.declarativeView; }
    TexturePackFileReader *texturePackFileReader() const { return m_managers.texturePackFileReader; }
    /// Null until show() has built the view.
    QQmlEngine *declarativeEngine() const;
    QNetworkAccessManager *networkAccessManager() const;
    bool isGuiThread() const;

    Q_INVOKABLE QString velmoVersion() const { return applicationVersion(); }
    /// Reboots into the upgrade mode; false when the marker for it can't be written.
    Q_INVOKABLE bool initiateUpgrade();

private:
    Application(int &argc, char **argv);
    void createManagers();
    void deleteManagers();

    Directories m_directories;
    QString m_skinDirectory;
    Managers m_managers;
};

} // namespace velmo
