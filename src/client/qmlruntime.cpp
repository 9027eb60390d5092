#include "qmlruntime.h"

#include "application.h"
#include "apps/applibrary.h"
#include "apps/appmanager.h"
#include "apps/appsmodel.h"
#include "apps/appview.h"
#include "browser/operawebview.h"
#include "device/deviceinfo.h"
#include "livetv/adapter/edta.h"
#include "livetv/channels/editchannelsmodel.h"
#include "livetv/channels/livetvchannelitem.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/guide/epgchannelsmodel.h"
#include "livetv/guide/epgprogramsmodel.h"
#include "livetv/guide/guideschedule.h"
#include "livetv/guide/livetvprogramitem.h"
#include "livetv/guide/livetvservercomm.h"
#include "livetv/guide/programsmodel.h"
#include "livetv/livetv.h"
#include "livetv/tuner/tvtunermodulation.h"
#include "local/localmedia.h"
#include "local/localsource.h"
#include "mainwindow.h"
#include "maker/servercomm.h"
#include "maker/serverws.h"
#include "maker/statsmanager.h"
#include "network/networkmanager.h"
#include "network/networkmonitor.h"
#include "recordings/recordingslists.h"
#include "recordings/recordingsservercomm.h"
#include "recordings/recordingstatus.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "settings/pinguard.h"
#include "settings/userprofile.h"
#include "system/sessionmanager.h"
#include "update/updatemanager.h"
#include "video/declarativevideo.h"
#include "video/mediaitem.h"
#include "video/mediaplayermanager.h"
#include "video/playlist.h"
#include "video/videoinset.h"
#include "view/declarativeview.h"
#include "view/roundedrectangle.h"
#include "view/windowstatus.h"

#include <basekit/memoryutils.h>
#include <basekit/qmlog.h>
#include <basekit/timeutils.h>
#include <basekit/wallclock.h>
#include <basekit/xmlutils.h>

#include <QQmlPropertyMap>

