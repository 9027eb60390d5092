/*
 * Brings tune requests from any thread to the live-TV thread and carries them out there. Each push
 * queues a request and posts one call of newTuneRequest(), which takes the newest, has
 * frequencyFor() check it, and then sets the channel, the player and the tuner in that order. The
 * tuners' reports go to the ProgramFinder, whose findings are passed on as signals of this class.
 * A count of unfinished requests, raised on push and lowered after each posted call, tells other
 * threads whether work is left.
 */
#include "tunecontrol.h"

#include "application.h"
#include "livetv/adapter/edta.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "servicelist.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "tunerset.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

constexpr std::chrono::minutes reportPeriod{5};

MediaPlayerManager &player()
{
    return *Application::instance()->mediaPlayerManager();
}

// A medium that is still loading counts too, even while opened() is false.
bool somethingElsePlays()
{
    return !player().isLivetv() && (player().opened() || player().mediaStatus() == MediaStatus::LoadingMedia);
}

} // namespace

TuneControl::TuneControl(const TunerHost &host, TunerSet &tuners, const ServiceList &services,
                         WatchedGuide &guide, QObject *parent)
    : QObject(parent),
      m_host(host),
      m_tuners(tuners),
      m_services(services),
      m_programs(host, tuners, services, guide, this)
{
    connect(&m_programs, &ProgramFinder::playingProgramChanged, this, &TuneControl::playingProgramChanged);
    connect(&m_programs, &ProgramFinder::channelFound, this, &TuneControl::channelFound);
    connect(&m_programs, &ProgramFinder::channelLost, this, &TuneControl::channelLost);
    connect(&m_reportTimer, &QTimer::timeout, this, &TuneControl::onTunerState);
    m_reportTimer.start(reportPeriod);
    connectTunersSignals();
}

// Calls must alternate with disconnectTunersSignals(): a second connect on top of the first would
// deliver each report twice.
void TuneControl::connectTunersSignals()
{
    for (const TVTuner *tuner : m_tuners.all()) {
        connect(tuner, &TVTuner::tunerLocked, &m_programs, &ProgramFinder::onTunerLocked);
        connect(tuner, &TVTuner::programScanned, &m_programs, &ProgramFinder::onProgramScanned);
        connect(tuner, &TVTuner::programGone, &m_programs, &ProgramFinder::onProgramGone);
        connect(tuner, &TVTuner::guideChanged, &m_programs, &ProgramFinder::onGuideChanged);
    }
}

void TuneControl::disconnectTunersSignals()
{
    for (TVTuner *tuner : m_tuners.all()) {
        // Cuts only the connections to the finder; other receivers of the tuner's signals keep
        // theirs.
        tuner->disconnect(&m_programs);
        tuner->follow({});
    }
}

void TuneControl::pushTunerRequest(TuneRequest request)
{
    // With the adapter in use, a request for tuner 0 goes to tuner 2, one for 2 passes unchanged,
    // and one for 1 is dropped. A dropped request is never counted, so no requestFinished()
    // follows it.
    if (m_tuners.usesAdapter() && request.tunerId == 0) {
        logInfo() << "change tuner id from 0 to 2 (using edta)";
        request.tunerId = TunerSet::adapterId;
    }
    if (m_tuners.usesAdapter() && request.tunerId != TunerSet::adapterId) {
        logInfo() << "configured to edta and tuner id != 0/2 - dropping the tune request";
        return;
    }
    // Counted before it is queued, so isIdle() can't be true while the request waits. It is queued
    // before the call is posted, so that call can find it.
    ++m_unfinished;
    m_queue.push(request);
    // Queued even when the caller is on the live-TV thread, so the tune never runs inside this
    // function.
    QMetaObject::invokeMethod(this, &TuneControl::newTuneRequest, Qt::QueuedConnection);
}

void TuneControl::newTuneRequest()
{
    // There is one call per push, but take() may discard several requests at once. If A, B and C
    // wait, none for a recording and none keeping the queue, the first call tunes to C and the
    // next two find nothing; the count still goes from 3 to 0.
    const std::optional<TuneRequest> request = m_queue.take();
    if (!request)
        logInfo() << "Tune stack is empty, request expired";
    else if (!tuneToVirtualChannel(*request))
        logError() << "Failed to tune to virtual channel" << request->virtualChannelId;
    // Lowered before the signal, so a directly connected listener that asks isIdle() no longer
    // sees this request counted.
    --m_unfinished;
    emit requestFinished();
}

uint TuneControl::frequencyFor(const TuneRequest &request) const
{
    // Without the adapter, a frequency given in the request wins over the stored one. With it, an
    // id that isn't a whole number converts to 0 and is refused below.
    const QString &channel = request.virtualChannelId;
    // The adapter tunes by channel number.
    const uint frequency = m_tuners.usesAdapter() ? channel.toUInt()
                           : request.frequency    ? request.frequency
                                                  : m_services.frequencyOf(channel);
    // The first check that fails decides what is logged. Since the tuner is checked here,
    // tuneToVirtualChannel() may use the result of find() without a test of its own.
    if (!m_tuners.find(request.tunerId))
        logError() << "Invalid tuner id:" << request.tunerId;
    else if (m_host.scanRunning())
        logInfo() << "Scan running. Ignoring tune event";
    else if (channel.isEmpty())
        logError() << "virtual channel is empty";
    else if (m_services.isEmpty())
        logError() << "Services list is empty";
    else if (frequency == 0)
        logError() << "freq is 0 (no virtual channel match from services list)";
    else if (!m_services.find(channel))
        logError() << "no service found for virtual id" << channel;
    else
        return frequency;
    return 0;
}

