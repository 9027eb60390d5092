#include "sectioncheck.h"

namespace velmo {

namespace {

constexpr size_t headerSize = 8;
constexpr size_t crcSize = 4;

/// Walks the body of a section. A step beyond its end spoils the walk, and from then on everything reads as
/// 0.
class Walk {
public:
    Walk(const uint8_t *begin, size_t size) : m_at(begin), m_left(size) {}

    bool sound() const { return m_sound; }
    bool atEnd() const { return m_left == 0; }

    /// False when there are not so many.
    bool skip(size_t bytes)
    {
        if (bytes > m_left)
            return spoil();
        m_at += bytes;
        m_left -= bytes;
        return true;
    }

    unsigned byte() { return skip(1) ? m_at[-1] : 0; }
    unsigned word() { return skip(2) ? m_at[-2] << 8 | m_at[-1] : 0; }

    /// A length, in the given low bits of a word, and the descriptors that fill it.
    void descriptors(int lengthBits)
    {
        const size_t length = word() & ((1u << lengthBits) - 1);
        if (!skip(length))
            return;
        Walk loop(m_at - length, length);
        while (!loop.atEnd()) {
            loop.skip(1);
            loop.skip(loop.byte());
        }
        if (!loop.sound())
            spoil();
    }

    /// Entries of a fixed part and descriptors each.
    void entries(unsigned count, size_t fixedSize, int lengthBits)
    {
        for (; count > 0 && skip(fixedSize); --count)
            descriptors(lengthBits);
    }

private:
    bool spoil()
    {
        m_left = 0;
        return m_sound = false;
    }

    const uint8_t *m_at;
    size_t m_left;
    bool m_sound = true;
};

void walkPat(Walk &body)
{
    while (!body.atEnd())
        body.skip(4);
}

void walkPmt(Walk &body)
{
    body.skip(2); // the clock's PID
    body.descriptors(12);
    while (!body.atEnd())
        body.entries(1, 3, 12);
}

void walkMgt(Walk &body)
{
    body.skip(1); // the protocol's version
    body.entries(body.word(), 9, 12);
    body.descriptors(12);
}

void walkVct(Walk &body)
{
    body.skip(1);
    body.entries(body.byte(), 30, 10);
    body.descriptors(10);
}

constexpr struct {
    TableId id;
    size_t maxSize;
    void (*walk)(Walk &);
} tables[] = {
    {PatTableId, 1024, walkPat},      {PmtTableId, 1024, walkPmt},
    {MgtTableId, 4096, walkMgt},      {TerrestrialVctTableId, 4096, walkVct},
    {CableVctTableId, 4096, walkVct},
};

} // namespace

bool isSoundSection(const Section &section)
{
    if (section.size() < headerSize + crcSize)
        return false;
    const bool longSyntax = section[1] & 0x80;
    const unsigned number = section[6];
    const unsigned lastNumber = section[7];
    if (!longSyntax || number > lastNumber)
        return false;

    for (const auto &table : tables) {
        if (table.id == section[0] && section.size() <= table.maxSize) {
            Walk body(section.data() + headerSize, section.size() - headerSize - crcSize);
            table.walk(body);
            return body.sound();
        }
    }
    return false;
}

} // namespace velmo
