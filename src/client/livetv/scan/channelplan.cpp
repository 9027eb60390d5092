/*
 * Turns channel numbers into frequencies for a scan, and frequencies back into numbers for naming
 * cable programmes. Both directions search small tables of evenly spaced bands. Scanning and
 * naming use separate cable tables, so a change to one doesn't reach the other.
 */
#include "channelplan.h"

namespace velmo {

namespace {

constexpr uint megahertz = 1'000'000;
constexpr int channelWidth = 6;

/// Channels that lie side by side. Frequencies are centres, in MHz.
struct Band {
    int firstChannel;
    int lastChannel;
    int firstFrequency;

    constexpr int frequency(int channel) const
    {
        // In the band {7, 13, 177}, channel 10 gives 177 + 3 * 6 = 195.
        return firstFrequency + (channel - firstChannel) * channelWidth;
    }
};

// Channels 5 and 6 need their own band, since channel 4 lies at 69 and channel 5 at 79, not 75.
constexpr Band broadcastBands[] = {{2, 4, 57}, {5, 6, 79}, {7, 13, 177}, {14, 69, 473}};

constexpr Band cableBands[] = {
    {2, 4, 57}, {5, 6, 79}, {7, 13, 177}, {14, 22, 123}, {23, 94, 219}, {95, 99, 93}, {100, 133, 651},
};

/// For naming only. It has 5 and 6 two MHz above the plan that is scanned, so those come out as channel 0.
constexpr Band cableNumbers[] = {
    {1, 1, 75},    {2, 4, 57},    {5, 5, 81},   {6, 6, 87},      {7, 13, 177},
    {14, 22, 123}, {23, 94, 219}, {95, 99, 93}, {100, 158, 651},
};

template <size_t count>
uint frequencyIn(const Band (&bands)[count], int channel)
{
    for (const Band &band : bands) {
        if (channel >= band.firstChannel && channel <= band.lastChannel)
            return uint(band.frequency(channel)) * megahertz;
    }
    return 0;
}

int cableNumber(int frequency)
{
    for (const Band &band : cableNumbers) {
        // The division rounds down, so 195 and 197 both give 7 + 3 = 10. Past the last channel's
        // centre a band no longer matches.
        if (frequency >= band.firstFrequency && frequency <= band.frequency(band.lastChannel))
            return band.firstChannel + (frequency - band.firstFrequency) / channelWidth;
    }
    return 0;
}

} // namespace

int ChannelPlan::channelCount() const
{
    // Each count is the highest channel plus one, because numbering starts at 0.
    switch (m_modulation) {
    case TVTunerModulation::ModulationVSB:
        return 70;
    case TVTunerModulation::ModulationEDTA:
        return 10;
    default:
        return 134;
    }
}

uint ChannelPlan::calcFrequency(int channel) const
{
    switch (m_modulation) {
    case TVTunerModulation::ModulationVSB:
        return frequencyIn(broadcastBands, channel);
    case TVTunerModulation::ModulationQAM:
        return frequencyIn(cableBands, channel);
    default:
        return 0;
    }
}

bool sameFrequency(uint a, uint b, bool includeEqual)
{
    // The values are unsigned, so the smaller is taken from the larger to keep the difference from
    // wrapping.
    return std::max(a, b) - std::min(a, b) < 50'000 && (includeEqual || a != b);
}

QString createVirtualId(uint frequency, uint programNumber)
{
    return QString::number(cableNumber(int(frequency / megahertz))) + '.' + QString::number(programNumber);
}

} // namespace velmo
