#include "livetveitmonitor.h"

#include "atsctext.h"
#include "broadcasttime.h"
#include "livetv/control/servicelist.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/tuner/tvtuner.h"
#include "psipsession.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr uint32_t secondsAhead = 12 * 3600;

QString virtualIdOf(const B_PSIP_Channel &channel)
{
    return QString("%1.%2").arg(channel.major).arg(channel.minor);
}

QString quoted(const QString &text)
{
    return '"' + text + '"';
}

} // namespace

LiveTVEITMonitor::LiveTVEITMonitor(TVTuner *tuner, const ServiceList &services, QObject *parent)
    : QThread(parent), m_tuner(tuner), m_services(services)
{
    setObjectName("guide collector");
}

LiveTVEITMonitor::~LiveTVEITMonitor()
{
    close();
}

void LiveTVEITMonitor::startScanning()
{
    const std::lock_guard lock(m_mutex);
    logDebug() << "scanning" << m_scanning.load();
    if (!m_scanning.exchange(true))
        m_passes = 0;
    m_changed.notify_all();
}

void LiveTVEITMonitor::stopScanning()
{
    std::unique_lock lock(m_mutex);
    m_scanning = false;
    if (m_session)
        m_session->cancel();
    m_changed.wait(lock, [this] { return !m_inPass || m_scanning; });
    logDebug() << "scanner stopped";
}

void LiveTVEITMonitor::close()
{
    stopScanning();
    {
        const std::lock_guard lock(m_mutex);
        m_closing = true;
        m_changed.notify_all();
    }
    wait();
}

void LiveTVEITMonitor::run()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_scanning || m_closing; });
        if (m_closing)
            return;
        const uint number = m_passes++;
        m_inPass = true;
        lock.unlock();
        doScan(number);
        lock.lock();
        m_inPass = false;
        m_changed.notify_all();
        m_changed.wait_for(lock, 1s, [this] { return m_closing || m_passes == 0; });
    }
}

void LiveTVEITMonitor::doScan(uint number)
{
    if (!m_tuner || m_tuner->getParseband() == -1) {
        logError() << (m_tuner ? "invalid parserband" : "invalid tuner");
        return;
    }
    const QVector<quint32> frequencies = m_services.frequencies();
    if (frequencies.isEmpty() || m_tuner->recording())
        return;

    PsipSession session(m_tuner->getParseband());
    if (!session.init()) {
        logError() << "init failed";
        return;
    }
    Pass pass{session, frequencies[int(number % frequencies.size())]};
    setSession(&session);
    // Setting up the session takes a while, in which a recording may have taken the tuner.
    if (m_scanning && !m_tuner->playing() && !m_tuner->recording())
        visit(pass);
    setSession(nullptr);
}

void LiveTVEITMonitor::setSession(PsipSession *session)
{
    const std::lock_guard lock(m_mutex);
    m_session = session;
}

// All day long a pass begins every few seconds. What each has to say would push all else out of the log.
void LiveTVEITMonitor::visit(Pass &pass)
{
    logTrace() << "scanning freq" << pass.frequency;
    m_tuner->setVirtualId({});
    m_tuner->tune(pass.frequency);
    m_tuner->waitForLock();
    if (!m_tuner->locked(pass.frequency)) {
        logError() << "lock to freq" << pass.frequency << "failed";
        return;
    }
    scanTime(pass);
    if (pass.time == 0)
        return;
    scanChannels(pass);
    scanPrograms(pass);
}

void LiveTVEITMonitor::scanTime(Pass &pass)
{
    uint32_t summerTimeDay = 0;
    uint32_t summerTimeHour = 0;
    pass.session.query([&](const B_PSIP_ApiSettings *call) {
        return B_PSIP_GetTime(call, &pass.time, &summerTimeDay, &summerTimeHour, &pass.gpsOffset);
    });
    logTrace() << "time" << pass.time;

    const QDateTime time = QDateTime::fromSecsSinceEpoch(eventStartToUtc(pass.time, pass.gpsOffset));
    if (pass.time != 0 && WallClock::isLost() && !WallClock::isOlderThanThisProgram(time)) {
        logInfo() << "the clock is lost, taking the station's time" << time.toString(Qt::ISODate);
        WallClock::set(time);
    }
}

void LiveTVEITMonitor::scanChannels(Pass &pass)
{
    const TVTunerModulation::Modulation modulation = m_tuner->modulation();
    const bool terrestrial = modulation == TVTunerModulation::ModulationVSB;
    if (!terrestrial && modulation != TVTunerModulation::ModulationQAM) {
        logError() << "unknown modulation type" << int(modulation);
        return;
    }
    pass.channels.resize(mostChannels);
    uint16_t count = 0;
    pass.session.query([&](const B_PSIP_ApiSettings *call) {
        count = mostChannels;
        return B_PSIP_GetChannelList(call, pass.channels.data(), &count, terrestrial);
    });
    pass.channels.resize(count);

    logTrace() << "B_PSIP_GetChannelList. count" << count;
    for (int i = 0; i < count; ++i) {
        const B_PSIP_Channel &channel = pass.channels[i];
        logTrace() << "channel" << i << "name" << quoted(QString::fromUtf16(channel.shortName)) << "ex name"
                   << quoted(guideText(channel.extendedName)) << "virtual" << quoted(virtualIdOf(channel))
                   << "programs" << channel.programNumber << "source" << channel.sourceId;
        if (const auto service = m_services.find(virtualIdOf(channel)))
            logTrace() << "scan: program" << service->programNumber << "source" << service->sourceId;
    }
}

void LiveTVEITMonitor::scanPrograms(Pass &pass)
{
    for (const B_PSIP_Channel &channel : pass.channels) {
        const QString id = virtualIdOf(channel);
        std::vector<B_PSIP_Program> programs(mostPrograms);
        uint16_t count = 0;
        pass.session.query([&](const B_PSIP_ApiSettings *call) {
            count = mostPrograms;
            return B_PSIP_GetProgram(call, &channel, programs.data(), &count, m_continueAt.take(id),
                                     pass.time + secondsAhead);
        });
        programs.resize(count);

        // Had a recording taken the tuner meanwhile, these could be another station's.
        if (!m_scanning || !m_tuner->locked(pass.frequency))
            return;
        if (count == 0) {
            logTrace() << "no program data found for channel" << quoted(id);
            continue;
        }
        logTrace() << "programs size" << count << "for channel" << quoted(id);
        addPrograms(pass, id, programs);
        if (count == mostPrograms)
            m_continueAt[id] = programs.back().start + programs.back().length;
    }
}

void LiveTVEITMonitor::addPrograms(const Pass &pass, const QString &channelId,
                                   const std::vector<B_PSIP_Program> &programs)
{
    QVector<LiveTvDatabase::Event> events;
    for (const B_PSIP_Program &program : programs) {
        events.append({eventStartToUtc(program.start, pass.gpsOffset), program.length, program.eventId,
                       guideText(program.title), guideText(program.description), guideText(program.rating)});
    }
    if (LiveTvDatabase::instance()->addPrograms(channelId, events) > 0)
        emit programsAdded();
}

} // namespace velmo

#include "moc_livetveitmonitor.cpp"
