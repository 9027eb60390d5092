/// studio SCENE 720p|480i|480i-4:3 SOUND-TRACKS LOGO FILE.ts: paints and composes a film for the default air,
/// whose end runs into its beginning, and has ffmpeg encode it as a broadcaster would.

#include "music.h"
#include "scenes.h"

#include <libyuv/convert.h>

#include <QGuiApplication>
#include <QProcess>
#include <QTemporaryFile>

#include <deque>
#include <iostream>

using namespace velmo::studio;

namespace {

/// Whole numbers of pictures, of groups of pictures and of AC-3 frames fit into it.
constexpr int seconds = 16;
// The 480 pictures of a film make 32 groups of the 15 that encoderArguments() asks for. A new rate
// or length has to keep that division whole.
constexpr int frameRate = 30;

struct Format {
    QSize size;
    bool interlaced;
    /// How much of the stage's width it shows.
    int stageWidth;
};

const std::map<QString, Format> formats = {{"720p", {{1280, 720}, false, 1280}},
                                           {"480i", {{704, 480}, true, 1280}},
                                           {"480i-4:3", {{704, 480}, true, 960}}};

struct Production {
    Scene scene;
    Tune tune;
};

const std::map<QString, Production> productions = {
    {"globe", {globe, {62, Mode::Major, Instrument::Marimba, Pace::Driving, 4}}},
    {"weather", {weather, {65, Mode::Major, Instrument::Piano, Pace::Easy, 11}}},
    {"city", {city, {57, Mode::Minor, Instrument::Piano, Pace::Easy, 23}}},
    {"reef", {reef, {63, Mode::Major, Instrument::Bell, Pace::Calm, 7}}},
    {"balloons", {balloons, {72, Mode::Major, Instrument::Marimba, Pace::Easy, 5}}},
    {"orbits", {orbits, {59, Mode::Minor, Instrument::Bell, Pace::Calm, 19}}},
    {"railway", {railway, {55, Mode::Major, Instrument::Guitar, Pace::Easy, 2}}},
    {"pitch", {pitch, {60, Mode::Major, Instrument::Piano, Pace::Driving, 31}}},
    {"campfire", {campfire, {52, Mode::Major, Instrument::Guitar, Pace::Calm, 13}}},
    {"regatta", {regatta, {64, Mode::Minor, Instrument::Guitar, Pace::Driving, 8}}},
    {"record", {record, {58, Mode::Minor, Instrument::Marimba, Pace::Driving, 17}}},
};

/// Paints on every `step`th line of the frame, from line `first` on.
void paintLines(QImage &frame, const Format &format, int first, int step,
                const std::function<void(Stage &)> &paint)
{
    QImage lines(frame.scanLine(first), frame.width(), frame.height() / step, frame.bytesPerLine() * step,
                 frame.format());
    Stage stage(&lines);
    stage.translate(0, step == 1 ? 0 : 0.25 - 0.5 * first);
    stage.scale(double(lines.width()) / format.stageWidth, lines.height() / Stage::height);
    // For 4:3 this is -160, which cuts 160 off either side of the stage.
    stage.translate((format.stageWidth - Stage::width) / 2, 0);
    paint(stage);
}

QStringList encoderArguments(const Format &format, const std::deque<QTemporaryFile> &sounds,
                             const QString &file)
{
    QStringList arguments = QString("-loglevel error -y -f rawvideo -pix_fmt yuv420p -s %1x%2 -r %3 -i -")
                                .arg(format.size.width())
                                .arg(format.size.height())
                                .arg(frameRate)
                                .split(' ');
    // ffmpeg applies options to the input that follows them, so each sound needs its format anew.
    for (const QTemporaryFile &sound : sounds)
        arguments << QString("-f f32le -ac 2 -ar %1 -i").arg(sampleRate).split(' ') << sound.fileName();
    // Input 0 is the picture, hence the `<=`. Without the maps ffmpeg would keep just one of the
    // sounds.
    for (size_t input = 0; input <= sounds.size(); ++input)
        arguments << "-map" << QString::number(input);
    // The huge threshold keeps scene changes from starting groups of their own. `-top 1` agrees
    // with film(), where the upper lines show the earlier moment.
    arguments << QString(
                     "-threads 1 -c:v mpeg2video -q:v 3 -g 15 -bf 2 -sc_threshold 1000000000 -flags +cgop%1 "
                     "-maxrate 15M -bufsize 1792k -aspect %2:720 -colorspace smpte170m -c:a ac3 -b:a 192k "
                     "-muxdelay 0.1 -pcr_period 20 -f mpegts")
                     .arg(format.interlaced ? "+ildct -top 1" : "")
                     .arg(format.stageWidth)
                     .split(' ');
    return arguments << file;
}

void film(const Scene &scene, const Format &format, const QString &logo, QProcess &encoder)
{
    const int fields = format.interlaced ? 2 : 1;
    QImage set(format.size, QImage::Format_RGB32);
    set.fill(Qt::black);
    paintLines(set, format, 0, 1, scene.set);

    const int width = set.width();
    const int area = width * set.height();
    // A full plane of brightness, then two quarter planes of colour: 704x480 takes 337920 + 84480
    // + 84480 bytes.
    QByteArray yuv(area * 3 / 2, 0);
    auto *planes = reinterpret_cast<uint8_t *>(yuv.data());
    // Stops early if ffmpeg has quit, whose exit code main() then passes on.
    for (int number = 0; number < seconds * frameRate && encoder.state() == QProcess::Running; ++number) {
        QImage frame = set.copy();
        for (int field = 0; field < fields; ++field) {
            paintLines(frame, format, field, fields, [&](Stage &stage) {
                // The second field is half a picture later. The phase ends at 479.5/480 at most,
                // as 1 would show the first picture again.
                stage.phase = (number + 0.5 * field) / (seconds * frameRate);
                scene.action(stage);
                stage.label({(Stage::width + format.stageWidth) / 2 - 150, 62}, 30, logo, "#b0ffffff");
            });
        }
        libyuv::ARGBToI420(frame.constBits(), frame.bytesPerLine(), planes, width, planes + area, width / 2,
                           planes + area * 5 / 4, width / 2, width, set.height());
        encoder.write(yuv);
        // write() only queues, and no event loop runs to empty the queue. Waiting here holds no
        // more than one picture in memory; a failed wait ends the loop.
        while (encoder.bytesToWrite() > 0 && encoder.waitForBytesWritten(-1)) {
        }
    }
}

} // namespace

