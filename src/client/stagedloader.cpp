#include "stagedloader.h"

#include "apps/appmanager.h"
#include "apps/appsservercomm.h"
#include "livetv/guide/livetvservercomm.h"
#include "maker/serverws.h"
#include "network/networkmonitor.h"
#include "settings/devicesettings.h"
#include "settings/userprofile.h"
#include "system/systemactions.h"

#include <basekit/logger.h>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr auto startDelay = 1s;
constexpr auto retryDelay = 30s;

struct Verdicts {
    const char *busy;
    const char *success;
    const char *failure;
};

/// For the stages from one on.
constexpr Verdicts verdicts[] = {
    {"wait for websocket to successfuly/unsuccessfully connect", "websocket connected, emit resources loaded",
     "websocket not connected, emit resources not loaded"},
    {"waiting for device settings to load and websocket to connect",
     "websocket connected, device settings loaded, emit resources loaded",
     "websocket not connected  and/or device settings not loaded, emit resources not loaded"},
    {"wait for resources to complete loading and connecting",
     "all resources loaded and connected, emit resources loaded",
     "some/all resources failed to load and connect, emit resources not loaded"},
};

/// Codes up to 100 say that the server was not reached; after any other, asking again would not help.
bool countsAsLoaded(QNetworkReply::NetworkError error)
{
    return error == QNetworkReply::NoError || error > 100;
}

} // namespace

bool StagedLoader::Source::begin()
{
    if (loading)
        return false;
    *this = {true, true, false};
    return true;
}

bool StagedLoader::Source::finish(bool success)
{
    if (!awaited)
        return false;
    *this = {false, false, success};
    return true;
}

StagedLoader::StagedLoader(Application &application)
    : QObject(&application),
      m_application(application),
      m_connector(application.serverWebSocket(), *application.serverCommAgent(), *application.localSettings(),
                  this)
{
    m_networkResourcesTimer.setSingleShot(true);
    connect(&m_networkResourcesTimer, &QTimer::timeout, this, &StagedLoader::networkResourcesTimeoutHandler);
    connect(application.networkMonitor(), &NetworkMonitor::networkStateChanged, this,
            &StagedLoader::networkStateChangedSlot);
    connect(&m_connector, &PushConnector::connected, this, &StagedLoader::onWebSocketConnected);
    connect(&m_connector, &PushConnector::unconnected, this, &StagedLoader::checkLoadComplete);

    using Error = QNetworkReply::NetworkError;
    connect(application.deviceSettings(), &DeviceSettings::finishLoad, this,
            &StagedLoader::finishedDeviceSettingsLoad);
    connect(application.userProfile(), &UserProfile::finishLoad, this, [this](Error error) {
        finishedLoad(m_userProfile, error, "network error for user profile loading:");
    });
    connect(application.liveTvServerCommAgent(), &LiveTvServerComm::finishLoad, this,
            [this](Error error) { finishedLoad(m_liveTv, error, "network error for live tv loading:"); });
    connect(application.appsServerComm(), &AppsServerComm::finishLoad, this, [this](Error error) {
        if (m_apps.awaited && error == QNetworkReply::NoError)
            m_application.appManager()->init();
        finishedLoad(m_apps, error, "network error for application loading:");
    });
}

void StagedLoader::load(int stage)
{
    logInfo() << "stage set to" << stage << ",set timer to 1 second";
    m_networkResourcesStage = qBound<int>(Application::StageZero, stage, Application::StageThree);
    m_networkResourcesTimer.start(startDelay);
}

void StagedLoader::networkStateChangedSlot(int state)
{
    logInfo() << "network state set to" << QString(state == NetworkMonitor::NetworkUp ? "up" : "down");
    m_networkResourcesTimer.start(startDelay);
}

void StagedLoader::networkResourcesTimeoutHandler()
{
    logInfo() << "reloading network resources, stage" << m_networkResourcesStage;
    if (m_application.networkMonitor()->networkState() == NetworkMonitor::NetworkDown) {
        logInfo() << "network down, waiting for network state to change";
        return report(false);
    }
    if (m_networkResourcesStage > Application::StageZero)
        connectToWebSocket();
    checkLoadComplete();
}

