/*
 * Reads back what the television shows and plays, so that tests can compare it with a film whose
 * picture and sound carry their own time. Pictures are decoded from colour bars and a row of
 * binary cells. Sound is recorded to a WAV file, split into two channels and searched for known
 * tones: the left one tells the track, the right one gives a second and beats. The waiting
 * functions repeat such readings until one fits or patience runs out.
 */
#include "media.h"

#include "television.h"

#include <nexus/tvcontrol.h>

#include <QFileInfo>

#include <cmath>
#include <complex>

namespace velmo::test::media {

namespace {

// Recorders share this one file, so a test can use just one at a time.
constexpr char recordingPath[] = "/tmp/heard.wav";
constexpr int wavHeaderSize = 44;
constexpr double faint = 0.01;

/// Which of `count` evenly spaced tones is the strongest; -1 when all are faint.
int strongest(const std::vector<float> &samples, int lowest, int step, int count)
{
    int best = -1;
    // Starting at the limit rather than at 0 is what makes faint tones lose.
    double bestStrength = faint;
    for (int i = 0; i < count; ++i) {
        if (const double each = strength(samples, lowest + i * step); each > bestStrength) {
            best = i;
            bestStrength = each;
        }
    }
    return best;
}

} // namespace

QString path(const QString &name)
{
    return "/opt/velmo/tests/media/" + name;
}

QString make(const QStringList &arguments, const QStringList &environment)
{
    Program maker(QStringList(path("make-film")) + arguments, environment);
    EXPECT_EQ(maker.waitForExit(10min), 0) << qPrintable(maker.output());
    // The list must not be empty, since its first member is the answer.
    return arguments.first();
}

// Answers milliseconds, or -1 when the area lies outside the image or does not show the pattern. A
// null area means the whole image.
int timeShown(const QImage &image, QRect area)
{
    constexpr int bars = 8;
    constexpr int bits = 16;
    if (area.isNull())
        area = image.rect();
    if (image.isNull() || !image.rect().contains(area))
        return -1;
    // Samples the middle of a cell, away from blurred edges. With a width of 1920 and 8 cells,
    // cell 0 is read at 1920 * 1 / 16 = 120. The height is given in sixths: 1 for the bars, 3 for
    // the bits.
    const auto cell = [&](int index, int count, int sixth) {
        return image.pixel(area.x() + area.width() * (2 * index + 1) / (2 * count),
                           area.y() + area.height() * sixth / 6);
    };
    const auto isOn = [](int value) { return int(value >= 128); };

    for (int bar = 0; bar < bars; ++bar) {
        const QRgb colour = cell(bar, bars, 1);
        // Each bar's number is its colour, with red as 4, green as 2 and blue as 1, so bar 5 must
        // be red and blue. A black picture fails at bar 1.
        if (isOn(qRed(colour)) * 4 + isOn(qGreen(colour)) * 2 + isOn(qBlue(colour)) != bar)
            return -1;
    }
    int hundredths = 0;
    // The highest bit stands on the left. Cells that read 11111010 at the right end, with the rest
    // dark, make 250 hundredths, which is 2500 ms.
    for (int bit = 0; bit < bits; ++bit)
        hundredths = 2 * hundredths + isOn(qGray(cell(bit, bits, 3)));
    return 10 * hundredths;
}

int timeOnScreen(const QRect &area)
{
    return timeShown(tv::screenshot(), area);
}

testing::AssertionResult waitForTime(int earliest, int latest, const QRect &area)
{
    // Kept outside the condition so that a failure can tell the last reading.
    int time = -1;
    if (waitUntil([&] { return (time = timeOnScreen(area)) >= earliest && time <= latest; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the screen shows " << time << " ms";
}

/// The mean over stretches of 50 ms, so that a gap or a jump in the tone does not cancel it.
double strength(const std::vector<float> &samples, int hertz)
{
    constexpr size_t stretch = Sound::rate / 20;
    // Each step turns the sum by one sample's angle at this frequency. A tone of that frequency
    // adds up, while others largely cancel. In 50 ms, multiples of 20 Hz complete whole periods,
    // as 220 Hz does with 11, so the tones searched for here do not disturb each other.
    const std::complex<double> turn = std::polar(1.0, 2 * M_PI * hertz / Sound::rate);
    const size_t stretches = samples.size() / stretch;
    double total = 0;
    for (size_t first = 0; first < stretches * stretch; first += stretch) {
        std::complex<double> sum;
        for (size_t i = first; i < first + stretch; ++i)
            sum = sum * turn + double(samples[i]);
        // Twice the mean gives the amplitude of a sine, whatever its phase.
        total += 2 * std::abs(sum) / stretch;
    }
    // Less than one stretch of sound counts as silence, and a remainder after the last whole
    // stretch is ignored.
    return stretches ? total / double(stretches) : 0;
}

Sound Sound::from(const QByteArray &pcm)
{
    const auto *samples = reinterpret_cast<const int16_t *>(pcm.constData());
    Sound sound;
    // A frame is 4 bytes, 16 bits for the left and then the right channel. Samples are scaled to
    // the range from -1 to 1, so 16384 becomes 0.5.
    for (int i = 0; i < pcm.size() / 4; ++i) {
        sound.left.push_back(float(samples[2 * i]) / 32768);
        sound.right.push_back(float(samples[2 * i + 1]) / 32768);
    }
    return sound;
}

bool Sound::isSilent() const
{
    const auto isFaint = [](float sample) { return std::abs(sample) < faint; };
    return std::all_of(left.begin(), left.end(), isFaint) && std::all_of(right.begin(), right.end(), isFaint);
}

int Sound::trackTone() const
{
    // Tones from 220 to 1760 Hz in steps of 220. Silence gives index -1 and thus 0 Hz.
    return 220 * (1 + strongest(left, 220, 220, 8));
}

int Sound::second() const
{
    // The index is the answer: 1000 Hz gives 0, 1700 Hz gives 7, and silence gives -1.
    return strongest(right, 1000, 100, 20);
}

// A beat is the first loud sample after more than a quarter of a second of quiet. The zero
// crossings of a tone are far shorter than that, and sound that is loud from its first sample has
// no beat there.
std::vector<std::chrono::steady_clock::time_point> Sound::beats() const
{
    constexpr size_t pause = rate / 4;
    std::vector<std::chrono::steady_clock::time_point> times;
    size_t quiet = 0;
    for (size_t i = 0; i < right.size(); ++i) {
        if (std::abs(right[i]) < 0.15)
            ++quiet;
        else if (std::exchange(quiet, 0) > pause)
            times.push_back(start + std::chrono::microseconds(1s) * int64_t(i) / rate);
    }
    return times;
}

Recorder::Recorder()
{
    const nexus::TvAnswer answer = nexus::tvCommand(std::string("record ") + recordingPath);
    EXPECT_TRUE(answer.ok) << answer.text;
    // The answer's number is taken as microseconds and gives beats() its origin on the steady
    // clock.
    m_start += std::chrono::microseconds(std::atoll(answer.text.c_str()));
}

Sound Recorder::soFar() const
{
    // The header is skipped unread, so this also works while the recording still grows.
    Sound sound = Sound::from(readFile(recordingPath).mid(wavHeaderSize));
    sound.start = m_start;
    return sound;
}

Sound Recorder::stop()
{
    tv::command("record off");
    return soFar();
}

Sound listen(std::chrono::milliseconds time)
{
    Recorder recorder;
    // Waits for the bytes of that much sound, not for the clock, so a recording that starts late
    // is not cut short.
    const qint64 size = wavHeaderSize + 4 * Sound::rate * time.count() / 1000;
    EXPECT_TRUE(waitUntil([=] { return QFileInfo(recordingPath).size() >= size; }, time + patience));
    return recorder.stop();
}

testing::AssertionResult waitForTone(int hertz)
{
    int tone = -1;
    // Each try records afresh. As silence reads as 0 Hz, waiting for 0 waits for silence.
    if (waitUntil([&] { return (tone = listen(100ms).trackTone()) == hertz; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the tone is " << tone << " Hz";
}

} // namespace velmo::test::media
