/*
 * Runs a channel scan with one worker thread per usable tuner. The workers draw channel numbers
 * from a shared index, so the tuners split the plan between them, and they add what they find to a
 * shared list; a mutex guards both. Signals are posted to the scanner's own thread. init() stops a
 * running scan and sets the plan, after which setState() starts, pauses or ends the work.
 */
#include "tvscanner.h"

#include "foundchannels.h"
#include "livetv/tuner/tvtuner.h"
#include "nullscannerlist.h"
#include "scanfreq.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

namespace velmo {

using States = LiveTVScanStates;

TVScanner::TVScanner(TVTuner *tuner0, TVTuner *tuner1, const LocalSettings &settings) : m_settings(settings)
{
    qRegisterMetaType<State>();
    // One without a service would race through the frequencies and leave the other none.
    const auto works = [](const TVTuner *tuner) { return tuner && tuner->getID() >= 0; };
    // Tuners with a negative id are used only when neither has a valid one.
    const bool anyWorks = works(tuner0) || works(tuner1);
    for (TVTuner *tuner : {tuner0, tuner1}) {
        if (anyWorks ? works(tuner) : tuner != nullptr)
            m_tuners.push_back(tuner);
    }
}

TVScanner::~TVScanner()
{
    if (running())
        logWarning() << "destroying live tv scanner while still running. state:" << int(state());
    // The threads must be joined before the members they use go away. enter() does that without
    // emitting stateChanged.
    enter(States::ScanStop);
}

bool TVScanner::init(TVTunerModulation::Modulation modulation)
{
    logInfo() << "modulation" << int(modulation);
    // Stopping comes first, because the workers read the plan and the index that are replaced
    // next.
    enter(States::ScanStop);
    m_plan = ChannelPlan(modulation);
    m_channelIndex = 0;
    if (modulation == TVTunerModulation::ModulationUnknown) {
        logError() << "failed. Check params" << int(modulation) << 2;
        return false;
    }
    return true;
}

bool TVScanner::running() const
{
    const State now = state();
    return now == States::ScanRun || now == States::ScanPause;
}

void TVScanner::setState(State state)
{
    logInfo() << "scanner state:" << int(state);
    if (state == m_state)
        return;
    // Read before the workers start, as they look at this flag for each frequency.
    if (state == States::ScanRun)
        m_nullScanner = m_settings.getUseNullscanner();
    enter(state);
    emit stateChanged(state);
}

void TVScanner::enter(State state)
{
    {
        // The lock is released before the join below: a worker needs this mutex in nextFrequency()
        // to see the new state and leave. Joining also waits for a scanFreq() in progress.
        const std::lock_guard lock(m_mutex);
        m_state = state;
    }
    m_stateChange.notify_all();

    if (!running()) {
        for (std::thread &worker : std::exchange(m_workers, {}))
            worker.join();
    } else if (m_workers.empty()) {
        m_working = m_tuners.size();
        for (TVTuner *tuner : m_tuners)
            m_workers.emplace_back(&TVScanner::work, this, tuner);
    }
}

void TVScanner::post(const std::function<void()> &call)
{
    QMetaObject::invokeMethod(
        this,
        [this, call] {
            // The state is checked again on delivery, so calls still queued when a scan stops are
            // dropped.
            if (running())
                call();
        },
        Qt::QueuedConnection);
}

void TVScanner::work(TVTuner *tuner)
{
    while (const std::optional<uint> frequency = nextFrequency()) {
        // A 0 means skip this channel, while an empty result ends the loop. The null scanner still
        // walks the whole plan, which keeps the progress signals coming.
        if (*frequency == 0 || m_nullScanner)
            continue;
        if (const std::optional<Transponder> transponder = scanFreq(*tuner, *frequency))
            pushTransponder(*transponder);
    }
    if (--m_working == 0 && running())
        post([this] { scanningDone(); });
}

std::optional<uint> TVScanner::nextFrequency()
{
    std::unique_lock lock(m_mutex);
    m_stateChange.wait(lock, [this] { return m_state != States::ScanPause; });
    if (m_state != States::ScanRun)
        return {};
    if (m_channelIndex >= m_plan.channelCount()) {
        logInfo() << "no more channels to scan";
        return {};
    }

    const int channel = m_channelIndex++;
    // With 70 channels, taking channel 34 moves the index to 35 and reports 50.
    const int progress = m_channelIndex * 100 / m_plan.channelCount();
    post([this, progress] { emit scanProgressChanged(progress); });

    const uint frequency = m_plan.calcFrequency(channel);
    if (frequency == 0) {
        logInfo() << "got freq 0 for channel" << channel << "skipping";
    } else if (freqIsTheSame(m_transponders, frequency, true)) {
        logInfo() << "skipped" << frequency << "(already known transponder)";
        return 0;
    } else {
        logInfo() << "Scanning freq:" << frequency;
    }
    return frequency;
}

void TVScanner::pushTransponder(const Transponder &transponder)
{
    const std::lock_guard lock(m_mutex);
    m_transponders.push_back(transponder);
    post([this] {
        // The clean-up works on a copy, so the shared list keeps everything found until the scan
        // is done.
        std::vector<Transponder> found = transponders();
        removeInvalidPrograms(found);
        emit channelsFound(channelRecords(found));
    });
}

std::vector<Transponder> TVScanner::transponders() const
{
    const std::lock_guard lock(m_mutex);
    return m_transponders;
}

void TVScanner::scanningDone()
{
    // The scan was stopped and started again while this call was on its way.
    if (m_working != 0)
        return;
    // No lock is needed, since a count of 0 means that the workers have finished with the list.
    removeInvalidPrograms(m_transponders);
    printChannels(m_transponders);
    setState(States::ScanDone);
}

QVariant TVScanner::ScannedChannelsToVariant() const
{
    return m_nullScanner ? nullScannerList() : channelRecords(transponders());
}

json::Value TVScanner::ToJson() const
{
    json::Value channels(json::arrayValue);
    for (const Transponder &transponder : transponders()) {
        for (const Service &service : transponder.services) {
            channels.append(json::Value::object(
                {{"service_name", service.name}, {"virtual_channel_id", service.virtualChannelId}}));
        }
    }
    return channels;
}

} // namespace velmo

#include "moc_tvscanner.cpp"
