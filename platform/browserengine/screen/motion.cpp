#include "screen/motion.h"

namespace velmo::web {

namespace {

/// Something new changes so many times more pixels than what moves by itself: a menu before falling snow.
constexpr int salience = 4;
/// In pixels. What moves more by itself can hide a menu that closes.
constexpr int largestClock = 1000;
/// In pixels. Scroll bars fade, and carets blink.
constexpr int narrowest = 8;

} // namespace

void Motion::see(const std::vector<Rect> &changes, int pixels, int64_t time)
{
    advance(time);
    Rect area;
    for (const Rect &change : changes)
        area = change.width > narrowest ? bounds(area, change) : area;
    if (isEmpty(area))
        return;
    if (time >= m_answerEnd)
        m_spans[0] = std::max(m_spans[0], pixels);
    m_pixels = std::max(m_pixels, pixels);
    m_area = bounds(m_area, area);
}

void Motion::keyDown(bool isBack, int64_t time)
{
    advance(time);
    m_ownPixels =
        std::max({std::min(m_spans[0], m_spans[1]), std::min(m_spans[1], m_spans[2]),
                  std::min(largestClock, *std::max_element(std::begin(m_spans), std::end(m_spans)))});
    m_pixels = 0;
    m_area = {};
    // Pressed again and again, Back would never let the page be on its own.
    if (!isBack || time >= m_answerEnd)
        m_answerEnd = time + answerUs;
}

Motion::Answer Motion::answer(const Rect &film) const
{
    const Rect inFilm = intersection(m_area, film);
    const bool isOutside = inFilm.width < m_area.width || inFilm.height < m_area.height;
    const bool isNew = m_pixels > salience * m_ownPixels;
    if (isNew && isOutside)
        return New;
    return isNew || m_pixels > largestClock ? Unclear : Nothing;
}

void Motion::advance(int64_t time)
{
    constexpr int64_t spanUs = 1000000 / spansInASecond;
    const int64_t span = m_ownTime / spanUs;
    m_ownTime += std::max<int64_t>(time - std::max(m_time, m_answerEnd), 0);
    m_time = time;
    const int64_t passed = std::min<int64_t>(m_ownTime / spanUs - span, std::size(m_spans));
    std::move_backward(m_spans, std::end(m_spans) - passed, std::end(m_spans));
    std::fill_n(m_spans, passed, 0);
}

} // namespace velmo::web