void StagedLoader::connectToWebSocket()
{
    logInfo() << "stage" << m_networkResourcesStage;
    const bool channelOnly = m_networkResourcesStage == Application::StageOne;
    if (m_connector.isConnecting()) {
        logInfo() << "already started connecting the websocket";
    } else if (m_application.isWebSocketConnected()) {
        logInfo() << "websocket already connected";
        channelOnly ? checkLoadComplete() : loadDeviceSetting();
    } else if (!channelOnly) {
        m_connector.connectToServersAddress();
    } else if (!m_connector.connectToStoredAddress()) {
        checkLoadComplete();
    }
}

void StagedLoader::onWebSocketConnected()
{
    if (!std::exchange(m_rebootCauseReported, true))
        SystemActions::reportLastRebootCause();
    if (m_networkResourcesStage > Application::StageOne)
        loadDeviceSetting();
    checkLoadComplete();
}

void StagedLoader::loadDeviceSetting()
{
    logDebug() << "load device settings";
    if (!m_deviceSettings.begin()) {
        logDebug() << "already loading device settings";
    } else if (!m_application.deviceSettings()->load(false)) {
        m_deviceSettings.loading = false;
        checkLoadComplete();
    }
}

void StagedLoader::finishedDeviceSettingsLoad(QNetworkReply::NetworkError error)
{
    if (!m_deviceSettings.finish(m_application.deviceSettings()->loaded()))
        return;
    logInfo() << "device settings loaded:" << m_deviceSettings.loaded << ", network status:" << int(error);
    if (m_deviceSettings.loaded && m_networkResourcesStage != Application::StageOne &&
        m_networkResourcesStage != Application::StageTwo)
        loadStageThree();
    checkLoadComplete();
}

void StagedLoader::loadStageThree()
{
    if (m_apps.begin())
        m_application.appsServerComm()->load();
    if (m_userProfile.begin() && !m_application.userProfile()->load(false))
        m_userProfile.loading = false;
    if (m_liveTv.begin())
        m_application.liveTvServerCommAgent()->load();
}

void StagedLoader::finishedLoad(Source &source, QNetworkReply::NetworkError error, const char *errorLine)
{
    if (!source.finish(countsAsLoaded(error)))
        return;
    if (error != QNetworkReply::NoError)
        logError() << errorLine << int(error);
    checkLoadComplete();
}

void StagedLoader::checkLoadComplete()
{
    const int stage = m_networkResourcesStage;
    logInfo() << "check load complete for stage" << stage;
    if (stage == Application::StageZero)
        return report(true);

    bool busy = m_connector.isConnecting();
    bool success = m_application.isWebSocketConnected();
    logInfo() << "loading status: m_loadingDeviceSettings" << m_deviceSettings.loading
              << "m_loadingUserProfile" << m_userProfile.loading << "m_loadingApps" << m_apps.loading
              << "m_loadingLiveTv" << m_liveTv.loading << "m_connectingToWebSocket" << busy;
    logInfo() << "loaded resources: "
              << "m_appsLoaded" << m_apps.loaded << "m_userProfileLoaded" << m_userProfile.loaded
              << "m_liveTvLoaded" << m_liveTv.loaded << "m_deviceSettingsLoaded" << m_deviceSettings.loaded
              << "webSocketIsConnected" << success;
    if (stage == Application::StageOne)
        logInfo() << "connecting to websocket?" << busy;

    const std::pair<const Source &, int> firstStageOf[] = {{m_deviceSettings, Application::StageTwo},
                                                           {m_apps, Application::StageThree},
                                                           {m_userProfile, Application::StageThree},
                                                           {m_liveTv, Application::StageThree}};
    for (const auto &[source, firstStage] : firstStageOf) {
        if (stage >= firstStage) {
            busy |= source.loading;
            success &= source.loaded;
        }
    }

    const Verdicts &verdict = verdicts[stage - Application::StageOne];
    logInfo() << (busy ? verdict.busy : success ? verdict.success : verdict.failure);
    if (busy)
        return;
    if (success)
        m_networkResourcesTimer.stop();
    else
        m_networkResourcesTimer.start(retryDelay);
    report(success);
}

void StagedLoader::report(bool success)
{
    m_networkResourcesLoaded = success;
    emit complete(success);
}

} // namespace velmo

#include "moc_stagedloader.cpp"
