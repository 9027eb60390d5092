/*
 * Keeps the compositor's surface equal to the picture last passed to show, which is also what the
 * next picture is compared with. While the size stays the same, show writes the changed rows in
 * place and reports their rectangles; a first picture or a new size gets a new surface that is
 * handed over as a whole. clear drops the surface, so the next show starts afresh.
 */
#include "plane.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace velmo::dfbplane {

namespace {

/// Changed rows that lie closer than this share a rectangle.
constexpr int rowsBetweenRects = 16;

// Rows must come from top to bottom, as only the last rectangle is looked at. One with y 10 and
// height 5 ends before row 15: row 30 is 15 away and stretches it to height 21, while row 31
// starts another.
void addRow(std::vector<NEXUS_Rect> &rects, int y, int left, int right)
{
    int top = y;
    if (!rects.empty() && y - (rects.back().y + rects.back().height) < rowsBetweenRects) {
        const NEXUS_Rect above = rects.back();
        rects.pop_back();
        top = above.y;
        left = std::min<int>(left, above.x);
        right = std::max(right, above.x + above.width);
    }
    rects.push_back({int16_t(left), int16_t(top), uint16_t(right - left), uint16_t(y + 1 - top)});
}

} // namespace

Plane::~Plane()
{
    NEXUS_SurfaceClient_Release(m_client);
    NEXUS_Surface_Destroy(m_surface);
}

NEXUS_SurfaceClientStatus Plane::display() const
{
    NEXUS_SurfaceClientStatus status;
    NEXUS_SurfaceClient_GetStatus(m_client, &status);
    return status;
}

void Plane::show(const uint32_t *pixels, int stride, int width, int height, int top, int bottom)
{
    if (m_surface && width == m_width && height == m_height) {
        const auto rects = copyChanges(pixels, stride, std::max(top, 0), std::min(bottom, height - 1));
        if (!rects.empty())
            NEXUS_SurfaceClient_UpdateSurface(m_client, rects.data(), rects.size());
    } else if (createSurface(width, height)) {
        copyChanges(pixels, stride, 0, height - 1);
        NEXUS_SurfaceClient_SetSurface(m_client, m_surface);
    }
}

void Plane::clear()
{
    NEXUS_SurfaceClient_Clear(m_client);
    NEXUS_Surface_Destroy(std::exchange(m_surface, nullptr));
}

bool Plane::createSurface(int width, int height)
{
    NEXUS_Surface_Destroy(m_surface);
    NEXUS_SurfaceCreateSettings settings;
    NEXUS_Surface_GetDefaultCreateSettings(&settings);
    settings.width = m_width = width;
    settings.height = m_height = height;
    m_surface = NEXUS_Surface_Create(&settings);
    return NEXUS_Surface_GetMemory(m_surface, &m_memory) == NEXUS_SUCCESS;
}

std::vector<NEXUS_Rect> Plane::copyChanges(const uint32_t *pixels, int stride, int top, int bottom)
{
    std::vector<NEXUS_Rect> rects;
    for (int y = top; y <= bottom; ++y) {
        const uint32_t *row = pixels + ptrdiff_t(y) * stride;
        auto *shown = static_cast<uint32_t *>(m_memory.buffer) + ptrdiff_t(y) * m_memory.pitch / 4;
        if (std::memcmp(row, shown, m_width * sizeof *row) == 0)
            continue;
        // The rows differ somewhere, so both searches stop without a bounds check. With pixels 2
        // and 5 of 8 changed, left is 2 and right is 6, one past the last.
        int left = 0;
        int right = m_width;
        while (row[left] == shown[left])
            ++left;
        while (row[right - 1] == shown[right - 1])
            --right;
        std::copy(row + left, row + right, shown + left);
        addRow(rects, y, left, right);
    }
    return rects;
}

} // namespace velmo::dfbplane
