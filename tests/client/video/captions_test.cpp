/*
 * Splices closed-caption bytes into the pictures of a small MPEG-2 film, plays it and checks both
 * the text that the caption player decodes and the colours that reach the television's screen. One
 * helper builds the stream and another looks for the caption background in a screenshot; the tests
 * then drive the caption player directly or hand it to the player manager. Each test ends by
 * checking that plane 1 is not held.
 */
#include "playertest.h"

#include "livetv/livetv.h"
#include "settings/localsettings.h"
#include "video/captions/dccplayer.h"

#include <support/logcapture.h>

namespace velmo::test {
namespace {

class Captions : public PlayerTest {
protected:
    /// A film whose pictures carry these triplets in turn, over and over.
    static QString filmWith(const QList<QByteArray> &triplets)
    {
        const QByteArray firstSlice("\0\0\1\1", 4);
        QByteArray video =
            readFile(media::make({"/tmp/plain.m2v", "60", "64x48@10", "0", "-c:v", "mpeg2video"}));
        // The user data has to stand before the picture's first slice. The jump past both the
        // insertion and the slice code keeps the search from finding the same slice again, which
        // would never end.
        for (int at = 0, picture = 0; (at = video.indexOf(firstSlice, at)) >= 0; ++picture) {
            const QByteArray &own = triplets[picture % triplets.size()];
            // The low five bits of the flags byte count the three-byte triplets: nine of them give
            // 0xC0 | 9 = 0xC9, and a picture can carry 31 at most.
            const QByteArray userData =
                QByteArray("\0\0\1\xB2GA94\3", 9) + char(0xC0 | own.size() / 3) + '\xFF' + own + '\xFF';
            video.insert(at, userData);
            at += userData.size() + firstSlice.size();
        }
        writeFile("/tmp/captioned.m2v", video);
        EXPECT_EQ(run({"ffmpeg", "-fflags", "+genpts", "-i", "/tmp/captioned.m2v", "-c", "copy",
                       "/tmp/captioned.ts"})
                      .status,
                  0);
        return "/tmp/captioned.ts";
    }

    /// Of an orange that none of the film's colours comes near.
    static bool showsOrange()
    {
        const QImage screen = tv::screenshot();
        int count = 0;
        for (int y = 0; y < screen.height(); y += 2) {
            const auto *line = reinterpret_cast<const QRgb *>(screen.constScanLine(y));
            count += int(std::count_if(line, line + screen.width(),
                                       [](QRgb pixel) { return QColor(pixel) == QColor(255, 170, 0); }));
        }
        return count > 200;
    }

    LocalSettings &settings = *client().localSettings();
    std::unique_ptr<DCCPlayer> captions = std::make_unique<DCCPlayer>(settings);
};

TEST_F(Captions, Cea708TakesOverAndIsDrawnAsTheViewerWishes)
{
    // Beside CEA-608's padding: a window, a pen with an orange background, and "Hi" in two colours by turns.
    const QByteArray packet =
        QByteArray::fromHex("fc8080 ff082e fe9820 fe4010 fe0009 fe0091 fe3f38 fe000c fe4869");
    // In the pen's background byte 0x38, red, green and blue have two bits each: 3, 2 and 0, which
    // times 85 gives the orange (255, 170, 0).
    ASSERT_TRUE(open(filmWith({packet, QByteArray(packet).replace('\x3F', '\x3E')})));
    captions->start();
    // The setting itself can't be switched on.
    emit settings.enableLiveTVCCChanged(true);
    EXPECT_TRUE(waitUntil([&] { return captions->text() == "Hi"; }));
    EXPECT_TRUE(waitUntil(showsOrange));

    settings.setBackgroundColorCC("black");
    EXPECT_TRUE(waitUntil(std::not_fn(showsOrange)));
    settings.setBackgroundColorCC("default");
    EXPECT_TRUE(waitUntil(showsOrange));
    emit settings.enableLiveTVCCChanged(false);
    EXPECT_TRUE(waitUntil(std::not_fn(showsOrange)));

    // The packet's only block is addressed to service 1, so service 2 has nothing to show.
    settings.setService708CC(2);
    EXPECT_TRUE(waitUntil([&] { return captions->text().isEmpty(); }));
    captions->stop();
    EXPECT_TRUE(tv::waitForState("planes.1.held", false));
}

TEST_F(Captions, Cea608StaysBesideThePaddingOfCea708AndFollowsTheManager)
{
    QList<QByteArray> pictures;
    for (const char *pair : {"9420", "94ae", "9470", "c8e9", "942f"}) // Pop-on "Hi".
        pictures << QByteArray::fromHex(QByteArray("fc") + pair + "fa0000");
    // Taken before the move, which leaves captions null while the manager holds the object.
    const DCCPlayer &shown = *captions;
    player.setCaptionPlayer(std::move(captions));
    MediaItem item;
    item.setUrl(QUrl(filmWith(pictures)));
    item.setZuvadAR(true);
    ASSERT_TRUE(open(item));
    EXPECT_TRUE(waitUntil([&] { return shown.text() == "Hi"; }));
    player.stop();
    EXPECT_TRUE(tv::waitForState("planes.1.held", false));
}

TEST_F(Captions, WithoutADecoderItDoesNotStart)
{
    const LogCapture log;
    captions->start();
    EXPECT_TRUE(log.contains("error starting video data capture"));
    EXPECT_EQ(tv::state("planes.1.held"), json::Value(false));
}

} // namespace
} // namespace velmo::test
