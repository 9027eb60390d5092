/*
 * Keeps the state that a tuner's back end shares between threads: the programmes of the current
 * frequency, the status text and whether the latest tune has been reported on, all under m_mutex.
 * resetTransponder() opens a new tune, and setTunerLocked() closes it and wakes those in
 * waitForLockReport(). Programmes are handed out as copies, so a change takes getService() and
 * then updateService().
 */
#include "tvtunerservice.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

constexpr uint lastServiceNumber = 4096;

// A template so that it serves constant and changeable lists alike. The iterator points into the
// shared list, so callers hold m_mutex for as long as they use it.
template <typename Services>
auto findProgram(Services &services, uint programNumber)
{
    return std::find_if(services.begin(), services.end(),
                        [&](const Service &service) { return service.programNumber == programNumber; });
}

} // namespace

void TVTunerService::setTunerLocked(bool locked, uint frequency)
{
    {
        const std::lock_guard lock(m_mutex);
        // A late report for the frequency before does not count: after a reset from 500 to 600,
        // one for 500 leaves the flag down and the waiters asleep.
        m_lockReported |= frequency == m_currentTransponder.frequency;
    }
    m_lockReport.notify_all();
    // Emitted without the mutex, since a directly connected receiver may ask for the transponder.
    emit tunerLocked(locked, frequency);
}

bool TVTunerService::waitForLockReport(std::chrono::milliseconds limit)
{
    std::unique_lock lock(m_mutex);
    return m_lockReport.wait_for(lock, limit, [this] { return m_lockReported; });
}

QString TVTunerService::getStatusString() const
{
    const std::lock_guard lock(m_mutex);
    return m_statusString;
}

void TVTunerService::setStatusString(const QString &text)
{
    const std::lock_guard lock(m_mutex);
    m_statusString = text;
}

void TVTunerService::stopScan()
{
    // Only lowers the flag and waits for nothing. The exchange lets just one of several callers
    // log the time-out.
    if (m_scanning.exchange(false))
        logInfo() << "Transponder scan timeout";
    else
        logDebug() << "Scan is not running. Ignoring";
}

Transponder TVTunerService::currentTransponder() const
{
    const std::lock_guard lock(m_mutex);
    return m_currentTransponder;
}

// Must come before the hardware is tuned, or a quick report would be compared with the old
// frequency and lost.
void TVTunerService::resetTransponder(uint frequency, const std::vector<Service> &services)
{
    const std::lock_guard lock(m_mutex);
    m_currentTransponder.frequency = frequency;
    m_currentTransponder.services = services;
    m_lockReported = false;
}

void TVTunerService::clearServices()
{
    const std::lock_guard lock(m_mutex);
    m_currentTransponder.services.clear();
}

void TVTunerService::patVersion(uint version)
{
    const std::lock_guard lock(m_mutex);
    m_currentTransponder.patVersion = version;
}

// Only fills in the programme; newService() adds it to the list. The counter runs on across
// frequencies: at 4095 the name is "service-4095" and the result true, at 4096 it is
// "service-4096", the counter returns to 0 and the result is false.
bool TVTunerService::initService(Service &service)
{
    const std::lock_guard lock(m_mutex);
    service.frequency = m_currentTransponder.frequency;
    service.programNumber = 0;
    service.videoPid = 0;
    service.sourceId = 0;
    service.name = "service-" + QString::number(m_serviceCounter);
    m_serviceCounter = m_serviceCounter < lastServiceNumber ? m_serviceCounter + 1 : 0;
    return m_serviceCounter != 0;
}

void TVTunerService::newService(const Service &service)
{
    const std::lock_guard lock(m_mutex);
    m_currentTransponder.services.push_back(service);
}

std::optional<Service> TVTunerService::getService(uint programNumber) const
{
    const std::lock_guard lock(m_mutex);
    const auto &services = m_currentTransponder.services;
    const auto found = findProgram(services, programNumber);
    return found == services.end() ? std::nullopt : std::optional(*found);
}

// A programme that has been removed since it was copied is not added again.
void TVTunerService::updateService(const Service &service)
{
    const std::lock_guard lock(m_mutex);
    auto &services = m_currentTransponder.services;
    if (const auto found = findProgram(services, service.programNumber); found != services.end())
        *found = service;
}

void TVTunerService::removeService(uint programNumber)
{
    logDebug() << "remove service" << programNumber;
    const std::lock_guard lock(m_mutex);
    auto &services = m_currentTransponder.services;
    if (const auto found = findProgram(services, programNumber); found != services.end()) {
        logDebug() << "removing service" << programNumber;
        services.erase(found);
    }
}

void TVTunerService::dumpServices() const
{
    const Transponder found = currentTransponder();
    if (found.services.empty()) {
        logInfo() << "No services found in current transponder";
        return;
    }
    logInfo() << "Found Services:" << found.services.size();
    logInfo() << "List services with video:";
    int count = 0;
    for (const Service &service : found.services) {
        // Programmes without video are counted but not listed, so with the second of three lacking
        // video the numbers shown are 1 and 3.
        ++count;
        if (service.videoPid == 0)
            continue;
        const auto &audio = service.audioChannels;
        logInfo() << count << "Program:" << service.programNumber << service.name
                  << "Channel id: " << service.virtualChannelId << "Freq: " << found.frequency
                  << ": Video: pid" << service.videoPid << "Audio: (" << audio.size() << ")"
                  << "pid (first)" << (audio.empty() ? 0 : audio.begin()->first);
    }
}

} // namespace velmo

#include "moc_tvtunerservice.cpp"
