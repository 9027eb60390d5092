#pragma once

#include "graphics/image.h"

#include <array>

namespace velmo::nexus {

/// Knows roughly where a plane of the display's size is not transparent, so that the empty rest, which is
/// most of it while a film runs, costs nothing.
class InkMap {
public:
    static constexpr int bandHeight = 16;

    void clear() { m_bands = {}; }
    void rescan(const Pixels &plane, const Rect &changed);
    /// The slice, which lies within one band, without its transparent ends.
    Rect trim(const Rect &slice) const;

private:
    static constexpr int cellWidth = 64;

    /// For each band of rows, a bit for each cell that holds ink: enough for 2048 by 1088 pixels.
    std::array<uint32_t, 68> m_bands = {};
};

} // namespace velmo::nexus
