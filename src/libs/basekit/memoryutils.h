#pragma once

#include <QObject>

#include <atomic>

namespace velmo {

/// The board's memory figures, 0 where they can't be read. Any thread; an object only for QML's sake.
class MemoryUtils : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    /// In kilobytes.
    Q_INVOKABLE static uint totalMemory();
    Q_INVOKABLE static uint freeMemory();
    Q_INVOKABLE static uint cachedMemory();

    /// Free bytes below /tmp, or the largest uint when there are more.
    Q_INVOKABLE static uint tempfsFree();

    /// Logs the allocator's statistics, in a program that runs on jemalloc.
    Q_INVOKABLE static void dumpStats();

private:
    static std::atomic<uint> m_totalMemory;
};

} // namespace velmo

/// Where a board would pin the calling thread to a processor. This one leaves that to the kernel.
int assignThreadToCPU(int cpu);
