#pragma once

#include "screen/rects.h"

#include <vector>

namespace velmo::web {

/// Tells whether a window's picture has answered a key. Times are microseconds on GLib's clock.
class Motion {
public:
    /// The parts of a picture that differ from the last.
    void see(const std::vector<Rect> &changes, int64_t time);
    void keyDown(int key, int64_t time);
    /// Nothing has moved since the key went down, or only what never rests. An answer may hide in that, so
    /// then the key counts as unanswered when it has met the same twice in a row.
    bool isUnanswered() const { return m_isStill || (m_isCalm && m_wasCalm); }

private:
    void advance(int64_t time);

    /// What has moved without a key in this span of two seconds, and in each of the two before.
    Rect m_moved[3] = {};
    int64_t m_span = 0;
    Rect m_restless = {};
    int m_key = 0;
    int64_t m_keyTime = 0;
    bool m_isStill = true;
    /// Outside the restless part; and the same from one key to the next.
    bool m_isCalm = true;
    bool m_wasCalm = false;
};

} // namespace velmo::web
