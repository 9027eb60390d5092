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
#include "livetv/inputs/playerinputedtanexus.h"
#include "livetv/inputs/playerinputlivetvnexus.h"
#include "livetv/livetv.h"
#include "livetv/livetvactions.h"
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
#include "recordings/recordingslists.h"
#include "recordings/recordingsservercomm.h"
#include "remote/remoteservice.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "settings/userprofile.h"
#include "stagedloader.h"
#include "system/sessionmanager.h"
#include "system/systemactions.h"
#include "update/updatemanager.h"
#include "video/inputs/playerinputfactory.h"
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

/// Deletes from left to right. Unlike with reset(), a manager can be reached until its destructor has ended
/// its threads.
template <typename... T>
void destroy(std::unique_ptr<T> &...managers)
{
    ((delete managers.get(), std::ignore = managers.release()), ...);
}

} // namespace

// Defined here because a unique_ptr needs the complete type to delete its object, and only this
// file includes the managers' headers; managers.h merely declares the classes.
Managers::Managers() = default;
Managers::~Managers() = default;

// Constructors reach the managers before them through the Application's accessors.
void Application::createManagers()
{
    // localSettings and webSocketThread are not created here and must exist already: the one is
    // dereferenced below, the other handed to ServerWS.
    Managers &m = m_managers;

    m.qmLog = std::make_unique<QMLog>();
    m.xmlUtils = std::make_unique<XmlUtils>();
    m.memoryUtils = std::make_unique<MemoryUtils>();
    m.timeUtils = std::make_unique<TimeUtils>();
    m.deviceInfo = std::make_unique<DeviceInfo>();
    m.musicPlaylist = std::make_unique<Playlist>();
    m.picturePlaylist = std::make_unique<Playlist>();
    // Takes references to localSettings and deviceInfo, so it can't move above either.
    m.networkAccessManagerFactory =
        std::make_unique<NetworkAccessManagerFactory>(*m.localSettings, *m.deviceInfo, tempDirectory());
    // Keeps a plain pointer to the factory, which therefore has to outlive it; deleteManagers()
    // keeps to that order.
    m.serverCommAgent = std::make_unique<ServerComm>(m.networkAccessManagerFactory.get());
    // Comes before the managers that listen to pushed messages or receive the channel in their
    // constructors.
    m.serverWebSocket = std::make_unique<ServerWS>(m.webSocketThread.get());
    // The receiver is a static function; the Application serves as context, so the call runs on
    // its thread and ends with it.
    connect(serverWebSocket(), &ServerWS::systemMessage, this, SystemActions::onServerNotificationSystem);

    m.deviceSettings = std::make_unique<DeviceSettings>(userDirectory(), m.localSettings->serverHost());
    connect(serverWebSocket(), &ServerWS::deviceSettingsMessage, deviceSettings(),
            &DeviceSettings::onServerNotification);
    m.updateManager = std::make_unique<UpdateManager>();
    m.sessionManager = std::make_unique<SessionManager>();
    m.userProfile = std::make_unique<UserProfile>(m.localSettings->serverHost());
    connect(serverWebSocket(), &ServerWS::userProfileMessage, userProfile(),
            &UserProfile::onServerNotification);
    m.mediaPlayerManager = std::make_unique<MediaPlayerManager>();
    m.localMedia = std::make_unique<LocalMedia>(true);
    // Needs the Dlna object that localMedia hands out, so localMedia is created before it and
    // deleted after it.
    m.edta = std::make_unique<Edta>(*m.localMedia->getDlna(), *m.deviceSettings);
    m.mainWindow = std::make_unique<MainWindow>();

    m.liveTVChannels = std::make_unique<LiveTvChannelsData>();
    m.liveTvServerCommAgent = std::make_unique<LiveTvServerComm>(serverWebSocket());
    m.liveTV = std::make_unique<LiveTV>();
    // What is registered is a way to make an input, not an input: each call of the lambda returns
    // a new one, owned by the caller.
    PlayerInputFactory::registerInput(PlayerInput::Kind::LiveTv,
                                      [] { return std::make_unique<PlayerInputLiveTVNexus>(); });
    PlayerInputFactory::registerInput(PlayerInput::Kind::TuningAdapter,
                                      [] { return std::make_unique<PlayerInputEdtaNexus>(); });
    // Receives the result of liveTV(), which is null before the line that creates LiveTV.
    m.liveTvActions = std::make_unique<LiveTvActions>(liveTV());
    m.recordingsServerComm = std::make_unique<RecordingsServerComm>(serverWebSocket());
    m.recordingsActions = std::make_unique<RecordingsActions>(mediaPlayerManager());
    m.watchActions = std::make_unique<WatchActions>();
    m.recordingsLiveTvModel = std::make_unique<RecordingsLiveTvModel>();
    // Either change refills the channel list. Both signals need the same signature, or the type of
    // the braced list can't be deduced.
    for (const auto changed :
         {&DeviceSettings::channelsListChanged, &DeviceSettings::editChannelsTypeChanged})
        connect(deviceSettings(), changed, liveTVChannels(), &LiveTvChannelsData::fillChannels);

    m.appsServerComm = std::make_unique<AppsServerComm>();
    m.appManager = std::make_unique<AppManager>();
    m.statsManager = std::make_unique<StatsManager>(m.serverCommAgent.get());
    m.networkManager = NetworkManagerFactory::getNetworkManager(*m.localSettings);
    connect(networkManager(), &NetworkManager::networkDown, mediaPlayerManager(),
            &MediaPlayerManager::onNetworkDown);
    connect(networkManager(), &NetworkManager::networkUp, localMedia()->getDlna(), &Dlna::onNetworkUp);
    // The second ServerComm creates a network access manager of its own, so its requests do not
    // share one with those of serverCommAgent.
    m.networkMonitor = std::make_unique<NetworkMonitor>(
        *m.serverCommAgent, new ServerComm(m.networkAccessManagerFactory.get()), networkManager());
    // Gets the whole Application. While its constructor runs, audioPlayer, timezoneService and
    // remoteService are still null.
    m.stagedLoader = std::make_unique<StagedLoader>(*this);
    connect(m.stagedLoader.get(), &StagedLoader::complete, this, &Application::loadNetworkResourcesComplete);

    // The factory may return null. The program then goes on without sound from this player, so
    // users of audioPlayer must check it.
    m.audioPlayer = AudioPlayerFactory::createAudioPlayer();
    if (!m.audioPlayer)
        logError() << "void velmo::Application::initialize()"
                   << "creating audio player failed";
    // Takes references to deviceSettings and serverCommAgent, so it is deleted before both.
    m.timezoneService = std::make_unique<TimezoneService>(*m.deviceSettings, *m.serverCommAgent);
    connect(m.timezoneService.get(), &TimezoneService::timezoneChanged, this, &Application::timezoneChanged);
    initJsonRpcServer();
}

