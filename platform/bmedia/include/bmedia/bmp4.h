#pragma once

/// The boxes of ISO/IEC 14496-12, of which MP4 and QuickTime files are made.

#include <bmedia/batom.h>

struct bmp4_box {
    /// With the header; 0 means up to the end of the file.
    uint64_t size = 0;
    uint32_t type = 0;
};

constexpr uint32_t BMP4_TYPE(char a, char b, char c, char d)
{
    return uint32_t(uint8_t(a)) << 24 | uint32_t(uint8_t(b)) << 16 | uint32_t(uint8_t(c)) << 8 | uint8_t(d);
}

/// Reads a box's header and answers its length: 0 when it is cut short or longer than the box.
size_t bmp4_parse_box(batom_cursor *cursor, bmp4_box *box);
