// A block is a run of instructions. Instruction byte c below 32 copies c + 1 literal bytes. Any other
// repeats earlier output: its top three bits give the length and its low five, with a later byte, the
// distance. The top three bits of the block's first byte hold the level instead.

#include "fastlz.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace velmo {

namespace {

constexpr int longestLiteralRun = 32;
/// From this length on, the length continues in bytes of its own.
constexpr int longMatch = 9;
/// At level 2 this distance is followed by a 16-bit number to add.
constexpr int farDistance = 8192;
constexpr int farthestDistance = farDistance + 0xffff;

/// Gives zeros beyond the end, and remembers that it did.
struct Input {
    const uchar *position;
    const uchar *end;
    bool overrun = false;

    qint64 left() const { return end - position; }
    int next()
    {
        overrun |= position == end;
        return overrun ? 0 : *position++;
    }
};

void appendLiterals(QByteArray &block, const char *begin, const char *end)
{
    while (begin < end) {
        const int count = int(std::min<qint64>(end - begin, longestLiteralRun));
        block.append(char(count - 1)).append(begin, count);
        begin += count;
    }
}

void appendMatch(QByteArray &block, int length, int distance)
{
    const int near = std::min(distance, farDistance) - 1;
    block.append(char((std::min(length, longMatch) - 2) << 5 | near >> 8));
    if (const int more = length - longMatch; more >= 0)
        block.append(more / 255, char(255)).append(char(more % 255));
    block.append(char(near));
    if (const int more = distance - farDistance; more >= 0)
        block.append(char(more >> 8)).append(char(more));
}

/// Repeats the bytes that lie the distance before the target, which they may overlap.
void repeat(uchar *target, qint64 distance, qint64 length)
{
    const uchar *source = target - distance;
    while (length > 0) {
        const qint64 count = std::min<qint64>(target - source, length);
        std::memcpy(target, source, size_t(count));
        target += count;
        length -= count;
    }
}

} // namespace

int fastlz_decompress(const void *input, int length, void *output, int maxOut)
{
    if (length <= 0)
        return 0;
    Input in{static_cast<const uchar *>(input), static_cast<const uchar *>(input) + length};
    auto *const out = static_cast<uchar *>(output);
    qint64 written = 0;

    const int first = in.next();
    const int level = (first >> 5) + 1;
    if (level > 2)
        return 0;

    for (int instruction = first & 31;; instruction = in.next()) {
        qint64 count;
        if (instruction < longestLiteralRun) {
            count = instruction + 1;
            if (count > in.left() || count > maxOut - written)
                return 0;
            std::memcpy(out + written, in.position, size_t(count));
            in.position += count;
        } else {
            count = (instruction >> 5) + 2;
            for (bool more = count == longMatch; more;) {
                const int byte = in.next();
                count += byte;
                more = level == 2 && byte == 255;
            }
            int distance = ((instruction & 31) << 8) + in.next() + 1;
            if (level == 2 && distance == farDistance) {
                distance += in.next() << 8;
                distance += in.next();
            }
            if (in.overrun || distance > written || count > maxOut - written)
                return 0;
            repeat(out + written, distance, count);
        }
        written += count;
        if (in.left() == 0)
            return int(written);
    }
}

QByteArray fastlz_compress(const QByteArray &input)
{
    // Matches are found by their first pixel's worth of bytes.
    constexpr int keyLength = sizeof(quint32);
    constexpr int hashBits = 16;
    std::vector<int> lastSeen(1 << hashBits, -1);

    const char *const data = input.constData();
    const int size = input.size();
    QByteArray block;
    int literalsFrom = 0;
    for (int position = 0; position + keyLength <= size;) {
        quint32 key;
        std::memcpy(&key, data + position, keyLength);
        int &seen = lastSeen[key * 2654435761u >> (32 - hashBits)];
        const int earlier = seen;
        seen = position;

        int length = 0;
        if (earlier >= 0 && position - earlier <= farthestDistance)
            length = int(std::mismatch(data + position, data + size, data + earlier).first - data) - position;
        if (length < keyLength) {
            ++position;
            continue;
        }
        appendLiterals(block, data + literalsFrom, data + position);
        appendMatch(block, length, position - earlier);
        literalsFrom = position += length;
    }
    appendLiterals(block, data + literalsFrom, data + size);

    if (!block.isEmpty())
        block[0] = char(block.at(0) | 1 << 5);
    return block;
}

} // namespace velmo
