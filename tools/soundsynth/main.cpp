/// soundsynth OUT.wav HERTZ MILLISECONDS: makes an interface sound, a soft wooden tap of that pitch
/// and length, as 16-bit stereo at 44100 Hz.

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <iostream>

namespace {

constexpr int sampleRate = 44100;
constexpr int frameBytes = 4;

/// The modes of a struck bar: the higher ones are fainter and die sooner.
constexpr struct {
    double ratio, level, decay;
} partials[] = {{0.5, 0.05, 9}, {1, 0.16, 7}, {2.76, 0.035, 16}, {5.4, 0.01, 30}};

double sampleAt(double seconds, double hertz, double length)
{
    constexpr double attack = 0.002; // Seconds; a steeper start would click.
    const double part = seconds / length;
    double sum = 0;
    for (const auto &[ratio, level, decay] : partials)
        sum += level * std::exp(-decay * part) * std::sin(2 * M_PI * hertz * ratio * seconds);
    return sum * std::fmin(seconds / attack, 1) * (1 - part);
}

void put(std::ostream &out, std::uint32_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i)
        out.put(char(value >> 8 * i));
}

void putHeader(std::ostream &out, int frames)
{
    out << "RIFF";
    put(out, 36 + frames * frameBytes, 4);
    out << "WAVEfmt ";
    put(out, 16, 4); // Size of this chunk
    put(out, 1, 2);  // PCM
    put(out, 2, 2);  // Channels
    put(out, sampleRate, 4);
    put(out, sampleRate * frameBytes, 4);
    put(out, frameBytes, 2);
    put(out, 16, 2); // Bits
    out << "data";
    put(out, frames * frameBytes, 4);
}

} // namespace

int main(int argc, char **argv)
{
    const double hertz = argc == 4 ? std::atof(argv[2]) : 0;
    const double length = argc == 4 ? std::atof(argv[3]) / 1000 : 0;
    if (hertz <= 0 || length <= 0) {
        std::cerr << "usage: soundsynth OUT.wav HERTZ MILLISECONDS\n";
        return 2;
    }
    const int frames = int(length * sampleRate);
    std::ofstream out(argv[1], std::ios::binary);
    putHeader(out, frames);
    for (int i = 0; i < frames; ++i) {
        const auto sample =
            std::uint16_t(std::lround(32767 * sampleAt(double(i) / sampleRate, hertz, length)));
        put(out, sample, 2);
        put(out, sample, 2);
    }
    if (!out.flush()) {
        std::cerr << "soundsynth: cannot write " << argv[1] << '\n';
        return 1;
    }
    return 0;
}
