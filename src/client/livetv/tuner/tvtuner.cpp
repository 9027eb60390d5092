/*
 * Presents a TVTunerService as a Qt object: calls are passed down to the service, and most of its
 * news goes up again as signals that carry the tuner's id. Timers drive the rest: one limits a
 * scan step, one polls the signal level and one calls scanRecordings(). A service that is missing
 * or fails init() leaves m_service null, and the calls that need it then do nothing or answer
 * false.
 */
#include "tvtuner.h"

#include <basekit/logger.h>

namespace velmo {

using namespace std::chrono_literals;

TVTuner::TVTuner(const TunerHost &host, std::unique_ptr<TVTunerService> service, QObject *parent)
    : QObject(parent), m_host(host), m_service(std::move(service))
{
    if (!m_service)
        logWarning() << "No tuner service found";
    else if (!m_service->init())
        m_service.reset();
    else
        connectService();
}

void TVTuner::connectService()
{
    m_type = Type(m_service->getTunerType());

    m_scanTimer.setSingleShot(true);
    m_scanTimer.setTimerType(Qt::PreciseTimer);
    connect(&m_scanTimer, &QTimer::timeout, this, [this] {
        // The next step may have begun while its news is still on the way here.
        if (m_service->scanOverdue())
            stopTransponderScan();
    });
    connect(&m_monitorTimer, &QTimer::timeout, this, &TVTuner::monitorSignal);
    connect(&m_recordingsTimer, &QTimer::timeout, this, &TVTuner::scanRecordings);

    const TVTunerService *service = m_service.get();
    const int id = getID();
    connect(service, &TVTunerService::activateTimer, this, &TVTuner::activateTimer);
    connect(service, &TVTunerService::infoStringChanged, this, &TVTuner::infoChanged);
    // Direct, so tunerLocked goes out in the thread that emits the service's signal, without
    // waiting for this object's event loop.
    connect(
        service, &TVTunerService::tunerLocked, this,
        [this, id](bool locked, uint frequency) { emit tunerLocked(id, locked, frequency); },
        Qt::DirectConnection);
    // With this object as context, readMaps() runs in its thread even when the signal comes from
    // another one.
    connect(service, &TVTunerService::mapsArrived, this, [this] { m_service->readMaps(); });
    connect(service, &TVTunerService::programScanned, this, [this, id](uint program) {
        logDebug() << "tuner" << id << "scanned" << program;
        emit programScanned(id, program);
    });
    connect(service, &TVTunerService::programGone, this,
            [this, id](uint program) { emit programGone(id, program); });
    connect(service, &TVTunerService::guideChanged, this, [this, id] { emit guideChanged(id); });
}

// Without a service the timers run idle, because only connectService() ties them to a slot; the
// answer is then false.
bool TVTuner::start()
{
    logDebug() << Q_FUNC_INFO;
    m_monitorTimer.start(1s);
    m_recordingsTimer.start(1s);
    return m_service && m_service->start();
}

void TVTuner::stop()
{
    logDebug() << Q_FUNC_INFO;
    m_monitorTimer.stop();
    if (m_service)
        m_service->stop();
    m_scanTimer.stop();
}

void TVTuner::stopTune()
{
    logDebug() << Q_FUNC_INFO;
    if (m_service)
        m_service->stopTune();
}

void TVTuner::tune(uint frequency)
{
    logTrace() << "freq:" << frequency;
    if (m_service)
        m_service->tune(frequency);
    else
        logError() << "No tuner service";
}

bool TVTuner::scan(const ScanSettings &settings)
{
    if (!m_service) {
        logError() << "service is null";
        return false;
    }
    // The service must already be locked on this very frequency, so tune() has to come first and
    // take effect.
    if (!m_service->frontendLocked(settings.frequency)) {
        logError() << "tuner" << getID() << "is not locked";
        return false;
    }
    logDebug() << "tuner" << getID() << "scanning freq" << settings.frequency << "scan vct"
               << settings.scanVct << "scrabled test" << settings.scrambledTest;
    return m_service->scan(settings);
}

void TVTuner::follow(const QVector<uint> &programs)
{
    if (m_service)
        m_service->follow(programs);
}

void TVTuner::activateTimer(int timeout)
{
    logDebug() << "Timeout:" << timeout;
    // Starting a running timer begins its time anew: 500 ms, started again after 200, run out at
    // 700.
    m_scanTimer.start(timeout);
}

void TVTuner::stopTransponderScan()
{
    logDebug() << "tuner id" << getID();
    if (m_service)
        m_service->stopScan();
}

void TVTuner::monitorSignal()
{
    // The poll is skipped while a channel scan runs or is paused, and leaves the level as it was.
    if (m_host.scanRunning())
        return;
    m_service->updateStatus();
    setSignal(m_service->getSignalLevel());
}

// Emits even when the level is the same as before.
void TVTuner::setSignal(int level)
{
    m_signal = level;
    emit signalChanged(getID());
}

void TVTuner::setModulation(TVTunerModulation::Modulation modulation)
{
    logDebug() << "tuner id" << getID();
    m_modulation = modulation;
    if (m_service)
        m_service->setTunerModulation(modulation);
}

QString TVTuner::virtualId() const
{
    // The copy is made under the lock that setVirtualId() takes, so another thread can't change
    // the string meanwhile.
    const std::lock_guard lock(m_mutex);
    return m_virtualId;
}

void TVTuner::setVirtualId(const QString &id)
{
    const std::lock_guard lock(m_mutex);
    m_virtualId = id;
}

} // namespace velmo

#include "moc_tvtuner.cpp"
