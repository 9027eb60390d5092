// The order in which the Application creates and deletes its managers.

#include "application.h"

#include "apps/appmanager.h"
#include "apps/appsservercomm.h"
#include "audio/audioplayer.h"
#include "audio/audioplayerfactory.h"
#include "device/deviceinfo.h"
#include "http/networkaccessmanagerfactory.h"
#include "livetv/adapter/edta.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/guide/livetvservercomm.h"
#include "livetv/livetv.h"
#include "local/localmedia.h"
#include "mainwindow.h"
#include "maker/servercomm.h"
#include "maker/serverws.h"
#include "maker/statsmanager.h"
#include "maker/timezoneservice.h"
#include "network/networkmanager.h"
#include "network/networkmanagerfactory.h"
#include "network/networkmonitor.h"
#include "recordings/recordingsactions.h"
#include "recordings/recordingslivetvmodel.h"
#include "recordings/recordingsservercomm.h"
#include "remote/remoteservice.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "settings/userprofile.h"
#include "stagedloader.h"
#include "system/sessionmanager.h"
#include "system/systemactions.h"
#include "update/updatemanager.h"
#include "video/mediaplayermanager.h"
#include "video/playlist.h"
#include "video/watchactions.h"
#include "view/apptranslator.h"
#include "view/declarativeview.h"

#include <basekit/logger.h>
#include <basekit/memoryutils.h>
#include <basekit/qmlog.h>
#include <basekit/timeutils.h>
#include <basekit/xmlutils.h>
#include <texturefile/texturepackfilereader.h>

#include <QThread>

namespace velmo {

namespace {

/// Deletes from left to right.
template <typename... T>
void destroy(T *&...managers)
{
    ((delete managers, managers = nullptr), ...);
}

} // namespace

// Constructors reach the managers before them through the Application's accessors.
void Application::createManagers()
{
    Managers &m = m_managers;

    m.qmLog = new QMLog;
    m.xmlUtils = new XmlUtils;
    m.memoryUtils = new MemoryUtils;
    m.timeUtils = new TimeUtils;
    m.deviceInfo = new DeviceInfo;
    m.musicPlaylist = new Playlist;
    m.picturePlaylist = new Playlist;
    m.networkAccessManagerFactory = new NetworkAccessManagerFactory;
    m.serverCommAgent = new ServerComm(m.networkAccessManagerFactory);
    m.serverWebSocket = new ServerWS(m.webSocketThread);
    connect(m.serverWebSocket, &ServerWS::systemMessage, this, SystemActions::onServerNotificationSystem);

    m.deviceSettings = new DeviceSettings(m.serverCommAgent, m.serverWebSocket);
    m.updateManager = new UpdateManager;
    m.sessionManager = new SessionManager;
    m.userProfile = new UserProfile(m.serverCommAgent, m.serverWebSocket);
    m.mediaPlayerManager = new MediaPlayerManager;
    m.localMedia = new LocalMedia(true);
    m.edta = new Edta(m.localMedia->getDlna());
    m.mainWindow = new MainWindow;

    m.liveTVChannels = new LiveTvChannelsData;
    m.liveTV = new LiveTV;
    m.liveTvServerCommAgent = new LiveTvServerComm(m.serverWebSocket);
    m.recordingsServerComm = new RecordingsServerComm(m.serverWebSocket);
    m.recordingsActions = new RecordingsActions;
    m.watchActions = new WatchActions;
    m.recordingsLiveTvModel = new RecordingsLiveTvModel;
    for (const auto changed :
         {&DeviceSettings::channelsListChanged, &DeviceSettings::editChannelsTypeChanged})
        connect(m.deviceSettings, changed, m.liveTVChannels, &LiveTvChannelsData::fillChannels);

    m.appsServerComm = new AppsServerComm;
    m.appManager = new AppManager;
    m.statsManager = new StatsManager(m.serverCommAgent);
    m.networkManager = NetworkManagerFactory::getNetworkManager();
    connect(m.networkManager, &NetworkManager::networkDown, m.mediaPlayerManager,
            &MediaPlayerManager::onNetworkDown);
    m.networkMonitor = new NetworkMonitor(m.serverWebSocket, m.networkManager, this);
    m.stagedLoader = new StagedLoader(*this);
    connect(m.stagedLoader, &StagedLoader::complete, this, &Application::loadNetworkResourcesComplete);

    m.audioPlayer = AudioPlayerFactory::createAudioPlayer().release();
    if (!m.audioPlayer)
        logError() << "void velmo::Application::initialize()"
                   << "creating audio player failed";
    m.timezoneService = new TimezoneService;
    connect(m.timezoneService, &TimezoneService::timezoneChanged, this, &Application::timezoneChanged);
    initJsonRpcServer();
}

void Application::initJsonRpcServer()
{
    m_managers.remoteService = new RemoteService;
}

void Application::deleteManagers()
{
    Managers &m = m_managers;

    // First goes whatever drives the managers: the scene with its engine, the loading and the playback.
    destroy(m.declarativeView, m.stagedLoader, m.timezoneService);
    if (m.mediaPlayerManager)
        m.mediaPlayerManager->stop();
    if (m.deviceSettings)
        m.deviceSettings->waitForSave();

    destroy(m.recordingsLiveTvModel, m.musicPlaylist, m.picturePlaylist, m.userProfile, m.updateManager,
            m.sessionManager, m.appTranslator, m.deviceInfo, m.liveTvServerCommAgent, m.recordingsServerComm,
            m.mediaPlayerManager, m.liveTV, m.appsServerComm, m.qmLog, m.xmlUtils, m.memoryUtils, m.timeUtils,
            m.serverWebSocket, m.serverCommAgent, m.networkAccessManagerFactory, m.networkManager,
            m.appManager, m.statsManager, m.liveTVChannels, m.networkMonitor, m.audioPlayer, m.deviceSettings,
            m.recordingsActions, m.watchActions, m.texturePackFileReader, m.remoteService);

    m.webSocketThread->quit();
    m.webSocketThread->wait();
    destroy(m.mainWindow, m.edta, m.localMedia, m.localSettings, m.webSocketThread);
}

} // namespace velmo
