// The player with inputs that are not files, played by the test.

#include "settings/localsettings.h"
#include "video/inputs/playerinputnexus.h"
#include "video/nexus/playernexus.h"
#include "video/player/playernull.h"

#include <clienttest.h>
#include <media.h>
#include <television.h>

#include <QSemaphore>

using namespace velmo;
using namespace velmo::test;

namespace {

using Kind = PlayerInput::Kind;
using Result = MediaOpenResult::OpenResult;

// MPEG transport stream packets have this fixed size; the film is cut and the padding built in
// whole packets, so the demultiplexer stays in step.
constexpr int packetSize = 188;

// The tracks of mpeg2-ac3.ts.
const MediaTrackInfo picture{256, 1, NEXUS_VideoCodec_eMpeg2, "", MediaTrackType::TRACK_TYPE_VIDEO};
const MediaTrackInfo english{257, 1, NEXUS_AudioCodec_eAc3, "eng", MediaTrackType::TRACK_TYPE_AUDIO};
const MediaTrackInfo spanish{258, 1, NEXUS_AudioCodec_eAc3, "spa", MediaTrackType::TRACK_TYPE_AUDIO};

/// What the test tells its inputs, and what they tell it.
struct Script {
    // The input reads kind and tracks in its constructor, so a test sets them before it opens an
    // item.
    Kind kind = Kind::Network;
    MediaTracks tracks{picture, english, spanish};
    std::function<Result(MediaItem &)> open = [](MediaItem &) { return MediaOpenResult::OpenSuccess; };
    QSemaphore canceled;
    std::atomic<NEXUS_PlaypumpHandle> playpump{nullptr};
    std::atomic<bool> paused{false};
    std::atomic<bool> ended{false};
    std::atomic<class ScriptedInput *> input{nullptr};
};

// Answers the player from the script: the constructor publishes the tracks and the input's own
// address, and the player's calls leave traces there for the test to wait on. It holds the script
// by reference, so the script must outlive it.
class ScriptedInput : public PlayerInputNexus {
public:
    explicit ScriptedInput(Script &script) : PlayerInputNexus(script.kind), m_script(script)
    {
        m_transportType = NEXUS_TransportType_eTs;
        for (const MediaTrackInfo &track : qAsConst(script.tracks))
            addTrack(track);
        script.input = this;
    }

    void changeProgram(const MediaTracks &tracks)
    {
        // Runs in the input's own thread, later if the caller is in another one, so the tracks are
        // captured by value. The old tracks go before the new ones come, and the signals follow
        // once the list is complete.
        QMetaObject::invokeMethod(this, [this, tracks] {
            removeAllTracks();
            for (const MediaTrackInfo &track : tracks)
                addTrack(track);
            emit audioTracksChanged();
            emit programChanged(1);
        });
    }

    Result open(MediaItem &item) override { return m_script.open(item); }
    // A cancel converts to 1 and wakes an open() that waits on the semaphore; a plain stop
    // converts to 0 and leaves it waiting.
    void stop(bool cancel) override { m_script.canceled.release(cancel); }
    void close() override {}
    bool start() override { return true; }
    bool play() override { return setPaused(false); }
    bool pause() override { return setPaused(true); }
    bool iseof() override { return m_script.ended; }
    int getParseband() const override { return 0; }
    int getBufferingSize() override { return m_kind == Kind::Network ? 0 : -1; }
    bool isUsingPlaypump() const override { return isIpSession(); }
    void setNexusHandles(const NexusHandles &handles) override { m_script.playpump = handles.playpump; }

private:
    bool setPaused(bool paused)
    {
        NEXUS_Playpump_SetPause(m_script.playpump, paused);
        m_script.paused = paused;
        return true;
    }

    Script &m_script;
};

class ScriptedPlayer : public PlayerNexus {
public:
    // Shuts down here, while the script still exists and createPlayerInput() still resolves to
    // this class; in the base destructor neither would hold.
    ~ScriptedPlayer() override { shutDown(); }

    Script script;

private:
    std::unique_ptr<PlayerInput> createPlayerInput(const MediaItem &) override
    {
        return std::make_unique<ScriptedInput>(script);
    }
};

class Inputs : public testing::Test {
protected:
    Inputs() { item.setUrl(QUrl("http://host/first")); }

    // A synchronous item makes setMediaItem() return with the outcome known, so the status can be
    // read at once. The script's open() must not wait for the test in this mode, as nobody would
    // be left to wake it.
    bool open()
    {
        player.stop();
        item.setSyncMode(true);
        player.setMediaItem(item);
        return player.mediaStatus() == MediaStatus::LoadedMedia;
    }

