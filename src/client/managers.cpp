// The order in which the Application creates and deletes its managers.

#include "application.h"

#include "audio/audioplayer.h"
#include "audio/audioplayerfactory.h"
#include "local/localmedia.h"
#include "network/deviceinfo.h"
#include "network/networkaccessmanagerfactory.h"
#include "network/servercomm.h"
#include "network/serverws.h"
#include "network/statsmanager.h"
#include "settings/devicesettings.h"
#include "settings/userprofile.h"
#include "video/mediaplayermanager.h"
#include "video/playlist.h"
#include "video/watchactions.h"

#include <utility>

namespace velmo {

namespace {

template <typename T>
void destroy(T *&manager)
{
    delete manager;
    manager = nullptr;
}

} // namespace

// Constructors reach the managers before them through the Application's accessors.
void Application::createManagers()
{
    [[maybe_unused]] Managers &m = m_managers;

    m.deviceInfo = new DeviceInfo;

    m.musicPlaylist = new Playlist;
    m.picturePlaylist = new Playlist;

    m.networkAccessManagerFactory = new NetworkAccessManagerFactory;

    m.serverCommAgent = new ServerComm(m.networkAccessManagerFactory);

    m.serverWebSocket = new ServerWS(m.webSocketThread);

    m.deviceSettings = new DeviceSettings(m.serverCommAgent, m.serverWebSocket);

    // m.updateManager = new UpdateManager;

    // m.sessionManager = new SessionManager;

    m.userProfile = new UserProfile(m.serverCommAgent, m.serverWebSocket);

    m.mediaPlayerManager = new MediaPlayerManager;

    m.localMedia = new LocalMedia(true);

    // m.edta = new Edta(m.localMedia->getDlna());

    // m.mainWindow = new MainWindow;

    m.watchActions = new WatchActions;

    // m.appsServerComm = new AppsServerComm;

    m.statsManager = new StatsManager(m.serverCommAgent);

    // m.networkManager = NetworkManagerFactory::getNetworkManager();

    // m.networkMonitor = new NetworkMonitor(m.serverWebSocket, m.networkManager, this);

    m.audioPlayer = AudioPlayerFactory::createAudioPlayer().release();
}

void Application::deleteManagers()
{
    [[maybe_unused]] Managers &m = m_managers;

    // destroy(m.recordingsLiveTvModel);

    destroy(m.musicPlaylist);

    destroy(m.picturePlaylist);

    destroy(m.userProfile);

    // destroy(m.updateManager);

    // destroy(m.sessionManager);

    // destroy(m.appTranslator);

    destroy(m.deviceInfo);

    // destroy(m.liveTvServerCommAgent);

    // destroy(m.recordingsServerComm);

    destroy(m.mediaPlayerManager);

    // destroy(m.liveTV);

    // destroy(m.appsServerComm);

    // destroy(m.qmLog);

    // destroy(m.xmlUtils);

    // destroy(m.memoryUtils);

    // destroy(m.timeUtils);

    destroy(m.serverWebSocket);

    destroy(m.serverCommAgent);

    destroy(m.networkAccessManagerFactory);

    // destroy(m.networkManager);

    // destroy(m.appManager);

    destroy(m.statsManager);

    // destroy(m.liveTVChannels);

    // destroy(m.networkMonitor);

    destroy(m.audioPlayer);

    destroy(m.deviceSettings);

    // destroy(m.recordingsActions);

    destroy(m.watchActions);

    // destroy(m.texturePackFileReader);
}

} // namespace velmo
