/*
 * Logs free memory and the state of the Nexus heaps at a steady pace. The constructor starts the
 * thread, run() gives it a timer and an event loop, and the destructor ends that loop and waits
 * for the thread.
 */
#include "watchdog.h"

#include <basekit/logger.h>
#include <basekit/memoryutils.h>
#include <nexus/memory.h>
#include <nexus/platform.h>

#include <QTimer>

namespace velmo {

namespace {

void printHeaps()
{
    NEXUS_PlatformConfiguration platform;
    NEXUS_Platform_GetConfiguration(&platform);
    for (unsigned slot = 0; slot < std::size(platform.heap); ++slot) {
        NEXUS_MemoryStatus heap;
        // Slots without a heap, or whose status can't be read, are passed over.
        if (!platform.heap[slot] || NEXUS_Heap_GetStatus(platform.heap[slot], &heap) != NEXUS_SUCCESS)
            continue;
        logDebug() << QString::asprintf(
            "Nexus heap[%u]: size=%u type=%u free=%u allocs=%u largestFfreeBlock=%u guardBanding=%d", slot,
            heap.size, heap.memoryType, heap.free, heap.numAllocs, heap.largestFreeBlock, heap.guardBanding);
    }
}

} // namespace

WatchDog::WatchDog(QObject *parent) : QThread(parent)
{
    start();
}

WatchDog::~WatchDog()
{
    quit();
    // A QThread must not be destroyed while its thread still runs.
    wait();
}

void WatchDog::run()
{
    // Made inside run(), so the timer belongs to the new thread and fires from its event loop; the
    // WatchDog object itself belongs to the thread that created it.
    QTimer timer;
    connect(&timer, &QTimer::timeout, &WatchDog::printInfo);
    timer.start(std::chrono::seconds(10));
    exec();
}

void WatchDog::printInfo()
{
    const uint free = MemoryUtils::freeMemory();
    logDebug() << "========= Memory Info =========";
    // The total is raised to at least 1, so that a total of 0 doesn't divide by zero. With 250000
    // of 1000000 kB free the line says 25%.
    logDebug() << QString("System free: %1kB (%2%) cached %3kB")
                      .arg(free)
                      .arg(100.0 * free / qMax(1u, MemoryUtils::totalMemory()))
                      .arg(MemoryUtils::cachedMemory());
    logDebug() << QString("TMPFS free: %1kB").arg(MemoryUtils::tempfsFree() / 1024);
    printHeaps();
}

} // namespace velmo

#include "moc_watchdog.cpp"
