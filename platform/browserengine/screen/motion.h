#pragma once

#include "screen/rects.h"

#include <vector>

namespace velmo::web {

/// Tells what a key has changed in a page's picture from what moves there by itself. Times are microseconds
/// on GLib's clock.
class Motion {
public:
    enum Answer {
        Nothing,
        /// Only a film's controls may have come, or a menu may have closed before what always moves.
        Unclear,
        New
    };

    /// The page begins.
    explicit Motion(int64_t time) : m_time(time), m_answerEnd(time + answerUs) {}

    /// The parts of a picture that differ from the last, and how many pixels in them do.
    void see(const std::vector<Rect> &changes, int pixels, int64_t time);
    void keyDown(bool isBack, int64_t time);
    /// To the last key. Controls come and go in front of the film.
    Answer answer(const Rect &film) const;

private:
    /// How long a picture may move because of a key.
    static constexpr int64_t answerUs = 500000;
    static constexpr int spansInASecond = 3;

    void advance(int64_t time);

    int64_t m_time;
    int64_t m_answerEnd;
    /// How long the page has been on its own: time that belongs to a key's answer is left out.
    int64_t m_ownTime = 0;
    /// How many pixels have changed at once meanwhile, in this span and in those of more than a second
    /// before.
    int m_spans[2 + spansInASecond] = {};
    /// As many go on changing by themselves.
    int m_ownPixels = 0;
    /// Since the key.
    int m_pixels = 0;
    Rect m_area;
};

} // namespace velmo::web
