/*
 * Finds out which programme the adapter's stream carries by reading its tables. While the player
 * plays, a timer starts a reading on the thread pool every two seconds: first the PAT, then, if
 * the first programme or the table's version has changed, that programme's PMT. filterScanned()
 * records the result, which transponder() hands out. Only one reading runs at a time, with its
 * future in m_reading, and stop() ends it and waits for it.
 */
#include "tvtunerserviceedta.h"

#include "edta.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

#include <QThreadPool>

#include <utility>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds scanPeriod = 2s;
constexpr std::chrono::milliseconds timePerTable = 3s;

} // namespace

TVTunerServiceEdta::TVTunerServiceEdta(int id, const TunerHost &host, Edta &edta,
                                       const MediaPlayerManager &player)
    : FilteringTunerService(id, host), m_edta(edta)
{
    using Self = TVTunerServiceEdta;
    m_signalLevel = 100;
    m_scanTimer.setInterval(scanPeriod);
    connect(&m_scanTimer, &QTimer::timeout, this, &Self::edtaScanTimerHandler);
    connect(&edta, &Edta::playerStateChanged, this, &Self::handlePlayerStateChanged);
    connect(&edta, &Edta::edtaInfo, this, &Self::infoStringChanged);
    // After a stop the same programme may come again; the mark has it read and reported as if it
    // were new.
    connect(&player, &MediaPlayerManager::mediaStateChanged, this,
            [this](int state) { m_announceAnew |= state == MediaState::StoppedState; });
}

TVTunerServiceEdta::~TVTunerServiceEdta()
{
    // A reading on the pool uses this object, so it has to end while the members still exist.
    TVTunerServiceEdta::stop();
}

bool TVTunerServiceEdta::stop()
{
    QMetaObject::invokeMethod(&m_scanTimer, &QTimer::stop);
    std::unique_lock lock(m_mutex);
    // Set before stopScan(): a session created after this point sees the flag and isn't scanned,
    // and one created earlier is ended by stopScan().
    m_stopping = true;
    // Copied under the lock but waited for without it, because filterScanned() takes the same
    // mutex and the reading could not finish.
    const std::shared_future<void> reading = m_reading;
    lock.unlock();
    stopScan();
    if (reading.valid())
        reading.wait();
    return true;
}

void TVTunerServiceEdta::tune(uint channel)
{
    m_channel = channel;
    m_edta.tuneToChannel(QString::number(int(channel)));
    QMetaObject::invokeMethod(this, [this] {
        // Whoever tunes waits for a programme, also after zapping away and back before the adapter was asked.
        m_announceAnew = true;
        // Gives the adapter time to change over. Edta sends the tune a second after the request at
        // the earliest, and the next reading comes two seconds after it. An idle timer stays idle,
        // as nothing plays.
        if (m_scanTimer.isActive())
            m_scanTimer.start();
    });
}

Transponder TVTunerServiceEdta::transponder() const
{
    const std::lock_guard lock(m_mutex);
    return m_transponder;
}

void TVTunerServiceEdta::handlePlayerStateChanged(bool playing)
{
    logInfo() << Q_FUNC_INFO << playing;
    if (!playing)
        return m_scanTimer.stop();
    // Takes back an earlier stop(), since otherwise each new session would be refused.
    m_stopping = false;
    m_scanTimer.start();
}

void TVTunerServiceEdta::edtaScanTimerHandler()
{
    const std::lock_guard lock(m_mutex);
    // A table may take longer than the two seconds between ticks, so such a tick is skipped; two
    // readings would share one session and the notes on the last programme.
    if (m_reading.valid() && m_reading.wait_for(0s) != std::future_status::ready) {
        logInfo() << "edta scan still running";
        return;
    }
    // Done here, where no reading is under way that could write the number too. As programme 0 is
    // dropped from the list, 0 matches none, and the next reading goes on to the map.
    if (std::exchange(m_announceAnew, false))
        m_lastProgram = 0;
    // A packaged_task can only be moved, while the pool takes a function that can be copied, so
    // the lambda holds it by shared pointer.
    const auto reading = std::make_shared<std::packaged_task<void()>>([this] { doEdtaScan(); });
    m_reading = reading->get_future();
    QThreadPool::globalInstance()->start([reading] { (*reading)(); });
}

