#pragma once

#include <support/program.h>

#include <kvtree/json.h>

#include <QColor>
#include <QImage>

void PrintTo(const QColor &colour, std::ostream *out);

namespace velmo::test {

/// The viewer's side of the box: remote control, screen and cables, as tvctl has them. The functions work
/// with whichever process hosts the board.
namespace tv {

/// Any of the board's commands that `tvctl help` lists, such as "hdmi off". A refusal fails the test.
void command(const QString &line);
/// One key or several: "Up", "Down Down Select".
void press(const QString &keys);
/// Returns at once, while the key stays down.
void hold(const QString &key, std::chrono::milliseconds time);

/// What `tvctl state` prints, or the part of it at a path such as "hdmi.connected" or "planes.0.held".
/// Null while no board answers.
json::Value state(const QString &path = {});
/// Until that part of the state is this value.
[[nodiscard]] bool waitForState(const QString &path, const json::Value &value);

/// A null image while no board answers.
QImage screenshot();
/// Invalid outside the picture.
QColor pixel(int x, int y);
/// Until the pixel has the colour, give or take the tolerance in each channel.
[[nodiscard]] testing::AssertionResult waitForPixel(int x, int y, const QColor &colour, int tolerance = 2);

} // namespace tv

/// `server` in the foreground, ready when the constructor returns.
class Server : public Program {
public:
    /// The environment may hold "BOARD_SETUP=hdmi off".
    explicit Server(const QStringList &options = {}, const QStringList &environment = {});
};

} // namespace velmo::test
