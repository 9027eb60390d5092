#pragma once

/// Small films and songs for tests, and eyes and ears for them. CMakeLists.txt lists the files, and
/// make-film says what they show and play. The films last 12 seconds at 25 pictures a second.

#include "testing.h"

#include <QImage>

#include <vector>

namespace velmo::test::media {

/// "h264-aac.mp4" becomes its path in the box, which is read-only.
QString path(const QString &name);

/// Runs make-film, for what none of the ready files has, and answers the new file's path.
QString make(const QStringList &arguments, const QStringList &environment = {});

constexpr int firstTrackTone = 440;
constexpr int secondTrackTone = 880;

/// The film's time in milliseconds, as the picture that fills this area (else the image) tells it; -1 when
/// there is no such picture. It looks at the middle row, and at one in the upper third.
int timeShown(const QImage &image, QRect area = {});
/// The same for what the television shows now.
int timeOnScreen(const QRect &area = {});
/// Until the television shows a time from `earliest` to `latest`.
[[nodiscard]] testing::AssertionResult waitForTime(int earliest, int latest, const QRect &area = {});

/// What the television has played, at 48 kHz.
struct Sound {
    static constexpr int rate = 48000;
    /// From -1 to 1.
    std::vector<float> left;
    std::vector<float> right;
    /// When its first sample was heard.
    std::chrono::steady_clock::time_point start;

    /// From pairs of 16-bit samples.
    static Sound from(const QByteArray &pcm);

    bool isSilent() const;
    /// The strongest tone on the left, a multiple of 220 Hz; 0 in silence.
    int trackTone() const;
    /// The second of the film (modulo 20) that is heard most on the right; -1 in silence.
    int second() const;
    /// When each second of the film began.
    std::vector<std::chrono::steady_clock::time_point> beats() const;
};

/// The amplitude of one tone among the samples.
double strength(const std::vector<float> &samples, int hertz);

/// Records from its construction on; one at a time.
class Recorder {
public:
    Recorder();
    /// What has been played up to now.
    Sound soFar() const;
    Sound stop();

private:
    std::chrono::steady_clock::time_point m_start;
};

/// Records for a while, and runs the event loop meanwhile.
Sound listen(std::chrono::milliseconds time = 300ms);
/// Until this tone is the strongest on the left; 0 waits for silence.
[[nodiscard]] testing::AssertionResult waitForTone(int hertz);

} // namespace velmo::test::media
