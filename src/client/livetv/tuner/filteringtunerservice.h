#pragma once

#include "platformevent.h"
#include "tunerhost.h"
#include "tvtunerservice.h"

#include <nexus/recpump.h>

#include <memory>

namespace velmo {

/// A tuner service that reads its tables through the chip's PID filters. A subclass says where the PID
/// channels come from, and removes all filters before it ends.
///
/// A scan goes in steps. Each adds its filters, opens a session and runs scanTP(), which reads them side by
/// side until every table has come or the session's time is up.
class FilteringTunerService : public TVTunerService {
public:
    ~FilteringTunerService() override;

    /// The PAT, then the PMTs, then the channel table. Only a missing or empty PAT makes it fail.
    bool scan(const ScanSettings &settings) override;
    void stopScan() override;
    /// Also true when no packet comes within a second. The session's time stands still meanwhile.
    bool videoPIDIsScrambled(int pid) override;

    /// Refuses a second filter on a PID, except to scan the PMT of another programme.
    bool addFilter(FilterType type, uint program, uint pid, bool record, bool scan) override;
    bool removeFilter(uint pid) override;
    bool removeAllFilters() override;
    bool hasFilter(uint pid) override;
    void filterScanned(uint pid, uint program) override;

protected:
    FilteringTunerService(int id, const TunerHost &host);

    /// Null on failure.
    virtual NEXUS_PidChannelHandle getPidChannel(int pid) = 0;
    virtual void closePidChannel(NEXUS_PidChannelHandle channel) = 0;

    /// For the filters added so far. It lasts at least as long as their tables may take to come round.
    virtual bool createScanSession(std::chrono::milliseconds timeout);
    void scanTP();
    bool wasFilterScanned(uint pid) const;
    /// Removes its filters too.
    void removeScanSession();

    const TunerHost &m_host;
    /// Takes the PID channels of the filters that record. The subclass opens and closes it.
    NEXUS_RecpumpHandle m_recpump = nullptr;

private:
    struct Filter;

    /// Runs one session on the filters added so far, and leaves them to be looked at.
    bool runStep(std::chrono::milliseconds timeout);
    bool startReading(Filter &filter);
    void release(Filter &filter);
    bool hasFiltersToScan() const;

    /// Data has come on one of the filters, or the scan is to stop.
    PlatformEvent m_wake;
    std::vector<std::unique_ptr<Filter>> m_filters;
};

} // namespace velmo
