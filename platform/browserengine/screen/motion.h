#pragma once

#include "screen/rects.h"

#include <bitset>
#include <vector>

namespace velmo::web {

/// Tells what a window's picture has answered to a key. Times are microseconds on GLib's clock.
class Motion {
public:
    enum Answer {
        Nothing,
        /// Only where the page had not come to rest before the key, and no more than it moves by itself. It
        /// may be no answer at all.
        Restless,
        /// Only where a film lies, whose controls come and go with any key.
        OverFilm,
        New
    };

    /// The parts of a picture that differ from the last, and how many pixels in them do.
    void see(const std::vector<Rect> &changes, int pixels, int64_t time);
    /// The film's place is empty where none shows.
    void keyDown(bool isBack, const Rect &film, int64_t time);
    /// To the last key.
    Answer answer(const Rect &film, int64_t time) const;

private:
    static constexpr int columns = 32, rows = 18, tileSize = 40;
    using Tiles = std::bitset<columns * rows>;

    struct Movement {
        Tiles tiles;
        /// At most, from one picture to the next.
        int pixels = 0;

        Movement &operator|=(const Movement &other);
    };

    static Tiles tilesOf(const Rect &rect);
    /// Small parts that have moved for seconds.
    Tiles clocks() const;
    void advance(int64_t time);

    int64_t m_time = 0, m_keyTime = 0;
    /// When the key went down.
    bool m_hadFilm = false;
    /// Until then the picture moves because of a key.
    int64_t m_answerEnd = 0;
    /// How long the page has been on its own: time that belongs to a key's answer is left out.
    int64_t m_ownTime = 0;
    /// What has moved meanwhile, in this span and in those before.
    Movement m_moved[5];
    /// Since the key.
    Movement m_changed;
    /// As the key found it.
    Movement m_restless;
    Tiles m_clocks;
};

} // namespace velmo::web
