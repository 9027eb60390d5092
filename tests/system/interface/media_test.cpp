// The media page, the player and the photos, worked with the remote control.

#include "viewer.h"

#include <media.h>
#include <phone/phone.h>

#include <QDir>

namespace velmo::test {
namespace {

const QString mediaPage = "media/MediaPage";
const QString player = "player/PlayerPage";

// Skips the set-up and leaves the viewer to the tests, which put their files on the stick first.
class Media : public testing::Test {
protected:
    Media() { Viewer::skipSetup(); }

    // Stores a sample film or song under a name of the test's choosing. The folder is listed by
    // name, so the names set the order of playing.
    static void put(const QString &name, const QString &film)
    {
        writeFile("/media/stick/" + name, readFile(media::path(film)));
    }

    // The suffix of the name decides the format. With PNG, which is lossless, the colour can be
    // compared exactly.
    static void putPhoto(const QString &name, const QColor &colour)
    {
        QImage photo(160, 90, QImage::Format_RGB32);
        photo.fill(colour);
        // QImage::save doesn't create folders, so the path has to exist first.
        ASSERT_TRUE(QDir().mkpath("/media/stick") && photo.save("/media/stick/" + name));
    }
};

// Counts the pixels that meet a condition, which tells whether text or a sign is showing without
// comparing whole pictures. It goes line by line, as lines may be padded, and reads each pixel as
// 32 bits, so the image must have such a format.
int pixelsOf(const QImage &image, const std::function<bool(QRgb)> &counts)
{
    int sum = 0;
    for (int y = 0; y < image.height(); ++y) {
        const auto *line = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        sum += int(std::count_if(line, line + image.width(), counts));
    }
    return sum;
}

TEST_F(Media, AFilmOpensSeeksChangesItsTrackAndStops)
{
    put("50% #1?.mp4", "h264-aac.mp4");
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", player}}));
    ASSERT_TRUE(media::waitForTime(0, 9000));

    // Paused first, so that the position doesn't run on between a jump and its check. The single
    // Right must stay before the end at 12 seconds, and the two Lefts must stop at the beginning.
    tv::press("PlayPause Right");
    ASSERT_TRUE(media::waitForTime(10000, 11999));
    tv::press("Left Left");
    ASSERT_TRUE(media::waitForTime(0, 200));

    // The film is still paused from the jumps, so PlayPause is needed before the second track can
    // be heard.
    ASSERT_TRUE(viewer.walks({{"Down [speech] Select", "Picker"}, {"Down Select PlayPause", player}}));
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    ASSERT_TRUE(viewer.walks({{"Down [stop] Select", mediaPage}}));
    EXPECT_TRUE(media::waitForTone(0));
}

TEST_F(Media, BackKeepsTheFilmAndItsPlaceAndTheListFollowsThePlaylist)
{
    put("1.mp4", "short.mp4");
    put("2.mp4", "h264-aac.mp4");
    // The single byte E9 is é in Latin-1 but no valid UTF-8. A QString can't carry such a name to
    // the file system, so the file is written first and renamed with raw bytes.
    ASSERT_EQ(rename("/media/stick/2.mp4", "/media/stick/latin\xe9.mp4"), 0);
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", player}}));
    ASSERT_TRUE(media::waitForTime(5000, 9000));

    // Paused, the controls stay until Back clears them.
    ASSERT_TRUE(viewer.walks({{"PlayPause Back", player}, {"Back", mediaPage}, {"Select", player}}));
    EXPECT_TRUE(media::waitForTime(5000, 11999));
    EXPECT_TRUE(viewer.walks({{"Back Back [1] [latiné]", mediaPage}}));
}

TEST_F(Media, ATitleThatCannotBePlayedIsPassedOverAndExplainedToTheViewerWhoChoseIt)
{
    put("1.mp4", "short.mp4");
    media::make({"/media/stick/2.mkv", "600", "64x36@1", "1", "-c:v", "ffv1", "-c:a", "ac3"});
    // A film by its name alone: the content is 5000 times the same letter.
    writeFile("/media/stick/3.mp4", QByteArray(5000, 'x'));
    put("4.mp4", "h264-aac.mp4");
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", player}}));
    ASSERT_TRUE(media::waitForTime(1500, 11999));

    // In the playlist the broken titles were skipped without a word. Chosen by the viewer, the
    // same file has to bring up an error, from which the next playable film can be reached.
    ASSERT_TRUE(
        viewer.walks({{"PlayPause Back Back [3] Select", "PlaybackError"}, {"Right Select", player}}));
    EXPECT_TRUE(media::waitForTime(0, 11999));
}

TEST_F(Media, ASongThatCanBeReadOnlyInPartIsLeftForTheNext)
{
    put("1.mp3", "short.mp3");
    put("torn.wav", "song.wav");
    put("whole.m4a", "song.m4a");
    // Put in front of what is preloaded already, so that both take effect. It has to be set before
    // the viewer starts.
    qputenv("LD_PRELOAD", "/opt/velmo/tests/libtornfile.so " + qgetenv("LD_PRELOAD"));
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", player}}));
    EXPECT_TRUE(waitUntil([] { return media::listen(100ms).second() == 4; }));
}

TEST_F(Media, AFilmWhosePictureCannotBeDecodedSaysSo)
{
    Viewer viewer({media::make({"/tmp/a.mkv", "12", "64x36@1", "1", "-c:v", "ffv1", "-c:a", "ac3"})});
    ASSERT_TRUE(viewer.sees(player));
    const auto white = [](QRgb pixel) { return qRed(pixel) > 200 && qGreen(pixel) > 200; };
    // The area holds 28,000 pixels. More than 300 bright ones are taken as a line of text, as the
    // picture itself can't be shown. The sound has to go on below.
    EXPECT_TRUE(waitUntil([&] { return pixelsOf(tv::screenshot().copy(440, 40, 400, 70), white) > 300; }));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Media, MusicGoesOnBehindTheMenus)
{
    put("song.mp3", "song.mp3");
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", player}, {"Back", mediaPage}, {"Home", "home/HomePage"}}));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    // The song must still be at hand on the home screen, so that the player can be opened again
    // from there.
    EXPECT_TRUE(viewer.walks({{"Up Select", player}}));
}

TEST_F(Media, AFilmStartedFromOutsideComesToTheFrontAndLeavesAtItsEnd)
{
    Viewer viewer({media::path("4x3.ts")});
    // No key is pressed from here on: the film has to come to the front by itself and, once it
    // ends, leave the home screen showing.
    ASSERT_TRUE(viewer.sees(player));
    EXPECT_TRUE(viewer.sees("home/HomePage"));
}

TEST_F(Media, PhotosAreLeafedThrough)
{
    // "%25" is an escaped percent sign. If the name were decoded once too often, it would become
    // "50%" and the file would not be found.
    putPhoto("a 50%25 #?.png", Qt::red);
    putPhoto("b.png", Qt::green);
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Select", "media/PicturePage"}}));
    EXPECT_TRUE(tv::waitForPixel(640, 200, Qt::red));
    tv::press("Right");
    EXPECT_TRUE(tv::waitForPixel(640, 200, Qt::green));

    // The photo's file disappears while it is showing, as when a stick is pulled out, and the page
    // must close by itself.
    QDir("/media/stick").removeRecursively();
    EXPECT_TRUE(viewer.sees(mediaPage));
}

TEST_F(Media, AShortcutLeadsIntoAFolderOfTenThousandFiles)
{
    for (int i = 0; i < 10000; ++i)
        writeFile(QString("/media/stick/many/%1.mp4").arg(i), {});
    putPhoto("many/10.png", Qt::red); // The fourth, after 0, 1 and 10.mp4.
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    ASSERT_TRUE(viewer.walks({{"Info", "Picker"}, {"Select", mediaPage}}));
    // The shortcut has to be stored before the keys below go looking for it.
    ASSERT_TRUE(waitForSetting("settings2.json", "shortcuts.many.path", "/media/stick/many"));

    // The arrows come while the folder is being read, and count all the same.
    tv::press("Left Down Select Down Down Down");
    // The 10,000 films and the photo make 10,001 entries. Three Downs from the first lead to the
    // fourth, so the picture page opens just if none of the early keys was lost.
    ASSERT_TRUE(viewer.client().waitForOutput("listed 10001 entries at depth 1"));
    ASSERT_TRUE(viewer.walks({{"Select", "media/PicturePage"}, {"Back", mediaPage}}));
    EXPECT_TRUE(viewer.walks({{"Down Down Back Back", "home/HomePage"}}));
}

TEST_F(Media, MarkupInANameIsShownAsText)
{
    // As markup, the name would be a few red letters; as text, it is a long white line.
    writeFile("/media/stick/<b><b><b><b><b><b><b><b><b><b><font color=red>MM.mp4", {});
    Viewer viewer;
    ASSERT_TRUE(viewer.opensStick());
    const auto white = [](QRgb pixel) { return qRed(pixel) > 200 && qGreen(pixel) > 200; };
    EXPECT_TRUE(waitUntil([&] { return pixelsOf(tv::screenshot().copy(700, 155, 200, 35), white) > 100; }));

    // The film is empty and can't be played, which brings the same name into the error dialog, a
    // second place where markup could take effect.
    ASSERT_TRUE(viewer.walks({{"Select", "PlaybackError"}}));
    EXPECT_TRUE(waitUntil([&] { return pixelsOf(tv::screenshot().copy(340, 280, 100, 100), white) > 100; }));
    // Looks at the whole screen, since letters coloured by the markup could appear anywhere on it.
    EXPECT_EQ(pixelsOf(tv::screenshot(), [](QRgb pixel) { return qRed(pixel) > 200 && qGreen(pixel) < 60; }),
              0);
}

TEST_F(Media, AFileThatFailsAtOnceIsNamed)
{
    Viewer viewer;
    ASSERT_TRUE(viewer.sees("home/HomePage"));
    // No such file has been put on the stick, so the playback fails right away.
    Phone().call("playFile", R"(["/media/stick/A name that is long enough to fill the line.mp4"])");
    ASSERT_TRUE(viewer.sees("PlaybackError"));
    // Once the warning's sign has its full colour, the home screen's texts no longer shine through.
    const auto yellow = [](QRgb pixel) {
        return qRed(pixel) > 245 && qGreen(pixel) > 190 && qBlue(pixel) < 110;
    };
    ASSERT_TRUE(waitUntil([&] { return pixelsOf(tv::screenshot().copy(590, 180, 100, 150), yellow) > 100; }));
    const auto white = [](QRgb pixel) { return qRed(pixel) > 200 && qGreen(pixel) > 200; };
    // Needs no further waiting, because the dialog is known to be fully visible by now.
    EXPECT_GT(pixelsOf(tv::screenshot().copy(340, 280, 100, 100), white), 100);
}

} // namespace
} // namespace velmo::test