void TVTunerServiceEdta::doEdtaScan()
{
    resetTransponder(0);
    logDebug() << "adding PAT filter";
    if (!readTable(FilterPAT, 0, patPid, timePerTable)) {
        logInfo() << "no PAT filter";
        return;
    }
    // Number 0 stands for the cable network's own table.
    removeService(0);
    const Transponder found = currentTransponder();
    if (found.services.empty()) {
        logError() << "empty programs list after PAT scan";
        return;
    }

    const Service &first = found.services.front();
    logDebug() << "found program" << first.programNumber << "pat version" << found.patVersion
               << "(prev program" << m_lastProgram << "and pat version" << m_lastPatVersion << ")";
    // After programme 3 was read at version 5, the same pair ends the reading here; version 6, or
    // another programme, has the map read again.
    if (first.programNumber == m_lastProgram && found.patVersion == m_lastPatVersion)
        return;
    logInfo() << "program id changed";
    m_lastPatVersion = found.patVersion;
    // Until its map has been read, so that a reading that fails is repeated.
    m_lastProgram = 0;
    // The time grows with the line-up: three services give 9 s. The result isn't needed here, as
    // filterScanned() sets m_lastProgram when the map was usable.
    readTable(FilterPMT, first.programNumber, first.pmtPid, timePerTable * int(found.services.size()));
    dumpServices();
}

bool TVTunerServiceEdta::readTable(FilterType type, uint program, uint pid, std::chrono::milliseconds timeout)
{
    if (addFilter(type, program, pid, false, true) && createScanSession(timeout))
        scanTP();
    const bool read = wasFilterScanned(pid);
    // Also reached when no scan ran: if stop() came in between, the base class has created a
    // session although createScanSession() returned false.
    removeScanSession();
    return read;
}

bool TVTunerServiceEdta::createScanSession(std::chrono::milliseconds timeout)
{
    // In this order: a stop() that isn't seen here ends the session that has begun.
    return FilteringTunerService::createScanSession(timeout) && !m_stopping;
}

void TVTunerServiceEdta::filterScanned(uint pid, uint program)
{
    if (const Transponder found = currentTransponder(); found.scanned(program)) {
        logDebug() << "program scanned";
        // Ends the repetition. For a map without usable pids the number stays 0, and the next tick
        // tries again.
        m_lastProgram = program;
        const std::lock_guard lock(m_mutex);
        m_transponder.services = found.services;
    } else if (pid != patPid) {
        logError() << "missing/null audio and/or video pid";
    }
    // The base class comes last, so that whatever it sets off already finds the new services in
    // transponder().
    FilteringTunerService::filterScanned(pid, program);
}

NEXUS_PidChannelHandle TVTunerServiceEdta::getPidChannel(int pid)
{
    const NEXUS_PlaypumpHandle playpump = m_edta.getNexusPlaypumpHandle();
    if (!playpump) {
        logDebug() << "no playpump handle";
        return nullptr;
    }
    const NEXUS_PidChannelHandle channel = NEXUS_Playpump_OpenPidChannel(playpump, pid, nullptr);
    // Remembers where the channel was opened, because by the time it is closed Edta may have
    // another playpump or none.
    if (channel)
        m_playpumps[channel] = playpump;
    else
        logWarning() << "unable to open pid channel";
    return channel;
}

void TVTunerServiceEdta::closePidChannel(NEXUS_PidChannelHandle channel)
{
    // Taking the entry out makes a second close of the same channel, or that of an unknown one, do
    // nothing.
    if (const auto entry = m_playpumps.extract(channel))
        NEXUS_Playpump_ClosePidChannel(entry.mapped(), channel);
}

} // namespace velmo
