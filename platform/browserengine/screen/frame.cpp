/*
 * Keeps a copy of a window's picture and finds what a new one changes. Rows pass through
 * withHole(), which turns the film's magenta into transparency, and are then compared with the
 * kept ones. So the copy, the rectangles and the count of changed pixels all refer to the picture
 * with its hole.
 */
#include "screen/frame.h"

#include <cstring>
#include <functional>
#include <numeric>

namespace velmo::web {

namespace {

constexpr uint32_t magenta = 0xffff00ff;
/// Changed rows this close to each other share a rectangle.
constexpr int smallestGap = 16;

uint32_t withoutMagenta(uint32_t pixel)
{
    const int red = pixel >> 16 & 0xff, green = pixel >> 8 & 0xff, blue = pixel & 0xff;
    const int share = std::min(red, blue) - green;
    // Takes the share from alpha, red and blue alike. Half-transparent white over magenta is
    // 0xffff80ff: the share is 255 - 128 = 127, which leaves 0x80808080. Pure magenta becomes 0.
    return share > 0 ? pixel - uint32_t(share) * 0x01010001 : pixel;
}

} // namespace

std::vector<Rect> Frame::update(const uint8_t *picture, int width, int height, int stride)
{
    const Rect before = {0, 0, m_width, m_height};
    const bool resized = width != m_width || height != m_height;
    m_width = width;
    m_height = height;
    m_pixels.resize(size_t(width) * height);

    std::vector<Rect> changes;
    m_changedPixels = 0;
    for (int y = 0; y < height; ++y) {
        const uint32_t *row = withHole(reinterpret_cast<const uint32_t *>(picture + size_t(y) * stride), y);
        uint32_t *kept = &m_pixels[size_t(y) * width];
        if (std::memcmp(row, kept, width * sizeof *row) == 0)
            continue;
        int left = 0, right = width;
        while (left < right && row[left] == kept[left])
            ++left;
        while (left < right && row[right - 1] == kept[right - 1])
            --right;
        // Counts the pixels that differ, not the width of the span, which may hold unchanged ones.
        m_changedPixels +=
            std::inner_product(row + left, row + right, kept + left, 0, std::plus(), std::not_equal_to());
        std::copy(row + left, row + right, kept + left);

        const Rect change = {left, y, right - left, 1};
        // After a rectangle that ends with row 9, a change in rows 10 to 25 widens it, and one in
        // row 26 starts another.
        if (!changes.empty() && y < changes.back().y + changes.back().height + smallestGap)
            changes.back() = bounds(changes.back(), change);
        else
            changes.push_back(change);
    }
    // The kept pixels were laid out for the old width, so the comparison tells nothing about
    // place. The old area is included for what a smaller picture uncovers.
    if (resized)
        return {bounds(before, {0, 0, width, height})};
    return changes;
}

int Frame::filmPixels() const
{
    const Rect hole = intersection(film(), {0, 0, m_width, m_height});
    int free = 0;
    for (int y = hole.y; y < hole.y + hole.height; ++y) {
        const uint32_t *row = &m_pixels[size_t(y) * m_width + hole.x];
        // A pixel of 0 is fully transparent, as withHole() leaves pure magenta.
        free += int(std::count(row, row + hole.width, 0u));
    }
    return free;
}

// Answers the given row itself when there is no film, else m_row, which the next call overwrites.
const uint32_t *Frame::withHole(const uint32_t *row, int y)
{
    if (!m_film)
        return row;
    m_row.resize(m_width);
    std::replace_copy(row, row + m_width, m_row.begin(), magenta, 0u);
    const Rect hole = intersection(*m_film, {0, y, m_width, 1});
    const auto first = m_row.begin() + hole.x;
    std::transform(first, first + hole.width, first, withoutMagenta);
    return m_row.data();
}

} // namespace velmo::web
