#pragma once

#include <cstdint>

namespace velmo {

/// The head of a block that a tuner hands to the cloud recording library as a packet's hostContext; `length`
/// bytes of transport stream follow it. Whoever gets it back from the library releases it with free().
struct __attribute__((packed)) FeedBlock {
    const void *feeder;
    uint32_t length;
};

} // namespace velmo
