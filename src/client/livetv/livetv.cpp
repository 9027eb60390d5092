/*
 * Stands between the GUI thread and LiveTVController. The constructor connects the controller's
 * signals to this object, so their handlers run on the GUI thread and change the cached signal,
 * programme, error and guide state without a lock. In the other direction some calls are posted to
 * the controller's thread and return before the work is done, while others enter the controller
 * directly on the caller's thread. The previous channel has a mutex and the flag of a scan given
 * up is atomic, because other threads may use them too.
 */
#include "livetv.h"

#include "adapter/edta.h"
#include "application.h"
#include "control/livetvcontroller.h"
#include "control/statustext.h"
#include "tvtunerface.h"

#include <basekit/logger.h>
#include <basekit/versionutils.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

/// Runs the call on the thread of the object, after those asked for before.
template <typename Call>
void post(QObject &object, Call call)
{
    // Queued even when the caller is already on that thread, so the caller goes on before the work
    // is done and the lambdas must carry their arguments by value.
    QMetaObject::invokeMethod(&object, std::move(call), Qt::QueuedConnection);
}

QVariantList idsAndNames(const QVariantList &records)
{
    QVariantList channels;
    for (const QVariant &record : records) {
        const QVariantMap fields = record.toMap();
        channels << QVariantMap{{"id", fields["virtual_channel_id"]},
                                {"name", fields["service_name"].toString().trimmed()}};
    }
    std::sort(channels.begin(), channels.end(), [](const QVariant &a, const QVariant &b) {
        // Plain text order would put "10.1" before "2.1", so the ids are compared by VersionUtils.
        return VersionUtils::compare(a.toMap().value("id").toString(), b.toMap().value("id").toString()) < 0;
    });
    return channels;
}

} // namespace

LiveTV::LiveTV(QObject *parent) : QObject(parent), m_controller(std::make_unique<LiveTVController>())
{
    relayTuning();
    relayTuners();
    relayScanAndRecordings();
    // Comes last, so the adapter's client gets an object whose relays are all connected.
    Application::instance()->edta()->setLiveTv(this);
}

// Defined here because the header only declares LiveTVController, and unique_ptr needs the
// complete type to delete it.
LiveTV::~LiveTV() = default;

void LiveTV::shutDown()
{
    m_controller->shutDown();
}

// What the live-TV thread has to tell

void LiveTV::relayTuning()
{
    const TuneControl *tuning = tuneControl();
    connect(tuning, &TuneControl::playingTunerChanged, this, &LiveTV::playingTunerChanged);
    connect(tuning, &TuneControl::playingProgramChanged, this, &LiveTV::playingProgramChanged);
    connect(tuning, &TuneControl::channelFound, this, &LiveTV::channelFound);
    connect(tuning, &TuneControl::channelLost, this, &LiveTV::channelLost);
    connect(tuning, &TuneControl::externalTune, this, &LiveTV::externalTune);
    connect(tuning, &TuneControl::virtualChannelChanged, this, &LiveTV::virtualChannelChanged);
    connect(tuning, &TuneControl::reportTune, this, &LiveTV::reportTune);
    connect(tuning, &TuneControl::reportTunerState, this, &LiveTV::reportTunerState);
    // The old stream's data must not pass for the new channel's. With the title emptied, the new
    // stream's first title counts as a change even if it equals the old one.
    connect(tuning, &TuneControl::tuneBegan, this, [this] {
        m_programInfo = {};
        m_ccInfo = {};
    });
    // While requests still wait, the selection stays ahead of the tuner. After the last one it
    // falls back to the channel really reached: if 5.1 was asked for and the tuner stayed on 4.1,
    // 4.1 is selected again.
    connect(tuning, &TuneControl::requestFinished, this, [this, tuning] {
        if (tuning->isIdle())
            setSelectedChannel(virtualChannel());
    });
    connect(tuning, &TuneControl::opening, this, [this](bool adapterMissing) {
        m_error = adapterMissing ? LiveTVError::EdtaDeviceMissing : LiveTVError::NoError;
        if (adapterMissing)
            emit errorChanged();
    });
    connect(&m_controller->watchedGuide, &WatchedGuide::answered, this,
            [this](const QString &channel, bool tellsTime) {
                // Stored for whichever channel answered, and before the signals, so that
                // guideAwaited() already sees it.
                m_answered[channel] = tellsTime;
                if (channel == m_selectedChannel) {
                    emit guideAnswered();
                    emit guideAwaitedChanged();
                }
            });
    // guideAwaited() also depends on whether the clock is lost, so a jump may change it.
    connect(WallClock::instance(), &WallClock::jumped, this, &LiveTV::guideAwaitedChanged);
    connect(m_controller.get(), &LiveTVController::allAskedForTime, this, [this] {
        m_allAskedForTime = true;
        emit guideAwaitedChanged();
    });
    connect(m_controller.get(), &LiveTVController::modulationSet, this, &LiveTV::modulationChanged);
}