    /// The next part of the film, about a second for each twelfth.
    QByteArray take(int twelfths)
    {
        // Dividing first keeps the cut on packet boundaries: of 1000 packets a twelfth is 83, so
        // two are 166 packets or 31208 bytes, and take(12) leaves the last four. At the end of the
        // film the part gets shorter or empty.
        const QByteArray part = m_film.mid(m_taken, m_film.size() / packetSize / 12 * twelfths * packetSize);
        m_taken += part.size();
        return part;
    }

    void pump(const QByteArray &bytes)
    {
        size_t taken = 0;
        NEXUS_Playpump_Write(player.script.playpump, bytes.constData(), bytes.size(), &taken);
        EXPECT_EQ(taken, size_t(bytes.size()));
    }

    Server server;
    MediaItem item;
    ScriptedPlayer player;

private:
    const QByteArray m_film = readFile(media::path("mpeg2-ac3.ts"));
    int m_taken = 0;
};

MediaTrackInfo audio(int id, const char *language)
{
    return {id, 1, NEXUS_AudioCodec_eAc3, language, MediaTrackType::TRACK_TYPE_AUDIO};
}

} // namespace

TEST_F(Inputs, TheDefaultAudioTrackFollowsTheLanguage)
{
    // Live TV prefers the set language, then English: Spanish picks 102 in the first row, while
    // French picks the English 103 although a French track exists. Of two English tracks the lower
    // id wins, whatever their order. Network inputs ignore the setting and take English, but not a
    // track with codec 0, and "ENG" in capitals doesn't count as English, so 201, the lower id, is
    // chosen.
    const struct {
        Kind kind;
        QLocale::Language preference;
        MediaTracks tracks;
        int chosen;
    } cases[] = {
        {Kind::LiveTv, QLocale::Spanish, {audio(101, "eng"), audio(102, "spa")}, 102},
        {Kind::LiveTv, QLocale::French, {audio(101, "fre"), audio(102, "spa"), audio(103, "eng")}, 103},
        {Kind::LiveTv, QLocale::Spanish, {audio(105, "eng"), audio(101, "eng")}, 101},
        {Kind::Network, QLocale::Spanish, {audio(101, "spa"), audio(102, "eng")}, 102},
        {Kind::Network,
         QLocale::English,
         {{101, 1, 0, "eng", MediaTrackType::TRACK_TYPE_AUDIO}, audio(102, "ger")},
         102},
        {Kind::Network, QLocale::English, {audio(202, "ENG"), audio(201, "ger")}, 201},
    };
    for (const auto &row : cases) {
        Application::instance()->localSettings()->setLivetvAudioChannel(row.preference);
        player.script.kind = row.kind;
        player.script.tracks = row.tracks;
        ASSERT_TRUE(open());
        EXPECT_EQ(player.audioTrack(), row.chosen);
    }
}

TEST_F(Inputs, OneRedirectIsFollowed)
{
    QStringList opened;
    // Each open redirects again, so a player that followed more than one redirect would also list
    // /first/next/next.
    player.script.open = [&](MediaItem &item) {
        opened << item.url().path();
        item.setUrl(QUrl(item.url().toString() + "/next"));
        return MediaOpenResult::OpenRedirect;
    };
    EXPECT_FALSE(open());
    EXPECT_EQ(opened.join(' '), "/first /first/next");
}

TEST_F(Inputs, AStopCancelsAnOpenThatWaitsEvenIfItSucceedsAfterAll)
{
    QSemaphore waiting;
    for (const Result result : {MediaOpenResult::OpenAborted, MediaOpenResult::OpenSuccess}) {
        // Holds the open until stop() cancels it; waiting tells the test that the open has really
        // begun, so the stop can't come too early.
        player.script.open = [&](MediaItem &) {
            waiting.release();
            player.script.canceled.acquire();
            return result;
        };
        QObject listener;
        QList<std::pair<int, bool>> errors;
        QObject::connect(&player, &MediaPlayer::error, &listener,
                         [&](int code, const QString &, bool suppressed) {
                             errors.append({code, suppressed});
                         });

        player.setMediaItem(item);
        waiting.acquire();
        player.stop();
        ASSERT_TRUE(
            waitUntil([&] { return !errors.isEmpty() && player.mediaStatus() == MediaStatus::NoMedia; }));
        EXPECT_THAT(errors, testing::ElementsAre(std::pair<int, bool>(MediaError::OpenCanceled, true)));
        EXPECT_EQ(player.mediaState(), MediaState::StoppedState);
        EXPECT_TRUE(tv::waitForState("acquired.videoDecoders", 0));
    }
}

