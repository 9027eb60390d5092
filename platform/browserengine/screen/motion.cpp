#include "screen/motion.h"

#include <algorithm>
#include <iterator>

namespace velmo::web {

namespace {

/// In tiles. In a larger part, a whole menu might open and close unseen.
constexpr size_t largestClock = 72;
/// How many tiles a game's ball may get on until the page is judged.
constexpr int farthest = 3;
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

void Motion::see(const std::vector<Rect> &changes, int64_t time)
{
    advance(time);
    Tiles tiles;
    for (const Rect &change : changes) {
        if (change.width > narrowest)
            tiles |= tilesOf(change);
    }
    m_changed |= tiles;
    if (time >= m_answerEnd && time >= m_keyTime + quickAnswerUs)
        m_moved[0] |= tiles;
}

void Motion::keyDown(bool isBack, int64_t time)
{
    advance(time);
    m_keyTime = time;
    if (!isBack || time >= m_answerEnd)
        m_answerEnd = time + answerUs;
    m_changed.reset();
    m_clocks = clocks();
    const bool rests = (m_moved[1] & ~m_clocks).none() || (m_moved[2] & ~m_clocks).none();
    m_restless = rests ? Tiles() : m_moved[0] | m_moved[1] | m_moved[2];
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
    const Tiles always = (m_moved[1] | m_moved[2]) & (m_moved[3] | m_moved[4]);
    return always.count() > largestClock ? Tiles() : always;
}

void Motion::advance(int64_t time)
{
    const int64_t spans = m_ownTime / spanUs;
    m_ownTime += std::max<int64_t>(time - std::max(m_time, m_answerEnd), 0);
    m_time = time;
    const int64_t passed = std::min<int64_t>(m_ownTime / spanUs - spans, std::size(m_moved));
    std::move_backward(std::begin(m_moved), std::end(m_moved) - passed, std::end(m_moved));
    std::fill_n(m_moved, passed, Tiles());
}

} // namespace velmo::web