// Called at the end of createManagers(), so the constructor of RemoteService finds every manager
// created there.
void Application::initJsonRpcServer()
{
    m_managers.remoteService = std::make_unique<RemoteService>();
}

// Copes with managers that were never created: the calls below are guarded, and destroy() accepts
// null. webSocketThread is the exception and must exist.
void Application::deleteManagers()
{
    Managers &m = m_managers;

    // First goes whatever drives the managers: the scene with its engine, the loading and the playback.
    destroy(m.declarativeView, m.stagedLoader, m.timezoneService);
    // These stops run while all the managers they may reach, apart from the three just deleted,
    // still exist. They must stay ahead of the large deletion below.
    if (m.localMedia)
        m.localMedia->getDlna()->stop();
    if (m.liveTV)
        m.liveTV->shutDown();
    if (m.mediaPlayerManager)
        m.mediaPlayerManager->stop();
    // timezoneService, which saves the settings when a server answers, is already gone and can't
    // start another save after this wait.
    if (m.deviceSettings)
        m.deviceSettings->waitForSave();

    // Users go before what they were given: liveTvActions before liveTV, recordingsActions before
    // mediaPlayerManager, the two that received the channel before serverWebSocket, and
    // serverCommAgent before networkAccessManagerFactory. Keep these pairs in order when adding or
    // moving a manager.
    destroy(m.liveTvActions, m.recordingsActions, m.recordingsLiveTvModel, m.musicPlaylist, m.picturePlaylist,
            m.userProfile, m.updateManager, m.sessionManager, m.appTranslator, m.deviceInfo,
            m.liveTvServerCommAgent, m.recordingsServerComm, m.mediaPlayerManager, m.liveTV, m.appsServerComm,
            m.qmLog, m.xmlUtils, m.memoryUtils, m.timeUtils, m.serverWebSocket, m.serverCommAgent,
            m.networkAccessManagerFactory, m.networkManager, m.appManager, m.statsManager, m.liveTVChannels,
            m.networkMonitor, m.audioPlayer, m.deviceSettings, m.watchActions, m.texturePackFileReader,
            m.remoteService);

    // The destructor of ServerWS has already told the thread to end; this covers the case that no
    // ServerWS was created.
    m.webSocketThread->quit();
    // Destroying a running QThread aborts the program. Waiting also lets the thread delete the
    // websocket client as it finishes.
    m.webSocketThread->wait();
    // edta goes before localMedia, whose Dlna object it was given. localSettings stays until here
    // because the network managers were created with a reference to it.
    destroy(m.mainWindow, m.edta, m.localMedia, m.localSettings, m.webSocketThread);
}

} // namespace velmo