int main(int argc, char **argv)
{
    // Has to precede the application, which picks its platform when constructed. Offscreen, it
    // needs no display, yet label() still gets its fonts.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "*.warning=false");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (argc != 6 || !productions.count(arguments[1]) || !formats.count(arguments[2])) {
        std::cerr << "usage: studio SCENE 720p|480i|480i-4:3 SOUND-TRACKS LOGO FILE.ts\n";
        return 2;
    }
    const Production &production = productions.at(arguments[1]);
    const Format &format = formats.at(arguments[2]);

    // The files are deleted with this deque, so it has to outlive ffmpeg's run. With 0 tracks the
    // film is silent.
    std::deque<QTemporaryFile> sounds(arguments[3].toInt());
    Tune tune = production.tune;
    for (QTemporaryFile &sound : sounds) {
        const std::vector<float> samples = compose(tune, seconds);
        if (!sound.open() ||
            sound.write(reinterpret_cast<const char *>(samples.data()), samples.size() * sizeof(float)) < 0) {
            std::cerr << "studio: cannot write the sound: " << qPrintable(sound.errorString()) << '\n';
            return 1;
        }
        // Flushes the samples for ffmpeg to read; the file itself stays until the object goes.
        sound.close();
        tune = translated(tune);
    }

    QProcess encoder;
    encoder.setProcessChannelMode(QProcess::ForwardedChannels);
    encoder.start("ffmpeg", encoderArguments(format, sounds, arguments[5]));
    if (!encoder.waitForStarted(-1)) {
        std::cerr << "studio: cannot run ffmpeg\n";
        return 1;
    }
    film(production.scene, format, arguments[4], encoder);
    // The end of its input tells ffmpeg that the film is over; without it the wait below would not
    // end.
    encoder.closeWriteChannel();
    encoder.waitForFinished(-1);
    return encoder.exitStatus() == QProcess::NormalExit ? encoder.exitCode() : 1;
}
