/*
 * Composes a tune as a seamless loop of stereo samples. From the seed, compose() invents three
 * melodic figures, lays them over a fixed row of eight chords and plays each note onto a Tape,
 * which adds up decaying sine waves and wraps them round its end. The finished tape is scaled to a
 * common peak. The same tune always gives the same melody, as its dice are seeded from it alone.
 */
#include "music.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <random>

namespace velmo::studio {

namespace {

// The ratio multiplies the note's frequency. The decay is a rate per second: at 6, a partial has
// fallen to e^-6, about 0.25%, after one second.
struct Partial {
    double ratio, level, decay;
};

struct Voice {
    /// In seconds.
    double attack;
    std::vector<Partial> partials;
};

/// In the order of Instrument.
const Voice instruments[] = {
    {0.002, {{1, 1, 6}, {4, 0.25, 18}, {10, 0.05, 40}}},
    {0.004, {{1, 0.8, 2.5}, {2, 0.35, 3.5}, {3, 0.15, 5}, {4, 0.06, 7}}},
    {0.003, {{1, 0.7, 1.3}, {2, 0.25, 2}, {3, 0.1, 3}, {5.4, 0.04, 6}}},
    {0.002, {{1, 0.7, 3}, {2, 0.45, 4}, {3, 0.3, 6}, {4, 0.15, 8}, {5, 0.1, 11}}},
};
// The partial at 1.004 beats slowly against the first: at 220 Hz, 0.88 times a second.
const Voice strings = {0.6, {{1, 1, 1.1}, {1.004, 0.6, 1.1}, {2, 0.2, 1.4}}};
const Voice bass = {0.01, {{1, 1, 3}, {2, 0.3, 5}}};
const Voice drum = {0.001, {{1, 1, 22}, {1.6, 0.4, 40}}};
const Voice cymbal = {0.001, {{1, 1, 60}, {1.34, 1, 70}, {1.73, 1, 55}, {2.11, 1, 80}}};

/// A loop of sound that notes are added to.
class Tape {
public:
    explicit Tape(int seconds) : m_samples(size_t(2) * seconds * sampleRate) {}

    /// The place goes from -1, left, to 1, right.
    void play(const Voice &voice, double start, int note, double level, double place)
    {
        const double hertz = 440 * std::exp2((note - 69) / 12.0);
        for (const Partial &partial : voice.partials) {
            // One factor both turns and shrinks the swing, so each sample costs a multiplication
            // instead of a sine and an exponential.
            const auto step =
                std::exp(std::complex(-partial.decay, 2 * M_PI * hertz * partial.ratio) / double(sampleRate));
            std::complex<double> swing = level * partial.level;
            // Even, so that it meets a left sample. The remainder wraps late starts: in 16 seconds
            // of sound, an echo due at 16.125 begins at 0.125.
            size_t at = 2 * size_t(start * sampleRate) % m_samples.size();
            // Runs until the partial has fallen to e^-6, for 6 / decay seconds.
            for (int i = 0; i < 6 * sampleRate / partial.decay; ++i, swing *= step) {
                const double sample = swing.imag() * std::min(i / (voice.attack * sampleRate), 1.0);
                m_samples[at] += float(sample * (1 - place));
                m_samples[at + 1] += float(sample * (1 + place));
                at = at + 2 < m_samples.size() ? at + 2 : 0;
            }
        }
    }

