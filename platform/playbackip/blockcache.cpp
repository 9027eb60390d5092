/*
 * Keeps pieces of a file in blocks of 64 KiB, keyed by offset divided by block size. store() only
 * appends to a block, so its bytes have no holes and their number tells how far it is filled.
 * read() and store() stamp blocks from a growing count, by which trim() finds the oldest.
 */
#include "blockcache.h"

namespace velmo::playbackip {

size_t BlockCache::read(uint64_t offset, char *buffer, size_t size)
{
    const auto block = m_blocks.find(offset / blockSize);
    if (block == m_blocks.end() || offset % blockSize >= block->second.bytes.size())
        return 0;
    block->second.lastUse = ++m_uses;
    return block->second.bytes.copy(buffer, size, offset % blockSize);
}

// The result can lie before the offset, as a block has to fill from its front: with nothing
// stored, 70000 gives 65536. With 10000 bytes in that block it gives 75536.
uint64_t BlockCache::firstMissing(uint64_t offset) const
{
    uint64_t number = offset / blockSize;
    for (auto block = m_blocks.find(number); block != m_blocks.end() && block->first == number;
         ++block, ++number) {
        if (block->second.bytes.size() < blockSize)
            return number * blockSize + block->second.bytes.size();
    }
    return number * blockSize;
}

void BlockCache::store(uint64_t offset, std::string_view bytes)
{
    while (!bytes.empty()) {
        const size_t within = offset % blockSize;
        const std::string_view part = bytes.substr(0, blockSize - within);
        Block &block = m_blocks[offset / blockSize];
        // A block that holds 100 bytes and is offered 50 from 80 on gains the last 30.
        if (const size_t filled = block.bytes.size(); within <= filled && within + part.size() > filled) {
            block.bytes.reserve(blockSize);
            block.bytes += part.substr(filled - within);
            block.lastUse = ++m_uses;
        }
        offset += part.size();
        bytes.remove_prefix(part.size());
    }
}

void BlockCache::trim(size_t bytes, uint64_t keepFrom, uint64_t keepTo)
{
    // A block counts in full, however little it holds.
    while (m_blocks.size() * blockSize > bytes) {
        auto oldest = m_blocks.end();
        for (auto block = m_blocks.begin(); block != m_blocks.end(); ++block) {
            const bool isKept = block->first >= keepFrom / blockSize && block->first <= keepTo / blockSize;
            if (!isKept && (oldest == m_blocks.end() || block->second.lastUse < oldest->second.lastUse))
                oldest = block;
        }
        if (oldest == m_blocks.end())
            return;
        m_blocks.erase(oldest);
    }
}

} // namespace velmo::playbackip
