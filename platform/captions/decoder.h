#pragma once

#include "window.h"

#include <chrono>
#include <memory>

namespace velmo::captions {

/// Turns the byte pairs of one caption service into windows. Whatever the bytes are, it stays within its
/// bounds.
class Decoder {
public:
    using Instant = std::chrono::steady_clock::time_point;

    virtual ~Decoder() = default;

    virtual void take(int ccType, uint8_t first, uint8_t second, Instant now) = 0;
    /// Does what has waited for the clock.
    virtual void tick(Instant) {}
    /// Those that are visible.
    virtual Windows windows() = 0;
};

/// CC1 to CC4.
std::unique_ptr<Decoder> makeCea608Decoder(int channel);
std::unique_ptr<Decoder> makeCea708Decoder(int service);

} // namespace velmo::captions
