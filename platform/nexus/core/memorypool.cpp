/*
 * Hands out blocks whose deleter puts them back among the spare ones, and keeps the stock alive
 * for that.
 */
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
    // At the 500th take the oldest spare block goes if it came back before take 380. The first
    // test also keeps the subtraction from wrapping below zero.
    if (++m_stock->takes > patience && !spare.empty() && spare.front().lastNeeded < m_stock->takes - patience)
        spare.erase(spare.begin());

    return {memory.get(), [stock = m_stock, memory](const SharedMemory *) {
                const std::lock_guard lock(stock->mutex);
                stock->spare.push_back({memory, stock->takes});
            }};
}

} // namespace velmo::nexus