    std::vector<float> atPeak(float peak) const
    {
        std::vector<float> samples = m_samples;
        const float gain = peak / *std::max_element(samples.begin(), samples.end());
        for (float &sample : samples)
            sample *= gain;
        return samples;
    }

private:
    std::vector<float> m_samples;
};

/// The degree counts from 0, the key's own note, upwards.
int noteOf(const Tune &tune, int degree)
{
    constexpr int major[] = {0, 2, 4, 5, 7, 9, 11};
    constexpr int minor[] = {0, 2, 3, 5, 7, 8, 10};
    // Degree 9 in major is an octave plus the third note of the scale: 12 + 4 above the key.
    // Degrees must not be negative.
    return tune.key + 12 * (degree / 7) + (tune.mode == Mode::Major ? major : minor)[degree % 7];
}

/// For each quaver of a bar, a degree above the chord's root; -1 is a rest. The beats keep to the chord.
std::array<int, 8> inventFigure(std::minstd_rand &dice, Pace pace)
{
    constexpr int ofTheChord[] = {0, 2, 4, 7};
    std::array<int, 8> figure{};
    int last = 0;
    for (int quaver = 0; quaver < 8; ++quaver) {
        const bool isBeat = quaver % 2 == 0;
        // Out of 100: Calm gives 65 on the beat and 10 off it, Driving 105 and 50, so that its
        // beats are never rests.
        const unsigned chance = (isBeat ? 65 : 10) + 20 * unsigned(pace);
        // Off the beat the melody moves one step from the beat before: 0 to 1, 2 to 3, 4 to 3, 7
        // to 6.
        last = isBeat ? ofTheChord[dice() % 4] : last > 2 ? last - 1 : last + 1;
        figure[quaver] = quaver == 0 || dice() % 100 < chance ? last : -1;
    }
    return figure;
}

} // namespace

std::vector<float> compose(const Tune &tune, int seconds)
{
    constexpr int majorChords[] = {0, 4, 5, 3, 0, 5, 3, 4};
    constexpr int minorChords[] = {0, 5, 2, 6, 0, 5, 3, 4};
    const double quaverLength = seconds / 64.0;
    const Voice &lead = instruments[int(tune.instrument)];
    std::minstd_rand dice(tune.seed * 7919);
    const std::array<int, 8> figures[] = {inventFigure(dice, tune.pace), inventFigure(dice, tune.pace),
                                          inventFigure(dice, tune.pace)};

    Tape tape(seconds);
    for (int bar = 0; bar < 8; ++bar) {
        const int root = (tune.mode == Mode::Major ? majorChords : minorChords)[bar];
        // The remainder folds the chord into one octave above the key; its notes stand at -0.5, 0
        // and 0.5.
        for (const int degree : {0, 2, 4})
            tape.play(strings, bar * 8 * quaverLength, noteOf(tune, (root + degree) % 7), 0.22,
                      (degree - 2) / 4.0);
        for (int quaver = 0; quaver < 8; ++quaver) {
            const double time = (bar * 8 + quaver) * quaverLength;
            // The bars take figures 0, 1, 0, 2 and then the same again.
            if (const int degree = figures[bar % 4 == 3 ? 2 : bar % 2][quaver]; degree >= 0) {
                tape.play(lead, time, noteOf(tune, root + degree), 0.7, -0.2);
                tape.play(lead, time + 1.5 * quaverLength, noteOf(tune, root + degree), 0.12, 0.7);
            }
            // Once a bar for Calm, twice for Easy, four times for Driving. The note is folded into
            // 36 to 47.
            if (quaver % (8 >> int(tune.pace)) == 0)
                tape.play(bass, time, 36 + noteOf(tune, root) % 12, 0.6, 0);
            if (tune.pace == Pace::Driving)
                tape.play(quaver % 2 ? cymbal : drum, time, quaver % 2 ? 112 : 35, quaver % 2 ? 0.04 : 0.7,
                          0.1);
        }
    }
    return tape.atPeak(0.4f);
}

Tune translated(Tune tune)
{
    // Each call changes the instrument, so neighbouring tracks differ: Piano, Guitar, Marimba,
    // Guitar. Key, mode and pace stay, and with them the chords.
    tune.instrument = tune.instrument == Instrument::Guitar ? Instrument::Marimba : Instrument::Guitar;
    ++tune.seed;
    return tune;
}

} // namespace velmo::studio
