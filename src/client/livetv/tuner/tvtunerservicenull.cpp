/*
 * Lets a channel scan find something on a box without frontends. The constructor marks the tuner
 * as ATSC, and scan() compares the current transponder's frequency with a fixed table and reports
 * each match through newService(). What was tuned before plays no part in the result.
 */
#include "tvtunerservicenull.h"

#include "tvtuner.h"

namespace velmo {

namespace {

struct NullService {
    const char *name;
    uint megahertz;
    const char *virtualChannelId;
};

// A frequency may stand in several rows, since one transponder can carry several channels.
constexpr NullService nullServices[] = {
    {"", 57, "7.1"},
    {"", 63, "7.2"},
    {"", 69, "7.3"},
    {"", 79, "11.1"},
    {"Estrlla", 85, "11.2"},
    {"ThisTV", 177, "11.3"},
    {"Antenna", 183, "11.4"},
    {"KIDS", 189, "13.2"},
    {"V-ME", 195, "13.3"},
    {"WNET-HD", 201, "13.1"},
    {"", 207, "23.1"},
    {"MX", 213, "23.2"},
    {"SAB TV", 473, "23.3"},
    {"MATV", 479, "23.4"},
    {"WNYE1", 485, "25.1"},
    {"WNYE2", 491, "25.2"},
    {"WNBC", 497, "4.1"},
    {"Nonstop", 503, "4.2"},
    {"WFUT-DT", 509, "68.1"},
    {"WXTV-DT Univision", 515, "68.2"},
    {"WPXN ION", 521, "31.1"},
    {"WPXN qubo", 527, "31.2"},
    {"IONLife", 533, "31.3"},
    {"WCBS-HD", 539, "2.1"},
    {"CBSNY+", 587, "2.2"},
    {"WNJU-HD", 605, "47.1"},
    {"SOI", 605, "47.3"},
    {"EXITOS", 605, "47.2"},
    {"WWOR-TV My9 Secaucus", 617, "9.1"},
    {"WNYW simulcast on WWOR-TV transmitter", 617, "5.2"},
    {"BOUNCE", 617, "9.3"},
    {"WXTV-DT", 629, "41.1"},
    {"WFUT-DT Telefutura", 629, "41.2"},
    {"WNYW Fox5", 653, "5.1"},
    {"WWOR-TV simulcast on WNYW transmitter", 653, "9.2"},
};

} // namespace

TVTunerServiceNull::TVTunerServiceNull(int id) : TVTunerService(id)
{
    m_tunerType = TVTuner::TypeATSC;
}

bool TVTunerServiceNull::scan(const ScanSettings &)
{
    Service service;
    service.frequency = currentTransponder().frequency;
    // The table holds MHz and the transponder Hz: the rows with 605 become 605,000,000 and report
    // 47.1, 47.3 and 47.2 in turn, so the loop must not end at the first match. A frequency
    // without a row adds nothing, and the scan still succeeds.
    for (const NullService &row : nullServices) {
        if (row.megahertz * 1'000'000 == service.frequency) {
            service.virtualChannelId = row.virtualChannelId;
            newService(service);
        }
    }
    return true;
}

} // namespace velmo
