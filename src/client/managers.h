#pragma once

class QThread;

namespace velmo {

class AppManager;
class AppTranslator;
class AppsServerComm;
class AudioPlayer;
class DeclarativeView;
class DeviceInfo;
class DeviceSettings;
class Edta;
class LiveTV;
class LiveTvChannelsData;
class LiveTvServerComm;
class LocalMedia;
class LocalSettings;
class MainWindow;
class MediaPlayerManager;
class MemoryUtils;
class NetworkAccessManagerFactory;
class NetworkManager;
class NetworkMonitor;
class Playlist;
class QMLog;
class RecordingsActions;
class RecordingsLiveTvModel;
class RecordingsServerComm;
class RemoteService;
class ServerComm;
class ServerWS;
class SessionManager;
class StagedLoader;
class StatsManager;
class TexturePackFileReader;
class TimeUtils;
class TimezoneService;
class UpdateManager;
class UserProfile;
class WatchActions;
class XmlUtils;

/// The long-lived objects of the program, owned by the Application. Each is null until it is created and
/// keeps its address from then on; managers.cpp holds the order of creation and of deletion.
struct Managers {
    QThread *webSocketThread = nullptr;
    LocalSettings *localSettings = nullptr;
    AppTranslator *appTranslator = nullptr;
    DeviceInfo *deviceInfo = nullptr;
    ServerComm *serverCommAgent = nullptr;
    ServerWS *serverWebSocket = nullptr;
    DeviceSettings *deviceSettings = nullptr;
    UpdateManager *updateManager = nullptr;
    SessionManager *sessionManager = nullptr;
    UserProfile *userProfile = nullptr;
    MediaPlayerManager *mediaPlayerManager = nullptr;
    Edta *edta = nullptr;
    MainWindow *mainWindow = nullptr;
    LiveTvChannelsData *liveTVChannels = nullptr;
    LiveTV *liveTV = nullptr;
    LiveTvServerComm *liveTvServerCommAgent = nullptr;
    RecordingsServerComm *recordingsServerComm = nullptr;
    AppsServerComm *appsServerComm = nullptr;
    AppManager *appManager = nullptr;
    StatsManager *statsManager = nullptr;
    NetworkManager *networkManager = nullptr;
    NetworkMonitor *networkMonitor = nullptr;
    Playlist *musicPlaylist = nullptr;
    Playlist *picturePlaylist = nullptr;
    AudioPlayer *audioPlayer = nullptr;
    DeclarativeView *declarativeView = nullptr;
    TexturePackFileReader *texturePackFileReader = nullptr;
    QMLog *qmLog = nullptr;
    XmlUtils *xmlUtils = nullptr;
    MemoryUtils *memoryUtils = nullptr;
    TimeUtils *timeUtils = nullptr;
    NetworkAccessManagerFactory *networkAccessManagerFactory = nullptr;
    LocalMedia *localMedia = nullptr;
    RecordingsActions *recordingsActions = nullptr;
    WatchActions *watchActions = nullptr;
    RecordingsLiveTvModel *recordingsLiveTvModel = nullptr;
    StagedLoader *stagedLoader = nullptr;
    TimezoneService *timezoneService = nullptr;
    RemoteService *remoteService = nullptr;
};

} // namespace velmo
