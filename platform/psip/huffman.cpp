#include <psip/huffman.h>

#include "huffmantrees.h"

#include <optional>

namespace velmo::psip {

namespace {

constexpr unsigned terminator = 0;
constexpr unsigned escape = 27;
constexpr unsigned leaf = 0x80;

class Bits {
public:
    Bits(const uint8_t *data, size_t size) : m_data(data), m_end(8 * size) {}

    std::optional<unsigned> read(size_t count)
    {
        if (m_end - m_at < count)
            return std::nullopt;
        unsigned value = 0;
        for (; count > 0; --count, ++m_at)
            value = value << 1 | (m_data[m_at / 8] >> (7 - m_at % 8) & 1);
        return value;
    }

private:
    const uint8_t *m_data;
    size_t m_end;
    size_t m_at = 0;
};

/// A table begins with the place of a tree for each preceding character; a tree is an array of pairs of
/// bytes.
template <size_t size>
std::optional<unsigned> readSymbol(const uint8_t (&table)[size], unsigned previous, Bits &bits)
{
    const size_t tree = table[2 * previous] << 8 | table[2 * previous + 1];
    unsigned node = 0;
    do {
        const std::optional<unsigned> bit = bits.read(1);
        if (!bit || tree + 2 * node + *bit >= size)
            return std::nullopt;
        node = table[tree + 2 * node + *bit];
    } while (!(node & leaf));
    return node & ~leaf;
}

template <size_t size>
std::string decode(const uint8_t (&table)[size], Bits bits)
{
    std::string text;
    for (unsigned previous = terminator;;) {
        // Characters of 128 and more have no tree, so what follows them is literal too.
        std::optional<unsigned> character = previous < 128 ? readSymbol(table, previous, bits) : escape;
        if (character == escape)
            character = bits.read(8);
        if (!character)
            return {};
        if (character == terminator)
            return text;
        text += char(previous = *character);
    }
}

} // namespace

std::string decompress(const uint8_t *data, size_t size, unsigned type)
{
    return type == 1   ? decode(titleTrees, {data, size})
           : type == 2 ? decode(descriptionTrees, {data, size})
                       : "";
}

} // namespace velmo::psip
