#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace velmo::playbackip {

/// The parts of a far file that are at hand. Each block fills from its front.
class BlockCache {
public:
    /// Copies what it has from this offset on, within one block.
    size_t read(uint64_t offset, char *buffer, size_t size);
    /// Where a download has to begin, to give a reader at this offset more than is there.
    uint64_t firstMissing(uint64_t offset) const;
    /// Bytes that it has already, or that would leave a hole in a block, are passed over.
    void store(uint64_t offset, std::string_view bytes);
    /// Drops the blocks that were used least lately until that many bytes are left, but none in this range.
    void trim(size_t bytes, uint64_t keepFrom, uint64_t keepTo);

private:
    static constexpr size_t blockSize = 64 << 10;

    struct Block {
        std::string bytes;
        uint64_t lastUse = 0;
    };

    /// By their numbers.
    std::map<uint64_t, Block> m_blocks;
    uint64_t m_uses = 0;
};

} // namespace velmo::playbackip
