#include "variantchoice.h"

#include <algorithm>

namespace velmo::hls {

namespace {

/// The shares of the connection that a variant may need to be taken up, and to be kept.
constexpr double shareToTake = 0.7;
constexpr double shareToKeep = 0.9;

bool names(const Variant &variant, std::initializer_list<const char *> codecs)
{
    return std::any_of(codecs.begin(), codecs.end(),
                       [&](const char *codec) { return variant.codecs.find(codec) != std::string::npos; });
}

bool isUnplayable(const Variant &variant)
{
    return variant.separateSound || names(variant, {"hvc1", "hev1", "dvh1", "av01", "vp09"});
}

bool isSoundAlone(const Variant &variant)
{
    return !variant.codecs.empty() && !isUnplayable(variant) && !names(variant, {"avc", "mp4v"});
}

} // namespace

VariantChoice::VariantChoice(std::vector<Variant> variants, std::optional<uint64_t> mostBitRate)
    : m_variants(std::move(variants)), m_mostBitRate(mostBitRate)
{
    const bool isRadio = std::all_of(m_variants.begin(), m_variants.end(), isSoundAlone);
    const auto isUseless = [=](const Variant &each) {
        return isUnplayable(each) || (!isRadio && isSoundAlone(each));
    };
    m_variants.erase(std::remove_if(m_variants.begin(), m_variants.end(), isUseless), m_variants.end());
}

const Variant *VariantChoice::best(const std::string &currentUri) const
{
    if (m_variants.empty())
        return nullptr;
    if (m_mostBitRate)
        return bestWithin(double(*m_mostBitRate));
    if (!m_throughput)
        return &m_variants.front();

    const Variant *affordable = bestWithin(*m_throughput * shareToTake);
    for (const Variant &current : m_variants) {
        if (current.uri == currentUri && current.bandwidth >= affordable->bandwidth &&
            double(current.bandwidth) <= *m_throughput * shareToKeep)
            return &current;
    }
    return affordable;
}

/// The smallest when none is within it.
const Variant *VariantChoice::bestWithin(double bitRate) const
{
    const auto merit = [=](const Variant &each) {
        return double(each.bandwidth) <= bitRate ? double(each.bandwidth) : -double(each.bandwidth);
    };
    return &*std::max_element(m_variants.begin(), m_variants.end(),
                              [&](const Variant &a, const Variant &b) { return merit(a) < merit(b); });
}

void VariantChoice::noteTransfer(uint64_t bytes, double seconds)
{
    // Bad news counts at once, good news step by step.
    const double seen = double(bytes) * 8 / std::max(seconds, 0.001);
    m_throughput = m_throughput ? std::min(seen, 2 * *m_throughput) : seen;
}

} // namespace velmo::hls
