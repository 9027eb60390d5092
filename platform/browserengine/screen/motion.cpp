#include "screen/motion.h"

#include <utility>

namespace velmo::web {

namespace {

/// In pixels. In a larger part, a whole menu might open and close unseen.
constexpr int largestRestless = 1280 * 720 / 8;

constexpr int64_t spanUs = 2000000;
/// How long a picture may move because of a key.
constexpr int64_t answerUs = 500000;

} // namespace

void Motion::see(const std::vector<Rect> &changes, int64_t time)
{
    advance(time);
    for (const Rect &change : changes) {
        if (time > m_keyTime + answerUs)
            m_moved[0] = bounds(m_moved[0], change);
        m_isStill = false;
        const Rect both = bounds(m_restless, change);
        m_isCalm &= both.width == m_restless.width && both.height == m_restless.height;
    }
}

void Motion::keyDown(int key, int64_t time)
{
    advance(time);
    m_wasCalm = m_isCalm && key == m_key;
    m_key = key;
    m_keyTime = time;
    m_isStill = m_isCalm = true;
    const auto &[now, before, earlier] = m_moved;
    const Rect all = bounds(now, bounds(before, earlier));
    const bool rests = isEmpty(before) || isEmpty(earlier);
    m_restless = rests || all.width * all.height > largestRestless ? Rect() : all;
}

void Motion::advance(int64_t time)
{
    const int64_t span = time / spanUs;
    for (m_span = std::max(m_span, span - 3); m_span < span; ++m_span) {
        m_moved[2] = m_moved[1];
        m_moved[1] = std::exchange(m_moved[0], {});
    }
}

} // namespace velmo::web
