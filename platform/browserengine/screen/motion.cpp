#include "screen/motion.h"

#include <utility>

namespace velmo::web {

namespace {

/// In tiles. In a larger part, a whole menu might open and close unseen.
constexpr size_t largestClock = 72;
/// How many tiles a game's ball may get on until the page is judged.
constexpr int farthest = 3;
/// In pixels. Scroll bars fade, and carets blink.
constexpr int narrowest = 8;

constexpr int64_t spanUs = 2000000;
/// Nobody asks earlier, unless about the key before: a viewer may press Back twice at once.
constexpr int64_t soonestUs = 50000;
/// How long a picture may move because of a key.
constexpr int64_t answerUs = 500000;
/// After so long without a change a page rests. Some games draw slowly.
constexpr int64_t restUs = 1000000;

} // namespace

void Motion::see(const std::vector<Rect> &changes, int64_t time)
{
    advance(time);
    Tiles tiles;
    for (const Rect &change : changes) {
        if (change.width > narrowest)
            tiles |= tilesOf(change);
    }
    m_changed |= tiles;
    if (time < m_keyTime + answerUs)
        return;
    m_moved[0] |= tiles;
    if ((tiles & ~clocks()).any())
        m_lastMove = m_ownTime;
}

void Motion::keyDown(int64_t time)
{
    advance(time);
    m_keyTime = time;
    m_changed.reset();
    m_clocks = clocks();
    const auto &[now, before, earlier] = m_moved;
    const bool rests =
        m_ownTime - m_lastMove > restUs || (before & ~m_clocks).none() || (earlier & ~m_clocks).none();
    m_restless = rests ? Tiles() : now | before | earlier;
    for (int reach = 0; reach < farthest; ++reach)
        m_restless |= m_restless << 1 | m_restless >> 1 | m_restless << columns | m_restless >> columns;
}

Motion::Answer Motion::answer(const Rect &film, int64_t time) const
{
    if (time < m_keyTime + soonestUs)
        return New;
    const Tiles changed = m_changed & ~m_clocks;
    if (changed.none())
        return Nothing;
    if ((changed & ~tilesOf(film)).none())
        return OverFilm;
    return (changed & ~m_restless).none() ? Restless : New;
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
    const Tiles always = m_moved[1] & m_moved[2];
    return always.count() > largestClock ? Tiles() : always;
}

void Motion::advance(int64_t time)
{
    const int64_t start = std::max(m_time, m_keyTime + answerUs);
    m_time = time;
    const int64_t last = m_ownTime / spanUs;
    m_ownTime += std::max<int64_t>(time - start, 0);
    for (int64_t span = std::max(last, m_ownTime / spanUs - 3); span < m_ownTime / spanUs; ++span) {
        m_moved[2] = m_moved[1];
        m_moved[1] = std::exchange(m_moved[0], {});
    }
}

} // namespace velmo::web
