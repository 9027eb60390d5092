#pragma once

#include "graphics/rect.h"

#include <pixman.h>

#include <vector>

namespace velmo::nexus {

/// A set of pixels: what has changed and must be drawn again.
class Region {
public:
    Region() { pixman_region32_init(&m_region); }
    Region(const Region &) = delete;
    ~Region() { pixman_region32_fini(&m_region); }

    bool isEmpty() { return !pixman_region32_not_empty(&m_region); }

    void add(const Rect &rect)
    {
        if (!rect.isEmpty())
            pixman_region32_union_rect(&m_region, &m_region, rect.x, rect.y, rect.width, rect.height);
    }

    /// Empties the region. The result is what it held within the limits, as rectangles that don't overlap.
    std::vector<Rect> take(const Rect &limits)
    {
        pixman_region32_intersect_rect(&m_region, &m_region, limits.x, limits.y, limits.width, limits.height);
        int count = 0;
        const pixman_box32_t *boxes = pixman_region32_rectangles(&m_region, &count);
        std::vector<Rect> rects;
        for (int i = 0; i < count; ++i)
            rects.push_back(Rect::between(boxes[i].x1, boxes[i].y1, boxes[i].x2, boxes[i].y2));
        pixman_region32_clear(&m_region);
        return rects;
    }

private:
    pixman_region32_t m_region;
};

} // namespace velmo::nexus
