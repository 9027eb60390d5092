#pragma once

#include "livetv/tuner/tvtunermodulation.h"

namespace velmo {

/// The numbered channels of North American broadcasting (8-VSB) or cable (QAM), and their frequencies in Hz.
class ChannelPlan {
public:
    explicit ChannelPlan(TVTunerModulation::Modulation modulation) : m_modulation(modulation) {}

    /// The numbers that a scan walks, from 0 on. The tuning adapter has ten, none with a frequency.
    int channelCount() const;
    /// The channel's centre; 0 when it has none.
    uint calcFrequency(int channel) const;

private:
    TVTunerModulation::Modulation m_modulation;
};

/// Whether the two are less than 50 kHz apart; equal ones count only on request.
bool sameFrequency(uint a, uint b, bool includeEqual);

/// The number for a cable programme that has none: its cable channel (0 if none), a point, its own number.
QString createVirtualId(uint frequency, uint programNumber);

} // namespace velmo
