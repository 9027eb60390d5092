#pragma once

#include <QtGlobal>

namespace velmo {

/// What the tuners ask of the controller that owns them. Any thread may ask, so no answer may wait for one.
class TunerHost {
public:
    /// A channel scan runs or is paused.
    virtual bool scanRunning() const = 0;
    /// The channel list allows this programme to be recorded.
    virtual bool recordable(uint frequency, uint program) const = 0;
    /// The cloud recording library has been started.
    virtual bool zuvadARStarted() const = 0;

protected:
    ~TunerHost() = default;
};

} // namespace velmo
