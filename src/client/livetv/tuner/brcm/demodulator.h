#pragma once

#include "livetv/tuner/tvtunermodulation.h"

#include <nexus/frontend.h>

#include <atomic>
#include <optional>

namespace velmo {

/// One of the chip's frontends, with the same calls for 8-VSB and for QAM. Any thread.
class Demodulator {
public:
    using Modulation = TVTunerModulation::Modulation;

    struct Status : NEXUS_FrontendReception {
        /// Of the latest tune.
        uint frequency = 0;
    };

    ~Demodulator() { release(); }

    bool acquire(uint index);
    /// Waits for a running lock callback.
    void release();
    bool acquired() const { return m_frontend.load(); }
    /// Where its transport stream comes out.
    uint inputBand() const;

    /// False when the chip refuses. The callback's param is the frequency.
    bool tune(Modulation modulation, uint frequency, NEXUS_Callback lockCallback, void *context);
    /// Nothing unless the latest tune was for this modulation.
    std::optional<Status> status(Modulation modulation) const;

private:
    std::atomic<NEXUS_FrontendHandle> m_frontend{nullptr};
};

} // namespace velmo
