#pragma once

#include "graphics/rect.h"

#include <pixman.h>

#include <memory>
#include <vector>

namespace velmo::nexus {

/// A borrowed block of 32-bit pixels.
struct Pixels {
    uint32_t *data = nullptr;
    int width = 0;
    int height = 0;
    /// Pixels from one row to the next.
    int stride = 0;

    Rect area() const { return {0, 0, width, height}; }
    uint32_t *at(int x, int y) const { return data + ptrdiff_t(y) * stride + x; }
    /// The rectangle must lie inside.
    Pixels part(const Rect &rect) const { return {at(rect.x, rect.y), rect.width, rect.height, stride}; }

    void fill(uint32_t colour) const;
    /// The source is at least as large.
    void copyFrom(const Pixels &source) const;
};

/// Owns its pixels, which start as zeros.
class Image {
public:
    Image() = default;
    Image(int width, int height) : m_data(size_t(width) * height), m_area{0, 0, width, height} {}

    Rect area() const { return m_area; }
    Pixels pixels() { return {m_data.data(), m_area.width, m_area.height, m_area.width}; }

private:
    std::vector<uint32_t> m_data;
    Rect m_area;
};

struct PixmanUnref {
    void operator()(pixman_image_t *image) const { pixman_image_unref(image); }
};
/// For one thread: pixman writes to an image even when it only reads its pixels.
using PixmanImage = std::unique_ptr<pixman_image_t, PixmanUnref>;

/// As premultiplied ARGB.
PixmanImage wrap(const Pixels &pixels);

} // namespace velmo::nexus
