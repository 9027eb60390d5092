/*
 * Reads the tables of a transponder through PID filters on the chip. scan() runs the steps in
 * order, because the PAT names the PIDs on which the PMTs are found. In each step addFilter()
 * opens a channel and attaches a decoder, createScanSession() sets the deadline, and scanTP()
 * feeds packets to the decoders until filterScanned() has marked every table or the time is up.
 * All steps share m_filters, m_scanDeadline and one wake event, and the filters of a step are
 * removed before the next step adds its own.
 */
#include "filteringtunerservice.h"

#include "tables/messagefilter.h"
#include "tables/tabledecoder.h"

#include <basekit/logger.h>

#include <QDeadlineTimer>

namespace velmo {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace {

// The share of a step's time for each table, not a limit for one table: createScanSession() raises
// a short step to the patience of its slowest filter.
constexpr milliseconds timePerTable = 400ms;
/// The PMTs come side by side, so a PAT of hundreds of programmes need not hold a tuner for minutes.
constexpr milliseconds longestStep = 8s;
constexpr milliseconds videoPatience = 1s;

struct TableFilter {
    FilterType type;
    TableDecoder::Table table;
    /// How long the table is waited for at least. Broadcasters may leave 400 ms between two PMTs or VCTs.
    milliseconds patience;
    const char *attachFailure;
};

constexpr TableFilter tableFilters[] = {
    {FilterPAT, TableDecoder::Pat, 400ms, "dvbpsi_AttachPAT failed"},
    {FilterPMT, TableDecoder::Pmt, 1000ms, "dvbpsi_AttachPMT failed"},
    {FilterPSIP, TableDecoder::Vct, 2000ms, "dvbpsi_AttachDemux failed"},
};

// Waits on an event of its own, so it does not use up a wake-up meant for the scan. The message
// filter ends with this function, before the caller closes the channel that it reads from.
bool firstPacketIsScrambled(NEXUS_PidChannelHandle channel, int pid)
{
    PlatformEvent dataReady;
    MessageFilter message(channel, uint(pid), dataReady.setter());
    if (!message.started()) {
        logError() << "failed to add message filter";
        return false;
    }
    const QDeadlineTimer deadline(videoPatience);
    std::optional<bool> scrambled;
    while (!scrambled && !deadline.hasExpired()) {
        dataReady.wait(milliseconds(deadline.remainingTime()));
        message.read([&](const uint8_t *packet) {
            // A packet that carries only the clock is in the clear on every programme.
            const bool hasPayload = packet[3] & 0x10;
            // The first packet with a payload decides. The top bit of the fourth byte is set for
            // both scrambling keys, even and odd: 0x90 is scrambled, 0x10 is clear.
            if (!scrambled && hasPayload)
                scrambled = packet[3] & 0x80;
        });
    }
    if (!scrambled)
        logError() << "timeout waiting data for pid" << pid;
    return scrambled.value_or(true);
}

} // namespace

// One PID channel and what is attached to it. Message and decoder exist only where the filter is
// to scan; a filter that only records has neither and is never pending.
struct FilteringTunerService::Filter {
    FilterType type;
    uint program;
    uint pid;
    bool record;
    bool scan;
    NEXUS_PidChannelHandle pidChannel;
    std::optional<MessageFilter> message{};
    std::optional<TableDecoder> decoder{};
    milliseconds patience{};
    bool scanned = false;

