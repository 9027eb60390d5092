#include <nexus/memory.h>

#include "calls/fixtures.h"
#include "core/handles.h"

#include <cstdlib>
#include <map>
#include <mutex>

using namespace velmo::nexus;

namespace {

constexpr unsigned megabyte = 1 << 20;

constexpr struct Layout {
    unsigned slot;
    unsigned memcIndex;
    unsigned offset;
    unsigned size;
    unsigned memoryType;
} layouts[] = {
    {0, 0, 0x10000000, 192 * megabyte, 3},
    {2, 0, 0x20000000, 256 * megabyte, 2},
    {7, 0, 0x30000000, 32 * megabyte, 2},
};

struct Heap : Object {
    explicit Heap(const Layout &layout) : layout(layout) {}
    const Layout &layout;
};

struct Ledger {
    struct Block {
        const Layout *heap;
        size_t size;
    };
    struct Use {
        size_t bytes = 0;
        unsigned blocks = 0;
    };

    std::mutex mutex;
    std::map<void *, Block> blocks;
    std::map<const Layout *, Use> uses;
};

Ledger &g_ledger = *new Ledger; // never destroyed: blocks may be freed while the process exits

} // namespace

NEXUS_HeapHandle velmo::nexus::makeHeap(unsigned slot)
{
    for (const Layout &layout : layouts)
        if (layout.slot == slot)
            return handles::add<NEXUS_HeapHandle>(std::make_shared<Heap>(layout));
    return nullptr;
}

NEXUS_Error NEXUS_Memory_Allocate(size_t size, const NEXUS_MemoryAllocationSettings *settings, void **memory)
{
    if (!memory)
        return NEXUS_INVALID_PARAMETER;
    *memory = nullptr;
    const NEXUS_MemoryAllocationSettings wanted = settings ? *settings : NEXUS_MemoryAllocationSettings();
    const auto named = handles::find<Heap>(wanted.heap);
    if (size == 0 || (wanted.heap && !named) || (wanted.alignment & (wanted.alignment - 1)))
        return NEXUS_INVALID_PARAMETER;

    const Layout *heap = named ? &named->layout : layouts;
    const std::lock_guard lock(g_ledger.mutex);
    Ledger::Use &use = g_ledger.uses[heap];
    if (size > heap->size - use.bytes ||
        posix_memalign(memory, std::max<size_t>(wanted.alignment, alignof(std::max_align_t)), size) != 0)
        return NEXUS_OUT_OF_MEMORY;
    g_ledger.blocks[*memory] = {heap, size};
    use.bytes += size;
    ++use.blocks;
    return NEXUS_SUCCESS;
}

void NEXUS_Memory_Free(void *memory)
{
    const std::lock_guard lock(g_ledger.mutex);
    if (const auto block = g_ledger.blocks.extract(memory)) {
        Ledger::Use &use = g_ledger.uses[block.mapped().heap];
        use.bytes -= block.mapped().size;
        --use.blocks;
        std::free(memory);
    }
}

NEXUS_Error NEXUS_Heap_GetStatus(NEXUS_HeapHandle handle, NEXUS_MemoryStatus *status)
{
    const auto heap = handles::find<Heap>(handle);
    if (!heap || !status)
        return NEXUS_INVALID_PARAMETER;
    const std::lock_guard lock(g_ledger.mutex);
    const Ledger::Use &use = g_ledger.uses[&heap->layout];
    *status = {};
    status->memcIndex = heap->layout.memcIndex;
    status->offset = heap->layout.offset;
    status->addr = reinterpret_cast<void *>(uintptr_t(heap->layout.offset));
    status->size = heap->layout.size;
    status->memoryType = heap->layout.memoryType;
    status->free = status->largestFreeBlock = unsigned(heap->layout.size - use.bytes);
    status->numAllocs = use.blocks;
    return NEXUS_SUCCESS;
}
