/*
 * Ties the parts of live TV together on a thread of their own: the constructor connects them and
 * moves the controller there, and shutDown() stops them in a fixed order. The modulation setting
 * starts the tuners and the guide collector once; each channel list rebuilds the services and may
 * lead to a tuning request. During a scan such events are ignored, and its end makes up for them.
 * m_showNextList remembers, from one event to the next, that the coming list shall start playing.
 */
#include "livetvcontroller.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/guide/livetvservercomm.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

#include <utility>

namespace velmo {

LiveTVController::LiveTVController()
{
    using Self = LiveTVController;
    const Application *application = Application::instance();
    const DeviceSettings *settings = application->deviceSettings();
    // Automatic connections pick the thread when a signal is emitted, so the handlers connected
    // here run on the live-TV thread although the move comes later.
    connect(settings, &DeviceSettings::modulationChanged, this, &Self::modulationChanged);
    connect(settings, &DeviceSettings::settingsSaved, &scan, &ScanControl::onDeviceSettingsSaved);
    // By way of the GUI thread's event loop: the first list arrives while the interface is still being built,
    // and no channel may start before that can lock it.
    connect(
        application->liveTVChannels(), &LiveTvChannelsData::dataChanged, &m_thread,
        [this] { QMetaObject::invokeMethod(this, &Self::channelsChanged); }, Qt::QueuedConnection);
    connect(&m_collector, &LiveTVEITMonitor::programsAdded, application->liveTvServerCommAgent(),
            &LiveTvServerComm::sendNewDataSignal);
    connect(&m_collector, &LiveTVEITMonitor::channelsMoved, this, &Self::onChannelsMoved);
    connect(&m_collector, &LiveTVEITMonitor::allAskedForTime, this, &Self::allAskedForTime);
    connect(&watchedGuide, &WatchedGuide::programsAdded, application->liveTvServerCommAgent(),
            &LiveTvServerComm::sendNewDataSignal);
    connect(&watchedGuide, &WatchedGuide::channelsMoved, this, &Self::onChannelsMoved);

    connect(&scan, &ScanControl::beginning, this, &Self::onScanBeginning);
    connect(&scan, &ScanControl::ended, this, &Self::onScanEnded);
    // A scan that finds the same channels again changes no setting, so nobody else announces its list.
    connect(&scan, &ScanControl::stored, this, [this] {
        // If dataChanged has already brought the scan's list, the flag is down again and the list
        // isn't handled twice.
        if (m_showNextList)
            channelsChanged();
    });

    m_thread.setObjectName("live TV");
    // Children such as scan and recordings move along. Qt moves no object that has a parent, so
    // the controller must stay without one.
    moveToThread(&m_thread);
    m_thread.start();
}

LiveTVController::~LiveTVController()
{
    // Does nothing after an earlier shutDown(). Otherwise the thread must end before the members
    // that it uses are destroyed.
    shutDown();
}

void LiveTVController::shutDown()
{
    // A second call has to stop here: a blocking call to a thread that no longer handles events
    // would wait forever.
    if (!m_thread.isRunning())
        return;
    const auto stopAll = [this] {
        // Silenced before it is stopped, because its end would otherwise reach onScanEnded(),
        // which sets the guide collector and the tuning going again.
        scan.disconnect();
        scan.setState(LiveTVScanStates::ScanStop);
        m_collector.close();
        if (MediaPlayerManager *player = Application::instance()->mediaPlayerManager(); player->isLivetv())
            player->stop();
        watchedGuide.stop();
        // No lock report may be on its way to a thread that ends.
        tuners.stop();
        // Timers can only be stopped on the thread that they belong to.
        for (QTimer *timer : findChildren<QTimer *>())
            timer->stop();
        // An object can only be pushed away by the thread it lives on, so the controller sends
        // itself back to the thread that created m_thread, where it can be destroyed after this
        // one has ended.
        moveToThread(m_thread.thread());
    };
    // Returns once stopAll has run, so the event loop is told to quit only when nothing is left to
    // stop.
    QMetaObject::invokeMethod(this, stopAll, Qt::BlockingQueuedConnection);
    m_thread.quit();
    m_thread.wait();
}

void LiveTVController::setModulation(TunerSet::Modulation modulation)
{
    // The tuners belong to the scan while it runs. If it brings no new list, onScanEnded() applies
    // the stored modulation again.
    if (scanRunning()) {
        logWarning() << "scan is runnign, ignore";
        return;
    }
    tuners.setModulation(modulation);
    emit modulationSet();
}

void LiveTVController::modulationChanged()
{
    const QString name = Application::instance()->deviceSettings()->modulation();
    logInfo() << "modulation" << name;
    // An unknown name leaves the tuners as they are, but the first call still goes on to init().
    if (const auto modulation = modulationNamed(name); modulation != TVTunerModulation::ModulationUnknown)
        setModulation(modulation);
    // exchange() answers the old value, so init() runs on the first call only.
    if (!std::exchange(m_initialised, true))
        init();
}

void LiveTVController::init()
{
    if (const auto all = services.all(); !tuners.usesAdapter()) {
        for (const Service &service : *all) {
            logInfo() << "Program id:" << service.programNumber << "Channel id:" << service.virtualChannelId
                      << "Service name:" << service.name << "freq:" << service.frequency
                      << "is recordable:" << service.recordable;
        }
    }
    // The flag is up from the request on, so the tuners need not wait until the library has really
    // started.
    tuners.start(cloud.started());
    // The collector was given tuner 1 when the controller was built, and without that tuner it
    // isn't started.
    if (tuners.find(1))
        m_collector.start();
}

QString LiveTVController::startChannel() const
{
    const Application *application = Application::instance();
    QString last = application->localSettings()->getLastChannel();
    if (last.isEmpty())
        logInfo() << "last channel was not found";
    else
        logInfo() << "last channel:" << last;

    if (services.isEmpty())
        return {};
    // One that has been hidden since stays away: the guide, and so the lock, knows nothing of it.
    const LiveTvChannelsData *channels = application->liveTVChannels();
    auto start = channels->getChannelByVirtualId(last);
    if (!start || !start->isVisible())
        start = channels->getFirstMajorChannel();
    return start ? start->virtualId() : QString();
}

std::optional<QString> LiveTVController::initTunersStatus()
{
    QVector<int> unset;
    // Collects the tuners that are missing or whose channel is no longer in the list. With tuner 0
    // on a listed channel and tuner 1 on none, only 1 is collected, and tuner 0 is left
    // undisturbed.
    for (const int id : tuners.usesAdapter() ? QVector{TunerSet::adapterId} : QVector{0, 1}) {
        if (!tuners.find(id) || !services.find(tuners.find(id)->virtualId()))
            unset << id;
    }
    if (unset.isEmpty()) {
        logDebug() << (tuners.usesAdapter() ? "edta tuner is allready set. ignoring"
                                            : "both tuners are already set. ignoring");
        return std::nullopt;
    }
    const QString channel = startChannel();
    if (channel.isEmpty())
        logError() << "No channel found for init and/or channel list is empty";
    // The adapter is tuned when its channel list arrives.
    if (tuners.usesAdapter())
        return std::nullopt;
    // Without a channel nothing is requested, and the caller gets an empty string, which is not
    // the same as no answer.
    for (const int id : channel.isEmpty() ? QVector<int>() : unset)
        tuning.pushTunerRequest({channel, id});
    return channel;
}

void LiveTVController::channelsChanged()
{
    if (scanRunning()) {
        logInfo() << "Scan running. Ignoring channels change event";
        return;
    }
    const Application *application = Application::instance();
    services.rebuild(application->deviceSettings()->channelsList());
    // The flag is used up by this list, even if it turns out to be empty. A list that arrives
    // during a scan has returned earlier and leaves it set.
    const bool show = std::exchange(m_showNextList, false);
    if (services.isEmpty()) {
        logInfo() << "Services list is empty. (Did we scan?)";
        return;
    }

    tuning.setPlayingTuner(tuners.viewersId());
    collectGuide(true);
    // A tuner whose channel is still there stays on it, and what plays goes on undisturbed.
    if (const TVTuner *tuner = tuners.playing(); !show && tuner && services.find(tuner->virtualId()))
        return;

    TuneRequest request{startChannel()};
    if (request.virtualChannelId.isEmpty()) {
        logError() << "virtual channel data is empty. Last saved:"
                   << application->localSettings()->getLastChannel() << "channel list size"
                   << application->liveTVChannels()->getChannelsList().size();
        return;
    }
    // Only the first list or a scan's asks to play. After any other change the request goes out
    // without it, because the tuner's channel is gone.
    request.play = show;
    request.yields = true;
    tuning.pushTunerRequest(request);
}

void LiveTVController::onChannelsMoved(uint frequency, const QVariantMap &programs)
{
    // A scan puts together its own list, so moves reported meanwhile are dropped.
    if (scanRunning())
        return;
    DeviceSettings *settings = Application::instance()->deviceSettings();
    for (auto program = programs.begin(); program != programs.end(); ++program) {
        logInfo() << "channel" << program.key() << "has moved to program" << program->toUInt();
        settings->setVirtualChannelProgram(program.key(), program->toUInt());
    }
    settings->save();
    // Rebuilt before lookAgain(), so that the new program numbers are in the list when the
    // frequency is looked at again.
    services.rebuild(settings->channelsList());
    tuning.lookAgain(frequency);
}

void LiveTVController::onScanBeginning()
{
    // The scan gets both tuners, so whatever else listens to them or reads from them has to let go
    // before the scanner is made.
    tuning.disconnectTunersSignals();
    watchedGuide.stop();
    collectGuide(false);
}

void LiveTVController::onScanEnded(bool newList)
{
    tuning.connectTunersSignals();
    // A new list isn't handled here: it arrives through dataChanged or the scan's stored signal,
    // and this flag then makes it play.
    m_showNextList = newList;
    if (newList)
        return;
    // The stored channels stay in force, and with them the modulation that they were found with.
    modulationChanged();
    channelsChanged();
}

void LiveTVController::collectGuide(bool on)
{
    // With the adapter the collector is stopped even when it is asked to go on.
    if (on && !tuners.usesAdapter())
        m_collector.startScanning();
    else
        m_collector.stopScanning();
}

} // namespace velmo

#include "moc_livetvcontroller.cpp"
