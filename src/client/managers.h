/*
 * Holds the program's long-lived objects in one struct of unique_ptr members, so that including it
 * pulls in no manager's header. Application::createManagers() fills most of them, and
 * deleteManagers() empties them in an order written out there. The order of the members below
 * therefore doesn't decide the order of a regular shutdown.
 */
#pragma once

#include <memory>

// Declared outside the namespace; inside, it would name a different class, velmo::QThread.
class QThread;

namespace velmo {

// A new manager needs a declaration here, a member below, its header in managers.cpp and a place
// in both createManagers() and deleteManagers(). Left out of the last, it would survive until
// ~Managers().
class AppManager;
class AppTranslator;
class AppsServerComm;
class AudioPlayer;
class DeclarativeView;
class DeviceInfo;
class DeviceSettings;
class Edta;
class LiveTV;
class LiveTvActions;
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
    Managers();
    // After deleteManagers() it finds only null pointers. Whatever is still set would be deleted
    // in reverse order of declaration.
    ~Managers();

    // Must exist before createManagers() and is deleted last, since the websocket client works on
    // it.
    std::unique_ptr<QThread> webSocketThread;
    std::unique_ptr<LocalSettings> localSettings;
    // Not filled by createManagers(), yet deleted by deleteManagers(); the same holds for
    // declarativeView and texturePackFileReader.
    std::unique_ptr<AppTranslator> appTranslator;
    std::unique_ptr<DeviceInfo> deviceInfo;
    std::unique_ptr<ServerComm> serverCommAgent;
    std::unique_ptr<ServerWS> serverWebSocket;
    std::unique_ptr<DeviceSettings> deviceSettings;
    std::unique_ptr<UpdateManager> updateManager;
    std::unique_ptr<SessionManager> sessionManager;
    std::unique_ptr<UserProfile> userProfile;
    std::unique_ptr<MediaPlayerManager> mediaPlayerManager;
    std::unique_ptr<Edta> edta;
    std::unique_ptr<MainWindow> mainWindow;
    std::unique_ptr<LiveTvChannelsData> liveTVChannels;
    std::unique_ptr<LiveTV> liveTV;
    std::unique_ptr<LiveTvActions> liveTvActions;
    std::unique_ptr<LiveTvServerComm> liveTvServerCommAgent;
    std::unique_ptr<RecordingsServerComm> recordingsServerComm;
    std::unique_ptr<AppsServerComm> appsServerComm;
    std::unique_ptr<AppManager> appManager;
    std::unique_ptr<StatsManager> statsManager;
    std::unique_ptr<NetworkManager> networkManager;
    std::unique_ptr<NetworkMonitor> networkMonitor;
    std::unique_ptr<Playlist> musicPlaylist;
    std::unique_ptr<Playlist> picturePlaylist;
    // Can stay null after createManagers(), when the factory makes no player.
    std::unique_ptr<AudioPlayer> audioPlayer;
    // Deleted first, so that the scene can't reach managers that are gone.
    std::unique_ptr<DeclarativeView> declarativeView;
    std::unique_ptr<TexturePackFileReader> texturePackFileReader;
    std::unique_ptr<QMLog> qmLog;
    std::unique_ptr<XmlUtils> xmlUtils;
    std::unique_ptr<MemoryUtils> memoryUtils;
    std::unique_ptr<TimeUtils> timeUtils;
    // Has to outlive serverCommAgent, which creates its network access manager through it on the
    // first request.
    std::unique_ptr<NetworkAccessManagerFactory> networkAccessManagerFactory;
    std::unique_ptr<LocalMedia> localMedia;
    std::unique_ptr<RecordingsActions> recordingsActions;
    std::unique_ptr<WatchActions> watchActions;
    std::unique_ptr<RecordingsLiveTvModel> recordingsLiveTvModel;
    std::unique_ptr<StagedLoader> stagedLoader;
    std::unique_ptr<TimezoneService> timezoneService;
    std::unique_ptr<RemoteService> remoteService;
};

} // namespace velmo
