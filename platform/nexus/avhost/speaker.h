#pragma once

#include <memory>

namespace velmo::nexus {

class Mixer;

/// Plays what the mixer makes, on a thread of its own: through the PC's sound card, or, where there is
/// none, into the void at the same pace.
class Speaker {
public:
    static std::unique_ptr<Speaker> open(Mixer &mixer);
    virtual ~Speaker() = default;

    virtual bool isAudible() const = 0;
    /// The mixer may have stopped being idle.
    virtual void wake() {}
};

} // namespace velmo::nexus
