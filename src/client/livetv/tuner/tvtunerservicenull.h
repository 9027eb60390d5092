#pragma once

#include "tvtunerservice.h"

namespace velmo {

/// The service of the only tuner of a box without frontends: it agrees to everything and never locks.
class TVTunerServiceNull : public TVTunerService {
public:
    explicit TVTunerServiceNull(int id);

    bool init() override { return true; }
    bool start() override { return true; }
    bool stop() override { return true; }
    bool stopTune() override { return true; }
    void tune(uint) override {}
    uint frequency() override { return 0; }
    int getParseband() override { return 0; }
    void record() override {}

    /// Adds what a built-in table has for the transponder's frequency.
    bool scan(const ScanSettings &settings) override;
    bool addFilter(FilterType, uint, uint, bool, bool) override { return true; }
    bool removeFilter(uint) override { return true; }
    bool removeAllFilters() override { return true; }
    bool hasFilter(uint) override { return true; }
    void filterScanned(uint, uint) override {}
};

} // namespace velmo
