#pragma once

#include "avhost/soundring.h"
#include "pipeline/libav.h"

#include <tuple>
#include <vector>

namespace velmo::nexus {

/// Brings sound of any rate, sample format and number of channels into the board's form.
class Resampler {
public:
    /// Beyond these, a damaged header would blow a block up to any size.
    static bool takesRate(unsigned rate) { return rate >= 4000 && rate <= 384000; }

    /// Follows changes of the form from block to block; empty for a form that it can't read.
    std::vector<SoundFrame> convert(const AVFrame &block);
    /// Forgets the few samples that it holds back.
    void reset() { m_form = {}; }

private:
    void setUp(const AVFrame &block);

    AvOwner<SwrContext, swr_free> m_context;
    std::tuple<int, int, int, uint64_t> m_form;
};

} // namespace velmo::nexus
