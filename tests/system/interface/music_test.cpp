// The sample music app on the running television.

#include "viewer.h"

#include <media.h>

namespace velmo::test {
namespace {

const QColor accent("#7CD0FF");

/// Where the app's parts show their focus, and where a cover shows its colour.
const QPoint firstKey(750, 145), menuAlbums(200, 145), firstSong(880, 57), playButton(736, 571);

// A colour on the screen tells where the app stands, since its focus does not appear in the steps
// that Viewer::walks can follow here.
testing::AssertionResult shows(const QPoint &place, const QColor &colour)
{
    return tv::waitForPixel(place.x(), place.y(), colour, 24);
}

// Sound may set in late, so it is polled for. This tells only that something is heard; silence is
// awaited with waitForTone(0) instead.
bool isHeard()
{
    return waitUntil([] { return !media::listen().isSilent(); });
}

TEST(Jukebox, LogsInPlaysAnAlbumAndRemembersTheLogin)
{
    Viewer::skipSetup();
    Program maker({"maker"});
    ASSERT_TRUE(maker.waitForOutput("ready"));
    Viewer viewer({"app://jukebox"});
    ASSERT_TRUE(shows(firstKey, accent));

    // Unlike Viewer::walks, this sends the keys without looking where the focus is in between, so
    // they depend on the exact layout of the login screen.
    tv::press("Down Down Select Down Right Right Select Left Left Select Up Up Right Right Select Up Select");
    tv::press("Down Down Down Down Down Down Down Down Select");
    ASSERT_TRUE(shows(menuAlbums, accent));
    ASSERT_TRUE(shows({450, 240}, QColor("#165A7A")));

    tv::press("Right Select");
    ASSERT_TRUE(shows(firstSong, accent));
    tv::press("Select");
    ASSERT_TRUE(shows(playButton, accent));
    EXPECT_TRUE(shows({380, 450}, QColor("#165A7A")));
    EXPECT_TRUE(isHeard());
    tv::press("PlayPause");
    EXPECT_TRUE(media::waitForTone(0));
    tv::press("Right Select");
    EXPECT_TRUE(isHeard());

    ASSERT_TRUE(viewer.walks({{"Home", "home/HomePage"}}));
    EXPECT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(viewer.walks({{"[Apps] Select", "apps/AppsPage"}, {"[Jukebox] Select", "OperaBrowserPage"}}));
    // The first start opened on firstKey. Landing on the albums without typing anything shows that
    // the login was kept.
    EXPECT_TRUE(shows(menuAlbums, accent));
}

} // namespace
} // namespace velmo::test