    bool pending() const { return scan && !scanned; }
};

FilteringTunerService::FilteringTunerService(int id, const TunerHost &host) : TVTunerService(id), m_host(host)
{
}

FilteringTunerService::~FilteringTunerService() = default;

bool FilteringTunerService::scan(const ScanSettings &settings)
{
    m_scanSettings = settings;
    removeAllFilters();
    // The tuner may have been on this frequency for long, and programmes come and go.
    if (settings.programs.isEmpty())
        clearServices();

    logDebug() << "adding PAT filter";
    addFilter(FilterPAT, 0, patPid, false, true);
    if (!runStep(timePerTable))
        return false;
    // Asked before the session is removed, since the mark is kept in the filter and goes with it.
    const bool foundPat = wasFilterScanned(patPid);
    removeScanSession();
    const std::vector<Service> services = currentTransponder().services;
    if (!foundPat || services.empty()) {
        logError() << (foundPat ? "empty programs list after PAT scan" : "PAT filter was not found");
        return false;
    }

    for (const Service &service : services) {
        // Number 0 stands for the network's own table, which is no map.
        if (service.programNumber != 0)
            addFilter(FilterPMT, service.programNumber, service.pmtPid, false, true);
    }
    // Three services get 1.2 s and twenty get 8 s, where the cap begins; thirty would otherwise
    // take 12 s. Maps that have not come by then are logged and the scan goes on without them.
    if (!runStep(std::min(timePerTable * int(services.size()), longestStep)))
        return false;
    removeScanSession();

    if (settings.scanVct) {
        logDebug() << "adding PSIP filter";
        addFilter(FilterPSIP, 0, psipPid, false, true);
        if (!runStep(timePerTable))
            return false;
        removeScanSession();
    }

    dumpServices();
    const Transponder found = currentTransponder();
    logDebug() << "done scanning tuner" << getID() << "on freq" << found.frequency
               << "services:" << found.services.size();
    return true;
}

// A refused session leaves no filters behind. After one that has run they stay, so that the caller
// can still ask which were scanned.
bool FilteringTunerService::runStep(milliseconds timeout)
{
    if (!createScanSession(timeout)) {
        logError() << "FAILED to create scan session";
        removeAllFilters();
        return false;
    }
    scanTP();
    return true;
}

bool FilteringTunerService::createScanSession(milliseconds timeout)
{
    // A step with a single PMT asks for 400 ms but gets 1000 ms, and the channel table gets 2000
    // ms. The filters must therefore be added before the session is created.
    for (const auto &filter : m_filters)
        timeout = std::max(timeout, filter->patience);
    m_scanDeadline = Clock::now() + timeout;
    m_scanning = true;
    emit activateTimer(int(timeout.count()));
    return true;
}

void FilteringTunerService::removeScanSession()
{
    removeAllFilters();
    m_scanning = false;
}

void FilteringTunerService::stopScan()
{
    TVTunerService::stopScan();
    // Wakes scanTP(), which may be asleep until the deadline, so that it looks at the state of the
    // scan at once.
    m_wake.set();
}

void FilteringTunerService::scanTP()
{
    while (true) {
        // What has come in time is still read, however late this thread wakes.
        const bool lastPass = !m_scanning || scanOverdue();
        for (size_t i = 0; i < m_filters.size(); ++i) {
            Filter &filter = *m_filters[i];
            if (filter.pending()) {
                filter.message->read([&filter](const uint8_t *packet) {
                    // Packets left in the buffer after the table is complete are read but not
                    // decoded again.
                    if (filter.decoder && !filter.scanned)
                        filter.decoder->push(packet);
                });
            }
        }
        if (lastPass || !hasFiltersToScan())
            break;
        // Rounded up, because 0.4 ms cut down to 0 would make the loop spin until the deadline.
        // The event covers all filters, so data on any of them ends the wait.
        m_wake.wait(std::chrono::ceil<milliseconds>(m_scanDeadline.load() - Clock::now()));
    }
    m_scanning = false;

    for (const auto &filter : m_filters) {
        // Missing tables are reported only while the host's scan runs, so a stopped scan does not
        // log a timeout for each filter.
        if (filter->pending() && m_host.scanRunning())
            logError() << "timeout waiting data for pid" << filter->pid << "timeout"
                       << filter->patience.count();
    }
}

bool FilteringTunerService::addFilter(FilterType type, uint program, uint pid, bool record, bool scan)
{
    if (type == FilterUnknown) {
        logError() << "unknown filter type";
        return false;
    }
    for (const auto &other : m_filters) {
        // Several programmes may have their maps on one PID. With the PMT of programme 3 being
        // scanned on PID 48, programme 4 gets a second filter there, while programme 3 again, or a
        // filter that does not scan, is refused.
        const bool anotherPmt = scan && type == FilterPMT && other->type == type && other->program != program;
        if (other->pid == pid && !anotherPmt) {
            logInfo() << "tuner" << getID() << "allready has filter on PID" << pid << "ignoring";
            return false;
        }
    }
    const NEXUS_PidChannelHandle channel = getPidChannel(int(pid));
    if (!channel) {
        logError() << "NEXUS_PidChannel_Open failed";
        return false;
    }

    std::unique_ptr<Filter> filter(new Filter{type, program, pid, record, scan, channel});
    if (record && m_recpump)
        NEXUS_Recpump_AddPidChannel(m_recpump, channel, nullptr);
    else if (record)
        logWarning() << "filter is set to record, but rec_pump was not created";
    // The filter joins the list only once it reads. On failure release() undoes the steps so far,
    // including the entry in the record pump.
    if (scan && !startReading(*filter)) {
        logError() << "Error creating filter on tuner" << getID();
        release(*filter);
        return false;
    }
    m_filters.push_back(std::move(filter));
    return true;
}

// The message filter must run before a decoder is of use. A type that is not in tableFilters gets
// no decoder and no patience; scanTP() reads its packets and drops them.
bool FilteringTunerService::startReading(Filter &filter)
{
    if (!filter.message.emplace(filter.pidChannel, filter.pid, m_wake.setter()).started())
        return false;
    for (const TableFilter &kind : tableFilters) {
        if (kind.type != filter.type)
            continue;
        filter.patience = kind.patience;
        if (!filter.decoder.emplace(*this, kind.table, filter.program).attached()) {
            logInfo() << kind.attachFailure;
            return false;
        }
    }
    return true;
}

// Users of the channel go first: the message filter, then the record pump, and the channel itself
// is closed last.
void FilteringTunerService::release(Filter &filter)
{
    filter.message.reset();
    if (filter.record && m_recpump)
        NEXUS_Recpump_RemovePidChannel(m_recpump, filter.pidChannel);
    closePidChannel(filter.pidChannel);
}

bool FilteringTunerService::removeFilter(uint pid)
{
    // The list is emptied and refilled with what stays, in the same order. All filters on the PID
    // go, which may be several PMTs.
    for (auto &filter : std::exchange(m_filters, {})) {
        if (filter->pid == pid)
            release(*filter);
        else
            m_filters.push_back(std::move(filter));
    }
    return true;
}

bool FilteringTunerService::removeAllFilters()
{
    logDebug() << "tuner" << getID() << "has" << m_filters.size() << "filters";
    for (const auto &filter : std::exchange(m_filters, {}))
        release(*filter);
    return true;
}

bool FilteringTunerService::hasFilter(uint pid)
{
    return std::any_of(m_filters.begin(), m_filters.end(),
                       [pid](const auto &each) { return each->pid == pid; });
}

bool FilteringTunerService::wasFilterScanned(uint pid) const
{
    return std::any_of(m_filters.begin(), m_filters.end(),
                       [pid](const auto &each) { return each->pid == pid && each->scanned; });
}

bool FilteringTunerService::hasFiltersToScan() const
{
    return std::any_of(m_filters.begin(), m_filters.end(), [](const auto &each) { return each->pending(); });
}

void FilteringTunerService::filterScanned(uint pid, uint program)
{
    for (const auto &filter : m_filters) {
        // The PID alone is not enough, since programmes can share one for their maps. The PAT and
        // PSIP filters are entered under programme 0.
        if (filter->pid != pid || filter->program != program)
            continue;
        logDebug() << "PID" << pid;
        filter->scanned = true;
    }
}

bool FilteringTunerService::videoPIDIsScrambled(int pid)
{
    const NEXUS_PidChannelHandle channel = getPidChannel(pid);
    if (!channel) {
        logError() << "failed to add message filter, pid" << pid;
        return false;
    }
    // Puts the deadline out of reach during the check and sets it anew afterwards. With 700 ms
    // left and a check of 300 ms, the session still has 700 ms. Without this, a few slow video
    // PIDs would use up the time of the tables still awaited.
    const Clock::duration timeLeft = m_scanDeadline.exchange(Clock::time_point::max()) - Clock::now();
    const bool scrambled = firstPacketIsScrambled(channel, pid);
    m_scanDeadline = Clock::now() + timeLeft;
    closePidChannel(channel);
    logDebug() << "PID" << QString::number(pid, 16) << "scrambled:" << scrambled;
    return scrambled;
}

} // namespace velmo