void LiveTV::relayTuners()
{
    // The adapter's id is included. An absent tuner gets no face, and tuner() then returns null
    // for it.
    for (int id = 0; id <= TunerSet::adapterId; ++id) {
        const TVTuner *tuner = getTuner(id);
        if (!tuner)
            continue;
        m_tunerFaces[id] = new TVTunerFace(*tuner, this);
        // Every tuner found is connected, but m_signal belongs to the playing one, so that is
        // checked at each report.
        connect(tuner, &TVTuner::signalChanged, this, [this, tuner] {
            if (tuner->playing())
                emit signalChanged(m_signal = tuner->signal());
        });
        connect(tuner, &TVTuner::infoChanged, this,
                [this](const QString &info) { emit infoChanged(m_info = info); });
    }
}

void LiveTV::relayScanAndRecordings()
{
    const ScanControl *scan = &m_controller->scan;
    connect(scan, &ScanControl::scanProgress, this, &LiveTV::scanProgress);
    connect(scan, &ScanControl::scanStateChanged, this, &LiveTV::scanStateChanged);
    // It may give the numbers to other channels.
    connect(scan, &ScanControl::beginning, this, [this] {
        m_answered.clear();
        m_allAskedForTime = false;
    });
    connect(scan, &ScanControl::scanFoundChannels, this,
            [this](const QVariantList &records) { emit scanFoundChannels(idsAndNames(records)); });

    const RecordingControl *recordings = &m_controller->recordings;
    connect(recordings, &RecordingControl::recordPending, this, &LiveTV::recordPending);
    connect(recordings, &RecordingControl::reportEndRecording, this, &LiveTV::reportEndRecording);
}

// The tuners

TVTuner *LiveTV::getTuner(int id) const
{
    return m_controller->tuners.find(id);
}

TVTuner *LiveTV::getPlayingTuner() const
{
    return m_controller->tuners.playing();
}

TVTuner *LiveTV::findPlayingTuner() const
{
    TVTuner *playing = getPlayingTuner();
    return playing ? playing : getTuner(m_controller->tuners.viewersId());
}

int LiveTV::selectTuner(const QString &) const
{
    return m_controller->tuners.viewersId();
}

TVTunerModulation::Modulation LiveTV::modulation() const
{
    return m_controller->tuners.modulation();
}

void LiveTV::setModulation(TVTunerModulation::Modulation modulation)
{
    post(*m_controller, [this, modulation] { m_controller->setModulation(modulation); });
}

LiveTVStatus::Status LiveTV::status() const
{
    const TVTuner *tuner = getPlayingTuner();
    if (!tuner)
        return LiveTVStatus::UnknownStatus;
    return tuner->signal() == 100 ? LiveTVStatus::Tuned : LiveTVStatus::Tuning;
}

QString LiveTV::getStatusString() const
{
    return tunerStatusText(m_controller->tuners, m_controller->services);
}

// The stored channels

std::shared_ptr<const Service> LiveTV::getServiceByVirtualId(const QString &virtualId) const
{
    return m_controller->services.find(virtualId);
}

std::shared_ptr<const Service> LiveTV::getPlayingService() const
{
    const TVTuner *tuner = getPlayingTuner();
    return tuner ? getServiceByVirtualId(tuner->virtualId()) : nullptr;
}

// Tuning

QString LiveTV::virtualChannel() const
{
    const TVTuner *tuner = getPlayingTuner();
    return tuner ? tuner->virtualId() : QString();
}

QString LiveTV::getVirtualChannel(int tunerId) const
{
    const TVTuner *tuner = tunerId == -1 ? getPlayingTuner() : getTuner(tunerId);
    if (!tuner)
        logError() << "invalid tuner id" << tunerId;
    return tuner ? tuner->virtualId() : QString();
}

void LiveTV::setVirtualChannel(const QString &virtualId, int tunerId)
{
    const QString current = virtualChannel();
    // The current channel was read before the request goes out: going from 4.1 to 5.1 makes 4.1
    // the previous one. When none is playing, the new id stands in for it.
    setPreviousVirtualChannel(current.isEmpty() ? virtualId : current);

    TuneRequest request{virtualId, tunerId == -1 ? m_controller->tuners.viewersId() : tunerId};
    request.play = true;
    request.keepQueue = false;
    if (!m_controller->tuners.require(request.tunerId))
        return;
    // A scan that was told to stop still runs while the tuners finish; scanRunning() alone would
    // refuse the viewer's channel until then.
    if (scanRunning() && !m_scanGivenUp) {
        logWarning() << "scan is running, ignore";
        return;
    }
    // First, so that the interface can mute a channel that is locked before the tuner gets there.
    setSelectedChannel(virtualId);
    pushTunerRequest(request);
}

