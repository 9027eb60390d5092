#include "local/localsource.h"
#include "video/playlist.h"

#include <support/testing.h>

#include <QCoreApplication>

#include <set>

using namespace velmo;

namespace {

void fill(Playlist &playlist, const QStringList &virtualUrls)
{
    for (const QString &virtualUrl : virtualUrls) {
        const LocalSourcePtr source = LocalSource::create();
        source->virtualUrl = virtualUrl;
        playlist.append(source.get());
    }
}

void deleteWhatWasLetGo()
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

} // namespace

TEST(Playlist, StepsByItsRepeatMode)
{
    const struct {
        Playlist::PlaylistRepeatMode repeat;
        int from, next, previous;
    } cases[] = {
        {Playlist::PlaylistRepeatModeNone, -1, 0, -1}, {Playlist::PlaylistRepeatModeNone, 0, 1, -1},
        {Playlist::PlaylistRepeatModeNone, 2, -1, 1},  {Playlist::PlaylistRepeatModeAll, -1, 0, 2},
        {Playlist::PlaylistRepeatModeAll, 0, 1, 2},    {Playlist::PlaylistRepeatModeAll, 2, 0, 1},
        {Playlist::PlaylistRepeatModeOne, 1, 1, 1},
    };
    Playlist playlist;
    fill(playlist, {"a", "b", "c"});
    for (const auto &row : cases) {
        SCOPED_TRACE(testing::Message() << "repeat " << row.repeat << " from " << row.from);
        playlist.setRepeat(row.repeat);
        playlist.setCurrentIndex(row.from);
        EXPECT_EQ(playlist.next(), row.next);
        playlist.setCurrentIndex(row.from);
        EXPECT_EQ(playlist.previous(), row.previous);
    }
}

TEST(Playlist, ShuffleReachesEveryEntryAndNeverEnds)
{
    Playlist playlist;
    playlist.setPlayMode(Playlist::PlaylistPlayModeShuffle);
    EXPECT_EQ(playlist.next(), -1);

    fill(playlist, {"a", "b", "c"});
    std::set<int> drawn;
    for (int draw = 0; draw < 200; ++draw)
        drawn.insert(playlist.next());
    EXPECT_THAT(drawn, testing::ElementsAre(0, 1, 2));
}

TEST(Playlist, ChoosesOnlyEntriesThatItHas)
{
    Playlist playlist;
    fill(playlist, {"USB:///media/a", "DLNA://uuid:Server/12"});
    playlist.setCurrentIndex(2);
    playlist.setCurrentIndex(-2);
    playlist.setCurrentIndexByVirtualUrl("usb:///media/a");
    EXPECT_EQ(playlist.currentIndex(), -1);
    EXPECT_EQ(playlist.at(-1), nullptr);

    playlist.setCurrentIndexByVirtualUrl("DLNA://uuid:Server/12");
    EXPECT_EQ(playlist.currentIndex(), 1);
    EXPECT_TRUE(playlist.isFirstPlayedItem());
    playlist.previous();
    EXPECT_FALSE(playlist.isFirstPlayedItem());
}

TEST(Playlist, KeepsEntriesAliveUntilItIsCleared)
{
    Playlist playlist;
    fill(playlist, {"a"});
    playlist.append(std::make_unique<QObject>().get());
    deleteWhatWasLetGo();
    const QPointer<QObject> shared = playlist.at(0);
    EXPECT_TRUE(shared);
    EXPECT_EQ(playlist.at(1), nullptr);

    playlist.clear();
    deleteWhatWasLetGo();
    EXPECT_FALSE(shared);
}
