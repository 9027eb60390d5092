#pragma once

#include <cstdint>
#include <pthread.h>

extern "C" __attribute__((visibility("default"))) pthread_spinlock_t g_mallocInfolock;

/// One live allocation and the calls that made it; frame 0 is the tracer's own.
struct tpdf_MallocInfo {
    static constexpr int maxFrames = 64;

    tpdf_MallocInfo *next;
    void *address;
    void *frames[maxFrames];
    int frameCount;
    uint32_t size;
    uint64_t stackHash;
};

/// The records of all live allocations, for any thread. It never allocates; the records stay the caller's.
namespace allocationTable {

void initialize();
void insert(tpdf_MallocInfo *record);
/// Null when the address has no record.
tpdf_MallocInfo *take(void *address);
/// Empties the table and answers its records as one list.
tpdf_MallocInfo *takeAll();

} // namespace allocationTable