void LiveTV::setSelectedChannel(const QString &virtualId)
{
    // Setting the same channel again emits nothing. A new one needs both signals, as
    // guideAwaited() looks up its answer by this id.
    if (std::exchange(m_selectedChannel, virtualId) == virtualId)
        return;
    emit selectedChannelChanged();
    emit guideAwaitedChanged();
}

bool LiveTV::guideAwaited() const
{
    const auto tellsTime = m_answered.find(m_selectedChannel);
    // A channel not yet heard out is awaited. One that has been is awaited only while the clock is
    // lost, and then if its station tells the time or not all have been asked. A lost clock, a
    // station without the time and m_allAskedForTime set thus give false.
    return tellsTime == m_answered.end() || (WallClock::isLost() && (*tellsTime || !m_allAskedForTime));
}

QString LiveTV::previousVirtualChannel() const
{
    const std::lock_guard lock(m_previousMutex);
    return m_previousVirtualChannel;
}

void LiveTV::setPreviousVirtualChannel(const QString &virtualId)
{
    const std::lock_guard lock(m_previousMutex);
    m_previousVirtualChannel = virtualId;
}

void LiveTV::pushTunerRequest(const TuneRequest &request)
{
    m_controller->tuning.pushTunerRequest(request);
    // Emitted at once when called on the GUI thread and queued to it from any other, so receivers
    // see it there in both cases.
    QMetaObject::invokeMethod(this, &LiveTV::tuneRequested);
}

void LiveTV::initTunersStatus()
{
    if (const std::optional<QString> channel = m_controller->initTunersStatus())
        setPreviousVirtualChannel(*channel);
}

void LiveTV::play()
{
    post(*m_controller, [this] { m_controller->tuning.play(); });
}

void LiveTV::stop()
{
    logDebug() << Q_FUNC_INFO;
}

const TuneControl *LiveTV::tuneControl() const
{
    return &m_controller->tuning;
}

void LiveTV::setProgramInfo(const ProgramInfo &info)
{
    // Compared apart from the title, because the rating can change while the title stays.
    if (std::exchange(m_programInfo.rating, info.rating) != info.rating)
        emit ratingChanged(info.rating);
    if (m_programInfo.title != info.title) {
        // Replaced as a whole before the signal, which start time and length share with the title.
        m_programInfo = info;
        emit titleChanged();
    }
}

void LiveTV::setLiveTVCCInfo(const CCInfoData &info)
{
    m_ccInfo = info;
    emit ccInfoChanged();
}

// The channel scan

void LiveTV::startScan()
{
    // Cleared before the start is posted, so that channel requests are refused again once the scan
    // runs.
    m_scanGivenUp = false;
    post(*m_controller, [this] { m_controller->scan.startScan(); });
}

void LiveTV::pauseScan()
{
    post(*m_controller, [this] { m_controller->scan.setState(LiveTVScanStates::ScanPause); });
}

void LiveTV::resumeScan()
{
    post(*m_controller, [this] { m_controller->scan.setState(LiveTVScanStates::ScanRun); });
}

void LiveTV::stopScan()
{
    // Set at once rather than on the controller's thread, so a channel asked for right after this
    // call gets past the check in setVirtualChannel() although the scan still runs.
    m_scanGivenUp = true;
    post(*m_controller, [this] { m_controller->scan.setState(LiveTVScanStates::ScanStop); });
}

bool LiveTV::scanRunning() const
{
    return m_controller->scanRunning();
}

// Recording

bool LiveTV::startZuvadAR(bool start)
{
    m_controller->cloud.startZuvadAR(start);
    return true;
}

bool LiveTV::zuvadARStarted() const
{
    return m_controller->zuvadARStarted();
}

bool LiveTV::recordable(uint frequency, uint program) const
{
    return m_controller->recordable(frequency, program);
}

bool LiveTV::isRecordConflict(const QString &channelId) const
{
    return m_controller->recordings.isRecordConflict(channelId);
}

void LiveTV::endRecording(bool future)
{
    // Runs on the caller's thread, unlike the scan calls, which are posted.
    m_controller->recordings.endRecording(future);
}

} // namespace velmo

#include "moc_livetv.cpp"
