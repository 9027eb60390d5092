/*
 * Reads the header of one MP4 box and moves the cursor to its content, or answers 0 and leaves the
 * cursor alone if the header is incomplete or its size too small.
 */
#include <bmedia/bmp4.h>

static uint64_t bigEndian(const uint8_t *bytes, size_t count)
{
    uint64_t value = 0;
    while (count--)
        value = value << 8 | *bytes++;
    return value;
}

size_t bmp4_parse_box(batom_cursor *cursor, bmp4_box *box)
{
    constexpr size_t shortHeader = 8;
    constexpr size_t longHeader = 16;

    if (cursor->left < shortHeader)
        return 0;
    uint64_t size = bigEndian(cursor->next, 4);
    // A size of 1 says that the real one follows in 64 bits.
    const size_t length = size == 1 ? longHeader : shortHeader;
    if (cursor->left < length)
        return 0;
    if (length == longHeader)
        size = bigEndian(cursor->next + shortHeader, 8);
    // The size includes the header; 0 passes, as it means a box up to the end of the file.
    if (size != 0 && size < length)
        return 0;

    *box = {size, uint32_t(bigEndian(cursor->next + 4, 4))};
    cursor->next += length;
    cursor->left -= length;
    return length;
}
