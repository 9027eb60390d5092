#pragma once

#include <QString>

namespace velmo {

/// Steers the allocation tracer, in a process that was started with lib/liballocwatch.so.1.0.0 preloaded.
class MemLeakDetector {
public:
    void start();
    void stop();
    /// Stops, and writes what is still allocated to the file.
    void report(const QString &fileName);
};

} // namespace velmo
