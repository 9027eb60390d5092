#include "core/memorypool.h"

#include <algorithm>

namespace velmo::nexus {

std::shared_ptr<SharedMemory> MemoryPool::take(size_t size)
{
    constexpr uint64_t patience = 120;

    const std::lock_guard lock(m_stock->mutex);
    std::vector<Block> &spare = m_stock->spare;
    std::shared_ptr<SharedMemory> memory;
    const auto fitting = std::find_if(spare.rbegin(), spare.rend(),
                                      [size](const Block &block) { return block.memory->size() == size; });
    if (fitting != spare.rend()) {
        memory = std::move(fitting->memory);
        spare.erase(std::prev(fitting.base()));
    } else if (!(memory = SharedMemory::create("nexus picture", size))) {
        return nullptr;
    }
    if (++m_stock->takes > patience && !spare.empty() && spare.front().lastNeeded < m_stock->takes - patience)
        spare.erase(spare.begin());

    m_stock->taken.push_back(memory.get());
    return {memory.get(), [stock = m_stock, memory](const SharedMemory *) {
                const std::lock_guard lock(stock->mutex);
                stock->taken.erase(std::find(stock->taken.begin(), stock->taken.end(), memory.get()));
                stock->spare.push_back({memory, stock->takes});
            }};
}

const SharedMemory *MemoryPool::find(const void *data) const
{
    const std::lock_guard lock(m_stock->mutex);
    for (const SharedMemory *memory : m_stock->taken)
        if (memory->data() == data)
            return memory;
    return nullptr;
}

} // namespace velmo::nexus
