/*
 * Drives the player manager with real media files and checks the return values, states, signals
 * and errors it answers with. The tests share one fixture, which opens files and records the
 * sequence of events for comparison. Some hold decoders back, stop from a second thread or report
 * an external player's state, to catch the manager in the middle of its work.
 */
#include "playertest.h"

#include "video/playlist.h"

#include <nexus/audiodecoder.h>
#include <nexus/videodecoder.h>
#include <support/logcapture.h>

#include <thread>

using namespace velmo;
using namespace velmo::test;

namespace {

using Manager = PlayerTest;

MediaItem itemFor(const char *name)
{
    MediaItem item;
    item.setUrl(QUrl(media::path(name)));
    return item;
}

} // namespace

TEST_F(Manager, PlaysAPlaylistToItsEnd)
{
    Playlist &playlist = *client().musicPlaylist();
    for (const char *name : {"song.wav", "short.mp4", "short.mp3"}) {
        const LocalSourcePtr entry = LocalSource::create();
        entry->type = LocalSource::SOURCE_TYPE_USB;
        entry->name = name;
        entry->setLocalUrl(media::path(name));
        playlist.append(entry.get());
    }
    QStringList titles;
    // The end of an entry advances the playlist through this handler; the first entry is skipped
    // by hand below. Asking for a next entry after the last one ends the playlist and clears its
    // source.
    QObject::connect(&player, &MediaPlayerManager::mediaStatusChanged, &playlist, [&](int status) {
        if (status == MediaStatus::LoadedMedia)
            titles << player.mediaItem()->title();
        else if (status == MediaStatus::EndOfMedia)
            player.playlistNext();
    });

    playlist.setCurrentIndex(0);
    player.setPlaylistSource(&playlist);
    player.setPlayingPlaylist(true);
    ASSERT_TRUE(passes(0));
    player.playlistNext();
    ASSERT_TRUE(waitUntil([&] { return !player.playingPlaylist(); }));
    EXPECT_EQ(titles.join(' '), "song.wav short.mp4 short.mp3");
    EXPECT_EQ(player.playlistSource(), nullptr);
    EXPECT_EQ(player.error(), MediaError::NoError);
}

TEST_F(Manager, RefusesToOpenWhileAnythingPlays)
{
    // An external player counts as playing too, so nothing of the manager's own need be open for a
    // refusal.
    player.setExternalPlayerState(MediaState::PlayingState);
    EXPECT_FALSE(player.openMedia(itemFor("song.wav")));
    ASSERT_TRUE(open("song.wav"));
    EXPECT_FALSE(player.openMedia(itemFor("song.mp3")));
    EXPECT_FALSE(player.openMediaItem(nullptr));
    EXPECT_TRUE(player.playing());
}

TEST_F(Manager, ASyncItemAnswersWhetherItIsLoaded)
{
    ASSERT_TRUE(open("song.wav"));
    MediaItem item = itemFor("missing.ts");
    item.setSyncMode(true);
    player.stop();
    EXPECT_FALSE(player.openMedia(item));
    EXPECT_EQ(player.error(), MediaError::FormatError);

    item.setUrl(QUrl(media::path("h264-aac.mp4")));
    // The file exists, yet without auto-load nothing gets loaded, and the synchronous open answers
    // false.
    item.setAutoLoad(false);
    EXPECT_FALSE(player.openMedia(item));
    item.setAutoLoad(true);
    EXPECT_TRUE(player.openMedia(item));
    EXPECT_TRUE(player.playing());
    EXPECT_EQ(player.mediaItem()->url(), item.url());
}

TEST_F(Manager, AFileOutlivesTheNetworkWhoeverStartedItAndAVideoInTheBrowserDoesNot)
{
    ASSERT_TRUE(open("song.wav"));
    player.onNetworkDown();
    EXPECT_TRUE(player.playing());

    player.stop();
    player.setExternalPlayerState(MediaState::PlayingState);
    player.onNetworkDown();
    EXPECT_FALSE(player.opened());
}

TEST_F(Manager, OnlyAPlayingRecordingIsAWatchAction)
{
    QStringList actions;
    QObject::connect(&player, &MediaPlayerManager::watchAction,
                     [&](const QString &type) { actions << type; });
    MediaItem item = itemFor("song.wav");
    ASSERT_TRUE(open(item));
    player.onWatchAction();

    item.setZuvadAR(true);
    item.setTrickPlay(true);
    ASSERT_TRUE(open(item));
    EXPECT_FALSE(player.mediaItem()->trickPlay()) << "it has no thumbnail track";
    player.onWatchAction();
    player.trickPlayStart();
    player.onWatchAction();
    // Of the three calls only the second counts: the first item is not marked as a recording, and
    // the third call comes during trick play.
    EXPECT_EQ(actions, QStringList("recording"));
    EXPECT_EQ(player.thumbsList(5).size(), 5);
    EXPECT_EQ(player.thumbsList(4).size() + player.thumbsList(-3).size(), 0);
}

TEST_F(Manager, WaitsForBusyDecodersWithoutHoldingUpTheInterface)
{
    const auto taken = NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID);
    const LogCapture log;
    player.openMedia(itemFor("h264-aac.mp4"));
    // By now the tracks are read and the open can go no further without the video decoder, so the
    // stop meets it there.
    ASSERT_TRUE(waitUntil([&] { return log.contains("Number of tracks"); }));
    player.stop();
    EXPECT_EQ(heardUntil("OpenCanceled(suppressed)"), "LoadingMedia StoppedMedia OpenCanceled(suppressed)");
    EXPECT_EQ(heardUntil("NoMedia"), "NoMedia");

    // Both decoders are busy now and come free one after the other; playback has to wait for the
    // second without reporting an error.
    const auto takenAudio = NEXUS_SimpleAudioDecoder_Acquire(NEXUS_ANY_ID);
    player.openMedia(itemFor("h264-aac.mp4"));
    runFor(300ms);
    NEXUS_SimpleVideoDecoder_Release(taken);
    runFor(300ms);
    NEXUS_SimpleAudioDecoder_Release(takenAudio);
    EXPECT_EQ(heardUntil("PlayingState"), "LoadingMedia LoadedMedia PlayingState");
}

TEST_F(Manager, ASecondOpenTakesThePlaceOfOneThatIsLoading)
{
    const auto taken = NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID);
    EXPECT_TRUE(player.openMedia(itemFor("song.wav")));
    EXPECT_TRUE(player.openMedia(itemFor("song.mp3")));
    NEXUS_SimpleVideoDecoder_Release(taken);
    EXPECT_FALSE(heardUntil("PlayingState").contains("Error"));
    // The title comes from the file's tags, since the file name would give song.mp3.
    EXPECT_EQ(player.mediaItem()->title(), "Grüße");
}

TEST_F(Manager, AStopFromAnotherThreadHasFreedTheChipWhenItReturns)
{
    ASSERT_TRUE(open("h264-aac.mp4"));
    // The test's thread sits in join() and runs no events, so a stop() that needed its event loop
    // would hang here. Acquiring the decoder at once shows that it was released before stop()
    // returned.
    std::thread([&] {
        player.stop();
        const auto decoder = NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID);
        EXPECT_NE(decoder, nullptr);
        NEXUS_SimpleVideoDecoder_Release(decoder);
        player.openMedia(itemFor("song.wav"));
    }).join();
    EXPECT_EQ(heardUntil("PlayingState"),
              "StoppedState StoppedMedia NoMedia LoadingMedia LoadedMedia PlayingState");
}
