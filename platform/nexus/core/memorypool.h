#pragma once

#include "core/sharedmemory.h"

#include <mutex>
#include <vector>

namespace velmo::nexus {

/// Blocks of shared memory that serve again and again, since fresh pages cost more than filling them. Those
/// that have not been needed for a while are given up. For any thread; what was taken may outlast the pool.
class MemoryPool {
public:
    /// It goes back when its last owner lets go. Holds what was last written to it; null on failure.
    std::shared_ptr<SharedMemory> take(size_t size);

private:
    struct Block {
        std::shared_ptr<SharedMemory> memory;
        uint64_t lastNeeded = 0;
    };
    struct Stock {
        std::mutex mutex;
        uint64_t takes = 0;
        /// The latest, and so the warmest, at the back.
        std::vector<Block> spare;
    };

    const std::shared_ptr<Stock> m_stock = std::make_shared<Stock>();
};

} // namespace velmo::nexus
