// songwriter SECONDS KEY MODE INSTRUMENT PACE SEED: writes a song as stereo floats at 48 kHz.

#include "music.h"

#include <algorithm>
#include <cstdio>
#include <string>

using namespace velmo::studio;

namespace {

template <class Enum>
Enum choice(const std::string &word, const std::vector<std::string> &words)
{
    return Enum((std::find(words.begin(), words.end(), word) - words.begin()) % words.size());
}

} // namespace

int main(int count, char **arguments)
{
    if (count != 7)
        return 2;
    const Tune tune = {std::stoi(arguments[2]), choice<Mode>(arguments[3], {"major", "minor"}),
                       choice<Instrument>(arguments[4], {"marimba", "piano", "bell", "guitar"}),
                       choice<Pace>(arguments[5], {"calm", "easy", "driving"}),
                       unsigned(std::stoi(arguments[6]))};
    const int seconds = std::stoi(arguments[1]) / 4;
    const std::vector<float> verse = compose(tune, seconds), bridge = compose(translated(tune), seconds);
    const std::vector<float> *const form[] = {&verse, &verse, &bridge, &verse};

    // Each section is a loop, so it can play on while the next one fades in.
    constexpr float second = 2 * sampleRate, fadeIn = second / 50, crossfade = second / 5,
                    fadeOut = 4 * second;
    const size_t length = verse.size();
    std::vector<float> song(std::size(form) * length);
    for (size_t i = 0; i < song.size(); ++i) {
        const size_t section = i / length, at = i % length;
        const float share = section == 0 ? 1 : std::min(at / crossfade, 1.f);
        const float sample =
            share * (*form[section])[at] + (share < 1 ? (1 - share) * (*form[section - 1])[at] : 0);
        song[i] = 1.5f * sample * std::min({i / fadeIn, 1.f, (song.size() - i) / fadeOut});
    }
    return fwrite(song.data(), sizeof(float), song.size(), stdout) == song.size() ? 0 : 1;
}
