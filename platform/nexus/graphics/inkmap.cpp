/*
 * Keeps a bit for each cell of a plane that holds a non-transparent pixel, and uses the outermost
 * set bits of a band to shorten slices.
 */
#include "graphics/inkmap.h"

#include <cstring>

namespace velmo::nexus {

void InkMap::rescan(const Pixels &plane, const Rect &changed)
{
    const auto hasInk = [](const Pixels &cell) {
        static constexpr uint32_t transparent[cellWidth] = {};
        for (int y = 0; y < cell.height; ++y)
            if (std::memcmp(cell.at(0, y), transparent, cell.width * sizeof *transparent) != 0)
                return true;
        return false;
    };

    for (int band = changed.y / bandHeight; band * bandHeight < changed.bottom(); ++band) {
        for (int column = changed.x / cellWidth; column * cellWidth < changed.right(); ++column) {
            // Whole cells are scanned, not just the changed part, because ink left elsewhere in a
            // cell must keep its bit.
            const Rect cell =
                Rect{column * cellWidth, band * bandHeight, cellWidth, bandHeight} & plane.area();
            m_bands[band] &= ~(1U << column);
            m_bands[band] |= uint32_t(hasInk(plane.part(cell))) << column;
        }
    }
}

Rect InkMap::trim(const Rect &slice) const
{
    const uint32_t cells = m_bands[slice.y / bandHeight];
    if (!cells)
        return {};
    // With bits 1 and 2 set, columns 64 to 191 remain. Gaps between set bits stay in. Zero has to
    // return earlier, as both builtins are undefined for it.
    return slice & Rect::between(__builtin_ctz(cells) * cellWidth, slice.y,
                                 (32 - __builtin_clz(cells)) * cellWidth, slice.bottom());
}

} // namespace velmo::nexus
