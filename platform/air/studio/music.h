#pragma once

#include <vector>

namespace velmo::studio {

constexpr int sampleRate = 48000;

enum class Mode { Major, Minor };
enum class Instrument { Marimba, Piano, Bell, Guitar };
enum class Pace { Calm, Easy, Driving };

struct Tune {
    /// As a MIDI note: 60 is the middle C.
    int key;
    Mode mode;
    Instrument instrument;
    Pace pace;
    /// Decides the melody.
    unsigned seed;
};

/// Eight bars in stereo, whose last notes ring on into the first.
std::vector<float> compose(const Tune &tune, int seconds);
/// Nobody speaks in these films, so another language is another melody on another instrument.
Tune translated(Tune tune);

} // namespace velmo::studio