namespace velmo {

namespace {

template <typename T>
void creatable(const char *name)
{
    qmlRegisterType<T>(qmlRuntimeName, 1, 0, name);
}

template <typename T>
void notCreatable(const char *name)
{
    qmlRegisterUncreatableType<T>(qmlRuntimeName, 1, 0, name, "");
}

} // namespace

void registerQmlTypes()
{
    qRegisterMetaType<QModelIndex>("QModelIndex");
    notCreatable<MediaStatus>("MediaStatus");
    notCreatable<MediaError>("MediaError");
    notCreatable<LiveTVScanStates>("LiveTVScanStates");
    notCreatable<TVTunerModulation>("TVTunerModulation");
    notCreatable<LocalSource>("LocalSource");
    notCreatable<RecordingStatus>("RecordingStatus");
    notCreatable<RecordingsModel>("RecordingsModel");

    qRegisterMetaType<MediaStatus::Status>("MediaStatus::Status");
    qRegisterMetaType<MediaState::State>("MediaState::State");
    qRegisterMetaType<MediaError::Error>("MediaError::Error");
    qRegisterMetaType<LiveTVError::Error>("LiveTVError::Error");
    qRegisterMetaType<LiveTVStatus::Status>("LiveTVStatus::Status");
    qRegisterMetaType<LiveTVScanStates::ScanStates>("LiveTVScanStates::ScanStates");
    qRegisterMetaType<LocalMedia::LocalMediaError>("LocalMedia::LocalMediaError");
    qRegisterMetaType<TVTunerModulation::Modulation>("velmo::TVTunerModulation::Modulation");
    qRegisterMetaType<LocalSource::MediaType>("LocalSource::MediaType");
    qRegisterMetaType<RecordingStatus::Status>("RecordingStatus::Status");
    qRegisterMetaType<MediaItem>("MediaItem");
    qRegisterMetaType<RecordingItem>("RecordingItem");
    qRegisterMetaType<RecordingsModel::RecordingsModelType>("RecordingsModel::RecordingsModelType");
    qRegisterMetaType<RecordingsModel::RecordingsModelSort>("RecordingsModel::RecordingsModelSort");

    creatable<ProgramsModel>("ProgramsModel");
    creatable<AppsModel>("AppsModel");
    creatable<AppLibrary>("AppLibrary");
    creatable<AppView>("AppView");
    creatable<GuideSchedule>("GuideSchedule");
    creatable<LiveTvProgramItem>("EPGProgramItem");
    creatable<EditChannelsModel>("EditChannelsModel");
    creatable<RecordingsFilteredModel>("RecordingsFilteredModel");
    creatable<OperaWebView>("OperaWebView");
    creatable<MediaItem>("MediaItem");
    creatable<VideoInset>("VideoInset");

    notCreatable<LiveTvChannelsData>("LiveTVChannels");
    notCreatable<NetworkMonitor>("NetworkMonitor");
    notCreatable<DeviceSettings>("DeviceSettings");
    notCreatable<LocalSettings>("LocalSettings");
    notCreatable<AppManager>("AppManager");
    notCreatable<UpdateManager>("UpdateManager");
    notCreatable<LocalMedia>("LocalMedia");
    notCreatable<NetworkManager>("NetworkManager");
    // QtQuick has a type of this name too: a script sees ours only where our import stands above that one.
    notCreatable<Application>("Application");
    notCreatable<Playlist>("Playlist");

    // No page of ours uses these, but apps and other skins may.
    notCreatable<WindowStatus>("WindowStatus");
    notCreatable<DialogStatus>("DialogStatus");
    notCreatable<MediaState>("MediaState");
    notCreatable<LiveTVError>("LiveTVError");
    notCreatable<LiveTVStatus>("LiveTVStatus");
    notCreatable<QAbstractListModel>("QAbstractListModel");
    notCreatable<QAbstractItemModel>("QAbstractItemModel");
    creatable<EPGProgramsModel>("EPGProgramsModel");
    creatable<EPGChannelsModel>("EPGChannelsModel");
    creatable<LiveTvChannelItem>("EPGChannelItem");
    creatable<RecordingItem>("RecordingItem");
    creatable<RecordingsShowsModel>("RecordingsShowsModel");
    creatable<RecordingsLiveTvModel>("RecordingsLiveTvModel");
    creatable<RecordingsShowSeasonModel>("RecordingsShowSeasonModel");
    creatable<DeclarativeVideo>("VideoPlayer");
    notCreatable<LiveTvServerComm>("LiveTvServer");
    notCreatable<RecordingsServerComm>("RecordingsServer");

    // What only the skin needs.
    qmlRegisterType<RoundedRectangle>("Velmo.Native", 1, 0, "RoundedRectangle");
    qmlRegisterSingletonType<PinGuard>("Velmo.Native", 1, 0, "PinGuard", [](QQmlEngine *, QJSEngine *) {
        return new PinGuard(Application::instance()->userDirectory());
    });
}

void publishManagers(const Managers &m, QQmlPropertyMap &map)
{
    const std::pair<const char *, QObject *> entries[] = {
        {"MusicPlaylist", m.musicPlaylist.get()},
        {"PicturePlaylist", m.picturePlaylist.get()},
        {"NetworkManager", m.networkManager.get()},
        {"DeviceInfo", m.deviceInfo.get()},
        {"LocalSettings", m.localSettings.get()},
        {"Log", m.qmLog.get()},
        {"WallClock", WallClock::instance()},
        {"Application", Application::instance()},
        {"MediaPlayerManager", m.mediaPlayerManager.get()},
        {"LiveTV", m.liveTV.get()},
        {"LocalMedia", m.localMedia.get()},
        {"LiveTVChannels", m.liveTVChannels.get()},
        {"AppMgr", m.appManager.get()},
        {"DeviceSettings", m.deviceSettings.get()},
        {"UpdateManager", m.updateManager.get()},
        {"SessionManager", m.sessionManager.get()},
        {"NetworkMonitor", m.networkMonitor.get()},
        {"Window", m.mainWindow.get()},
        {"Edta", m.edta.get()},
        // No page of ours uses these, but apps and other skins may.
        {"View", m.declarativeView.get()},
        {"XmlUtils", m.xmlUtils.get()},
        {"MemoryUtils", m.memoryUtils.get()},
        {"TimeUtils", m.timeUtils.get()},
        {"Server", m.serverCommAgent.get()},
        {"WebSocket", m.serverWebSocket.get()},
        {"LiveTvServer", m.liveTvServerCommAgent.get()},
        {"RecordingsServer", m.recordingsServerComm.get()},
        {"StatsMgr", m.statsManager.get()},
        {"UserProfile", m.userProfile.get()},
    };
    for (const auto &[key, object] : entries)
        map.insert(key, QVariant::fromValue(object));
}

} // namespace velmo
