/*
 * Drives the television with text commands through nexus::tvCommand() and reads back its state,
 * pixels and pictures. command() fails the test when a command is refused. pixel() answers an
 * invalid colour instead, so that waitForPixel() can keep asking until the colour fits or time
 * runs out.
 */
#include "television.h"

#include <nexus/tvcontrol.h>

// Stands in the global namespace, where QColor is, because GoogleTest finds it by
// argument-dependent lookup.
void PrintTo(const QColor &colour, std::ostream *out)
{
    *out << (colour.isValid() ? colour.name().toStdString() : "no colour");
}

namespace velmo::test {

namespace tv {

void command(const QString &line)
{
    const nexus::TvAnswer answer = nexus::tvCommand(line.toStdString());
    EXPECT_TRUE(answer.ok) << "tvctl " << line.toStdString() << ": " << answer.text;
}

void press(const QString &keys)
{
    command("key " + keys);
}

void hold(const QString &key, std::chrono::milliseconds time)
{
    command(QString("hold %1 %2").arg(key).arg(time.count()));
}

json::Value state(const QString &path)
{
    json::Value value;
    json::Reader().parse(nexus::tvCommand("state").text.c_str(), value);
    // Walks down step by step, where a step into an array is an index: "a.0.b" takes member a, its
    // first element, then b.
    for (const QString &step : path.split('.', Qt::SkipEmptyParts))
        value = value.isArray() ? value.get(step.toUInt()) : value.get(step);
    return value;
}

bool waitForState(const QString &path, const json::Value &value)
{
    // Both values are compared as written JSON.
    const json::FastWriter writer;
    return waitUntil([&] { return writer.write(state(path)) == writer.write(value); });
}

QImage screenshot()
{
    const nexus::TvPicture picture = nexus::tvScreenshot();
    const auto *bytes = reinterpret_cast<const uchar *>(picture.pixels.data());
    // The QImage only borrows the pixels of `picture`, which is gone on return, hence the deep
    // copy.
    return QImage(bytes, picture.width, picture.height, QImage::Format_RGB32).copy();
}

QColor pixel(int x, int y)
{
    const nexus::TvAnswer answer = nexus::tvCommand(qPrintable(QString("pixel %1 %2").arg(x).arg(y)));
    return answer.ok ? QColor(answer.text.c_str()) : QColor();
}

testing::AssertionResult waitForPixel(int x, int y, const QColor &colour, int tolerance)
{
    QColor seen;
    // Each of red, green and blue may be off by the tolerance: with 48, a wanted 255 accepts 207
    // and above.
    const auto near = [&](int a, int b) { return qAbs(a - b) <= tolerance; };
    const bool came = waitUntil([&] {
        seen = pixel(x, y);
        return seen.isValid() && near(seen.red(), colour.red()) && near(seen.green(), colour.green()) &&
               near(seen.blue(), colour.blue());
    });
    // Names the colour seen last, which tells a wrong picture from "no colour" at all.
    return testing::AssertionResult(came)
           << "the pixel at " << x << ", " << y << " is " << testing::PrintToString(seen);
}

} // namespace tv

Server::Server(const QStringList &options, const QStringList &environment)
    : Program(QStringList{"server", "-nod"} + options, environment)
{
    // Returns once the line is printed, so that a test can send requests straight after
    // construction.
    EXPECT_TRUE(waitForOutput("Server ready")) << "server did not become ready";
}

} // namespace velmo::test
