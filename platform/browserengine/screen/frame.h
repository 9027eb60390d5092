#pragma once

#include "screen/rects.h"

#include <optional>
#include <vector>

namespace velmo::web {

/// The last picture of a window, as premultiplied ARGB.
///
/// A film lies below the browser's plane, and a transparent element makes no hole in an opaque page. So the
/// film's element is painted magenta, and the frame takes out whatever share of magenta shows there. What the
/// page draws over the film keeps its alpha; only purple and translucent green come out wrong.
class Frame {
public:
    int width() const { return m_width; }
    int height() const { return m_height; }
    const uint32_t *pixels() const { return m_pixels.data(); }

    /// Where a film shows, if one does; holds from the next update. Elsewhere, only pure magenta is taken
    /// out meanwhile: an element may move before its script can tell.
    void setFilm(std::optional<Rect> area) { m_film = area; }
    Rect film() const { return m_film.value_or(Rect()); }
    /// How many of its pixels the page leaves free.
    int filmPixels() const;

    /// WebKit's pictures are always whole; this answers the parts that differ from the last.
    std::vector<Rect> update(const uint8_t *picture, int width, int height, int stride);
    /// How many pixels in them do.
    int changedPixels() const { return m_changedPixels; }

private:
    const uint32_t *withHole(const uint32_t *row, int y);

    int m_width = 0;
    int m_height = 0;
    int m_changedPixels = 0;
    std::vector<uint32_t> m_pixels;
    std::vector<uint32_t> m_row;
    std::optional<Rect> m_film;
};

} // namespace velmo::web
