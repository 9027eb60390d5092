#pragma once

/// Memory that the chip's engines can reach. Works without a board; each process counts its own blocks.

#include <nexus/types.h>

struct NEXUS_MemoryAllocationSettings {
    /// Null is the first heap.
    NEXUS_HeapHandle heap = nullptr;
    /// In bytes, a power of two; 0 suits every type.
    unsigned alignment = 0;
};

/// The settings may be null. After a failure *memory is null.
NEXUS_Error NEXUS_Memory_Allocate(size_t size, const NEXUS_MemoryAllocationSettings *settings, void **memory);
/// Ignores what NEXUS_Memory_Allocate did not give out.
void NEXUS_Memory_Free(void *memory);

struct NEXUS_MemoryStatus {
    unsigned memcIndex = 0;
    /// Where the heap lies in the chip's address space: for logs, not to be followed.
    void *addr = nullptr;
    unsigned size = 0;
    unsigned offset = 0;
    unsigned memoryType = 0;
    unsigned free = 0;
    unsigned numAllocs = 0;
    unsigned largestFreeBlock = 0;
    bool guardBanding = false;
};

NEXUS_Error NEXUS_Heap_GetStatus(NEXUS_HeapHandle heap, NEXUS_MemoryStatus *status);