TEST_F(Inputs, ASecondOpenStopsTheItemThatIsLoading)
{
    QSemaphore waiting;
    player.script.open = [&](MediaItem &item) {
        if (item.url().path() != "/first")
            return MediaOpenResult::OpenSuccess;
        waiting.release();
        player.script.canceled.acquire();
        return MediaOpenResult::OpenAborted;
    };
    player.setMediaItem(item);
    waiting.acquire();
    // Both arrive while the first open is still blocked, and only the last of them has to end up
    // loaded.
    for (const char *url : {"http://host/second", "http://host/third"}) {
        item.setUrl(QUrl(url));
        player.setMediaItem(item);
    }
    EXPECT_TRUE(waitUntil([&] {
        return player.mediaStatus() == MediaStatus::LoadedMedia && player.mediaItem()->url() == item.url();
    }));
}

TEST_F(Inputs, LiveTvOpensBeforeItsProgrammeIsKnownAndFollowsIt)
{
    player.script.kind = Kind::LiveTv;
    player.script.tracks = {{0, 1, 0, "", MediaTrackType::TRACK_TYPE_VIDEO}};
    ASSERT_TRUE(open());
    EXPECT_EQ(player.mediaType(), MediaType::LiveTv);

    QTimer tuner;
    QObject::connect(&tuner, &QTimer::timeout, [this] {
        // About a second of film for each second of time imitates a broadcast, on the parser band
        // that getParseband() returns.
        const QByteArray second = take(1);
        NEXUS_ParserBand_Feed(0, second.constData(), second.size());
    });
    tuner.start(1s);
    player.script.input.load()->changeProgram({picture, spanish});
    EXPECT_TRUE(media::waitForTime(0, 12000));
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_EQ(player.audioTracks().size(), 1);
}

TEST_F(Inputs, AStreamPausesWhileItIsDryAndRemembersAPauseOfTheUser)
{
    const auto stalls = [&] { return waitUntil([&] { return player.buffering() && player.script.paused; }); };
    // Null packets make up for the film's low data rate.
    const QByteArray padding =
        QByteArray("\x47\x1f\xff\x10").leftJustified(packetSize, '\xff').repeated(10000);

    ASSERT_TRUE(open());
    ASSERT_TRUE(stalls());
    EXPECT_EQ(player.mediaState(), MediaState::PausedState);
    pump(take(2) + padding);
    ASSERT_TRUE(media::waitForTime(200, 12000));

    ASSERT_TRUE(stalls());
    // Paused by the user during the stall, the player must not resume by itself when the refill
    // ends the buffering.
    player.pause();
    pump(take(2) + padding);
    ASSERT_TRUE(waitUntil([&] { return !player.buffering(); }));
    EXPECT_EQ(player.mediaState(), MediaState::PausedState);

    player.script.ended = true;
    EXPECT_TRUE(waitUntil([&] { return player.mediaStatus() == MediaStatus::EndOfMedia; }));
}

TEST_F(Inputs, TheTuningAdapterOpensWithoutTracksAndPlaysTheProgrammeThatComes)
{
    player.script.kind = Kind::TuningAdapter;
    player.script.tracks = {};
    ASSERT_TRUE(open());
    // Cleared before the programme comes, so that a non-null handle afterwards proves the player
    // has handed over its handles again.
    player.script.playpump = nullptr;
    player.script.input.load()->changeProgram({picture, spanish});
    ASSERT_TRUE(waitUntil([&] { return player.script.playpump.load() != nullptr; }));
    pump(take(12));
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_TRUE(media::waitForTime(0, 12000));
}

TEST(PlayerNull, TakesAnItemAndNeverLoadsIt)
{
    PlayerNull player;
    MediaItem item;
    item.setUrl(QUrl("livetv://"));
    item.setSyncMode(true);
    // The item is kept and the media type follows from its URL, but play() leaves the state
    // stopped.
    player.setMediaItem(item);
    player.play();
    EXPECT_EQ(player.mediaItem()->url(), item.url());
    EXPECT_EQ(player.mediaType(), MediaType::LiveTv);
    EXPECT_EQ(player.mediaState(), MediaState::StoppedState);
}