bool TuneControl::tuneToVirtualChannel(const TuneRequest &request)
{
    const uint frequency = frequencyFor(request);
    if (frequency == 0)
        return false;
    const QString &channel = request.virtualChannelId;
    TVTuner &tuner = *m_tuners.find(request.tunerId);

    emit tuneBegan();
    // A request that yields still sets the tuner while something else plays; it just isn't shown.
    const bool wanted = request.play && !(request.yields && somethingElsePlays());
    // Nothing to do for a tuner that has the channel already, unless it is to be shown: then the
    // player may still have to be opened.
    if (tuner.virtualId() == channel && !wanted) {
        logInfo() << "tuner" << request.tunerId << "is already set to virtual channel" << channel;
        testFreqToChannel(tuner);
        return true;
    }

    // Before the player opens: its input asks the tuner for the channel.
    tuner.setVirtualId(channel);
    // A request that isn't meant for the viewer is shown all the same when it takes the tuner
    // whose picture is on screen, because the channel changes there too.
    if (wanted || (tuner.playing() && player().isLivetv()))
        show(request);
    tuneAction(request.tunerId, channel);

    // Comes before tune(), as the tuner's lock report goes to the finder.
    m_programs.await(tuner);
    // Channels can share a frequency. Changing between two of them needs no new tune, so the
    // finder is told to look right away.
    if (tuner.locked(frequency)) {
        logInfo() << "tuner" << request.tunerId << "is already locked to freq" << frequency;
        testFreqToChannel(tuner);
        m_programs.look(tuner);
    } else {
        tuner.tune(frequency);
    }
    onTunerState();
    // Starts the period anew: the next regular report comes five minutes after this one.
    m_reportTimer.start();
    return true;
}

void TuneControl::show(const TuneRequest &request)
{
    // Whatever else plays or loads is stopped by play(), which needn't wait for it.
    if (!m_tuners.usesAdapter() && player().isLivetv())
        player().stopPlayback();
    setPlayingTuner(request.tunerId);
    if (request.external)
        emit externalTune();
    emit virtualChannelChanged(request.tunerId, request.virtualChannelId);
    play(request.yields);

    LocalSettings *settings = Application::instance()->localSettings();
    settings->setLastChannel(request.virtualChannelId);
    settings->save();
}

void TuneControl::play(bool yields)
{
    // The player is on live TV already and follows the change of tuner or program by signals, so
    // it isn't opened again.
    if (player().isLivetv())
        return;
    MediaItem item;
    item.setUrl(QUrl("livetv://"));
    item.setSuppressErrors(true);
    if (m_tuners.usesAdapter()) {
        const Application *application = Application::instance();
        Edta::EdtaDeviceInfo adapter;
        // Without an address for the adapter the player is left as it is, and opening(true) is the
        // only sign to listeners.
        if (!application->edta()->getEdtaInfo(application->deviceSettings()->readEdtaDeviceUuid(), adapter) ||
            adapter.url.isEmpty()) {
            logError() << "no info for the configured device";
            emit opening(true);
            return;
        }
        item.setUrl(adapter.url);
        item.setIsEdta(true);
    }
    emit opening(false);
    item.setYields(yields);
    // A yielding item doesn't stop what the player is doing; any other takes its place.
    if (!yields)
        player().stop();
    player().openMediaItem(&item);
}

void TuneControl::setPlayingTuner(int id)
{
    if (id < 0 || id > TunerSet::adapterId) {
        logWarning() << "invalid tuner id:" << id;
        return;
    }
    // Sent while the old tuner is still marked as playing. The first choice of a tuner and a
    // repeated choice of the same one send nothing.
    if (const TVTuner *before = m_tuners.playing(); before && before != m_tuners.find(id))
        emit playingTunerChanged(id);
    m_tuners.setPlaying(id);
}

void TuneControl::lookAgain(uint frequency)
{
    // Matters only when the playing tuner is locked to this very frequency; otherwise the call has
    // no effect.
    if (TVTuner *tuner = m_tuners.playing(); tuner && tuner->locked(frequency))
        m_programs.look(*tuner);
}

// Only logs a mismatch between the tuner and the stored list; it retunes nothing.
void TuneControl::testFreqToChannel(const TVTuner &tuner) const
{
    const uint stored = m_services.frequencyOf(tuner.virtualId());
    if (tuner.frequency() != stored) {
        logWarning() << "Tuner virtual id" << tuner.virtualId() << "does not match freq" << tuner.frequency()
                     << "should be" << stored;
    }
}

void TuneControl::tuneAction(int tunerId, const QString &virtualChannelId)
{
    // The report needs the id of the channel item, which is looked up by virtual id. When there is
    // none, only the report is skipped and the tune goes on.
    if (const auto item = Application::instance()->liveTVChannels()->getChannelByVirtualId(virtualChannelId))
        emit reportTune(tunerId, item->id(), virtualChannelId);
    else
        logError() << "liveTvChannelItem is empty. virtual id:" << virtualChannelId;
}

void TuneControl::onTunerState()
{
    // The adapter is not reported on.
    for (const TVTuner *tuner : m_tuners.builtIn()) {
        const uint frequency = tuner->frequency();
        emit reportTunerState(tuner->getID(), frequency, tuner->locked(frequency));
    }
}

} // namespace velmo

#include "moc_tunecontrol.cpp"
