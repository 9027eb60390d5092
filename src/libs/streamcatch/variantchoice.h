#pragma once

#include "playlist.h"

namespace velmo::hls {

/// Which variant of a master playlist to fetch: the best within a given bit rate, or else the first listed,
/// and from then on the best that the connection has been seen to carry.
class VariantChoice {
public:
    VariantChoice() = default;
    /// Leaves out what the box can't play, and what is sound alone while others have a picture.
    VariantChoice(std::vector<Variant> variants, std::optional<uint64_t> mostBitRate);

    /// Null when none is left. Valid until the next drop().
    const Variant *best(const std::string &currentUri = {}) const;
    void noteTransfer(uint64_t bytes, double seconds);
    /// Its playlist can't be had.
    void drop(const Variant *variant)
    {
        m_variants.erase(m_variants.begin() + (variant - m_variants.data()));
    }

private:
    const Variant *bestWithin(double bitRate) const;

    std::vector<Variant> m_variants;
    std::optional<uint64_t> m_mostBitRate;
    /// Bits per second.
    std::optional<double> m_throughput;
};

} // namespace velmo::hls
