#include "screen/motion.h"

#include <algorithm>
#include <iterator>

namespace velmo::web {

namespace {

/// In tiles. In a larger part, a whole menu might open and close unseen.
constexpr size_t largestClock = 72;
/// How many tiles a game's ball may get on until the page is judged.
constexpr int farthest = 3;
/// Something new changes so many times more pixels than what moves by itself: a menu before falling snow.
constexpr int salience = 4;
/// In pixels. Scroll bars fade, and carets blink.
constexpr int narrowest = 8;

/// Two of them hold each second of a clock.
constexpr int64_t spanUs = 600000;
/// Nobody asks earlier, unless about the key before: a viewer may press Back twice at once.
constexpr int64_t soonestUs = 50000;
/// How long a picture may move because of a key; and because of Back, where that is pressed again and again
/// by a viewer who wants to leave what never rests.
constexpr int64_t answerUs = 500000;
constexpr int64_t quickAnswerUs = 150000;

} // namespace

Motion::Movement &Motion::Movement::operator|=(const Movement &other)
{
    tiles |= other.tiles;
    pixels = std::max(pixels, other.pixels);
    return *this;
}

void Motion::see(const std::vector<Rect> &changes, int pixels, int64_t time)
{
    advance(time);
    Movement movement = {{}, pixels};
    for (const Rect &change : changes) {
        if (change.width > narrowest)
            movement.tiles |= tilesOf(change);
    }
    m_changed |= movement;
    if (time >= m_answerEnd && time >= m_keyTime + quickAnswerUs)
        m_moved[0] |= movement;
}

void Motion::keyDown(bool isBack, const Rect &film, int64_t time)
{
    advance(time);
    m_hadFilm = !isEmpty(film);
    m_keyTime = time;
    if (!isBack || time >= m_answerEnd)
        m_answerEnd = time + answerUs;
    m_changed = m_restless = {};
    m_clocks = clocks();
    if ((m_moved[1].tiles & ~m_clocks).none() || (m_moved[2].tiles & ~m_clocks).none())
        return;
    for (int span = 0; span < 3; ++span)
        m_restless |= m_moved[span];
    Tiles &tiles = m_restless.tiles;
    for (int reach = 0; reach < farthest; ++reach)
        tiles |= tiles << 1 | tiles >> 1 | tiles << columns | tiles >> columns;
}

Motion::Answer Motion::answer(const Rect &film, int64_t time) const
{
    const bool hasFilmClosed = m_hadFilm && isEmpty(film);
    if (hasFilmClosed || time < m_keyTime + soonestUs)
        return New;
    const Tiles changed = m_changed.tiles & ~m_clocks;
    if (changed.none())
        return Nothing;
    if ((changed & ~tilesOf(film)).none())
        return OverFilm;
    const bool isSalient = m_changed.pixels > salience * m_restless.pixels;
    return isSalient || (changed & ~m_restless.tiles).any() ? New : Restless;
}

Motion::Tiles Motion::tilesOf(const Rect &rect)
{
    const auto tileAt = [](int position, int count) { return std::clamp(position / tileSize, 0, count - 1); };
    Tiles tiles;
    for (int y = tileAt(rect.y, rows); !isEmpty(rect) && y <= tileAt(rect.y + rect.height - 1, rows); ++y) {
        for (int x = tileAt(rect.x, columns); x <= tileAt(rect.x + rect.width - 1, columns); ++x)
            tiles.set(y * columns + x);
    }
    return tiles;
}

Motion::Tiles Motion::clocks() const
{
    const Tiles always = (m_moved[1].tiles | m_moved[2].tiles) & (m_moved[3].tiles | m_moved[4].tiles);
    return always.count() > largestClock ? Tiles() : always;
}

void Motion::advance(int64_t time)
{
    const int64_t spans = m_ownTime / spanUs;
    m_ownTime += std::max<int64_t>(time - std::max(m_time, m_answerEnd), 0);
    m_time = time;
    const int64_t passed = std::min<int64_t>(m_ownTime / spanUs - spans, std::size(m_moved));
    std::move_backward(std::begin(m_moved), std::end(m_moved) - passed, std::end(m_moved));
    std::fill_n(m_moved, passed, Movement());
}

} // namespace velmo::web
