/*
 * Follows channel changes from the request to picture and sound, with the real controller and
 * player on a simulated broadcast. A test sets up the air and the last channel, loads the settings
 * with switchOn, which starts the first channel, and then asks for others with setVirtualChannel
 * or pushTunerRequest. What decides the first channel therefore has to be set before switchOn. A
 * tuner has its channel before the picture is there, so the tests wait with isOn for the one and
 * with plays for the other. The queue and the service list are also tested alone, without a
 * client.
 */
#include "livetvtest.h"

#include "livetv/control/servicelist.h"
#include "livetv/control/tunecontrol.h"
#include "livetv/control/tunequeue.h"
#include "livetv/inputs/playerinputlivetvnexus.h"

#include <support/webserver.h>

namespace velmo::test {
namespace {

using namespace smallair;
using Tuning = LiveTVTest;

TEST(TuneQueue, TheNewestGoesFirstAndTheViewersDiscardsAllButRecordings)
{
    // V is a viewer's request, which clears the queue, R a recording, and the small letters leave
    // the queue as it is. In "aRbV" the V drops a and b but not R and, being the newest, comes out
    // first, which gives "VR". In "aVb" the b arrives after the clearing and so survives.
    const auto request = [](char name) {
        TuneRequest request{QString(name)};
        request.keepQueue = name != 'V';
        request.forRecording = name == 'R';
        return request;
    };
    const std::pair<const char *, const char *> cases[] = {
        {"abc", "cba"}, {"VVV", "V"}, {"aVb", "bV"}, {"aRbV", "VR"}};
    for (const auto &[pushed, taken] : cases) {
        TuneQueue queue;
        for (const char name : std::string(pushed))
            queue.push(request(name));
        QString order;
        while (const auto next = queue.take())
            order += next->virtualChannelId;
        EXPECT_EQ(order, taken) << pushed;
    }
}

TEST(ServiceList, ReadsTheStoredRecordsAndKeepsWhatItHandedOut)
{
    const auto record = [](const char *id, const char *name, const QVariant &frequency, bool recordable) {
        return QVariantMap{{"virtual_channel_id", id},
                           {"service_name", name},
                           {"frequency", frequency},
                           {"program_id", "3"},
                           {"details", QVariantMap{{"is_recordable", recordable}}}};
    };
    ServiceList list;
    // 9.1 has no name and "no map" is no record, so both are left out, and frequency 57 with them.
    // Frequencies may be text or numbers; each is listed once, in the order of its first channel.
    list.rebuild({record("9.1", "", "57", false), record("7.1", "A", "177", false), "no map",
                  record("7.2", "B", 177, true), record("2.1", "C", "63", false)});
    EXPECT_EQ(list.frequencies(), (QVector<quint32>{177, 63}));
    EXPECT_EQ(list.programsOn(177), (QVector<uint>{3, 3}));
    // Two channels have programme 3 on 177 and just one of them is recordable, which is enough.
    EXPECT_TRUE(list.recordable(177, 3));
    EXPECT_FALSE(list.recordable(63, 3) || list.recordable(177, 4));

    // Whoever has taken a service from the list may go on using it after a rebuild has dropped it,
    // so kept must stay valid below.
    const auto kept = list.find("7.2");
    list.rebuild({});
    EXPECT_EQ(list.find("7.2"), nullptr);
    EXPECT_EQ(kept->name, "B");
}

TEST_F(Tuning, TheLastChannelStartsByItselfAndEveryOtherCanBeReached)
{
    client().localSettings()->setLastChannel(yellow.id);
    EXPECT_EQ(tv().status(), LiveTVStatus::UnknownStatus);
    switchOn();
    ASSERT_TRUE(plays(yellow));

    for (const Channel &channel : {blue, red, green}) {
        const QString before = tv().virtualChannel();
        tv().setVirtualChannel(channel.id);
        // The selection changes at once, while the previous channel and the stored last channel
        // are compared after the new one plays.
        EXPECT_EQ(tv().selectedChannel(), channel.id);
        ASSERT_TRUE(plays(channel));
        EXPECT_EQ(tv().previousVirtualChannel(), before);
        EXPECT_EQ(client().localSettings()->getLastChannel(), channel.id);
    }
    ASSERT_TRUE(waitUntil([] { return tv().status() == LiveTVStatus::Tuned && tv().signal() == 100; }));
    EXPECT_THAT(tv().getStatusString().toStdString(),
                testing::HasSubstr(
                    "\nTuner 0  Lock: 1 channel: 7.2 freq: 177 program: 2 (1 2 ) ATSC\nmxl/demod: rx "));
    EXPECT_EQ(tv().tuner(0)->thread(), client().thread());
    EXPECT_EQ(tv().tuner(0)->property("virtualId"), "7.2");
}

TEST_F(Tuning, ALastChannelThatIsGoneGivesWayToTheFirst)
{
    client().localSettings()->setLastChannel("99.9");
    switchOn();
    EXPECT_TRUE(plays(red));
}

TEST_F(Tuning, ALastChannelThatHasBeenHiddenStaysAwayAtTheNextStart)
{
    client().localSettings()->setLastChannel(yellow.id);
    // A second settings object writes the file as an earlier run would have done. Without
    // waitForSave, switchOn could read the file before the hidden mark is in it.
    DeviceSettings before("/.velmo", {});
    ASSERT_TRUE(before.loadFromLocalFile() && before.setVirtualChannelIsFiltered(yellow.id, true));
    before.save();
    before.waitForSave();
    switchOn();
    EXPECT_TRUE(plays(red));
}

TEST_F(Tuning, ARefusedRequestLeavesTheChannelPlaying)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    const std::tuple<const char *, int, const char *> cases[] = {
        {"", -1, "virtual channel is empty"}, {"99.9", -1, "freq is 0"}, {"7.2", 3, "invalid tuner id 3"}};
    for (const auto &[channel, tuner, complaint] : cases) {
        tv().setVirtualChannel(channel, tuner);
        EXPECT_TRUE(logs(complaint)) << complaint;
        // The refused channel may be selected for a moment, so the return to red is waited for.
        EXPECT_TRUE(waitUntil([] { return tv().selectedChannel() == red.id; }));
    }
    EXPECT_TRUE(plays(red));
}

TEST_F(Tuning, AChangedListOrAServersWishNeverStopsAFilm)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    player().stop();
    ASSERT_TRUE(player().openMedia(QUrl(media::path("h264-aac.mp4"))));
    ASSERT_TRUE(waitUntil([] { return player().isVideo(); }));

    const QSignalSpy shown(&tv(), &LiveTV::virtualChannelChanged);
    settings().setVirtualChannelIsFiltered(green.id, true);
    settings().save();
    ASSERT_TRUE(waitUntil([] { return !settings().dirty(); }));
    TuneRequest wish{blue.id};
    wish.external = true;
    tv().pushTunerRequest(wish);
    // The wish changes the selection behind the film, but no channel change is announced. When
    // live TV starts again below, it starts with blue.
    ASSERT_TRUE(waitUntil([] { return tv().selectedChannel() == blue.id; }));
    EXPECT_TRUE(player().isVideo() && shown.isEmpty());

    // While live TV plays, the same wish is shown.
    client().startLiveTV();
    ASSERT_TRUE(plays(blue));
    const QSignalSpy external(&tv(), &LiveTV::externalTune);
    wish.virtualChannelId = yellow.id;
    tv().pushTunerRequest(wish);
    EXPECT_TRUE(plays(yellow));
    EXPECT_EQ(external.size(), 1);
}

TEST_F(Tuning, TheLastChannelGivesWayToAFilmThatIsAskedForMeanwhile)
{
    // The film is opened just as tuning begins, between the request for the last channel and its
    // picture. The tuner still arrives at red, but the player has to stay with the film.
    QObject::connect(tv().tuneControl(), &TuneControl::tuneBegan,
                     [] { player().openMedia(QUrl(media::path("h264-aac.mp4"))); });
    switchOn();
    ASSERT_TRUE(isOn(0, red.id));
    EXPECT_TRUE(media::waitForTime(500, 11999));
}

TEST_F(Tuning, WhateverStillLoadsGivesWayWithoutAnError)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    WebServer web;
    // The song is requested but gets no answer, so the player is still loading when the channel is
    // chosen. The list below does get one, and its single entry leads to the same song.
    web.hang("/song.mp3");
    web.answer("/list.m3u8", {200, "#EXTM3U\n#EXT-X-TARGETDURATION:9\n#EXTINF:9,\n/song.mp3\n"});
    QStringList errors;
    QObject::connect(&player(), &MediaPlayerManager::errorChanged, [&] {
        if (!player().suppressErrors())
            errors << player().errorString();
    });

    for (const auto &[address, channel] : {std::pair("/song.mp3", green), {"/list.m3u8", blue}}) {
        player().stop();
        ASSERT_TRUE(player().openMedia(QUrl(web.url(address))));
        const int asked = web.count("/song.mp3");
        ASSERT_TRUE(waitUntil([&] { return web.count("/song.mp3") > asked; }));
        tv().setVirtualChannel(channel.id);
        ASSERT_TRUE(plays(channel)) << address;
    }
    EXPECT_EQ(errors.join(", "), "");
}

TEST_F(Tuning, AChannelPlaysWhenItsStationOrItsProgrammeComesOnTheAir)
{
    broadcast({blue});
    switchOn();
    // Red's station is not on the air, so the tuner has the channel but the status stays at
    // Tuning. No further request follows: the picture must come by itself once the station sends.
    ASSERT_TRUE(isOn(0, red.id));
    EXPECT_EQ(tv().status(), LiveTVStatus::Tuning);
    broadcast({red, blue});
    ASSERT_TRUE(plays(red));

    tv().setVirtualChannel(yellow.id);
    // The frequency is awaited first, so that scanned is asked of yellow's station and not of the
    // one just left. Once blue's programme has been scanned, the station is known to be there
    // without yellow.
    ASSERT_TRUE(waitUntil([] { return tv().getTuner(0)->transponder().frequency == 473'000'000; }));
    ASSERT_TRUE(waitUntil([] { return tv().getTuner(0)->transponder().scanned(blue.program); }));
    broadcast();
    EXPECT_TRUE(plays(yellow));
}

TEST_F(Tuning, ASignalThatComesBackRestartsOnlyAChannelChosenMeanwhile)
{
    const auto reception = [](const char *quality, int signal) {
        onair::command(QString("quality 473 ") + quality);
        return waitUntil([&] { return tv().signal() == signal; });
    };
    // With 14.2 missing, each lock has the maps read again.
    broadcast({blue});
    client().localSettings()->setLastChannel(blue.id);
    const QSignalSpy starts(&tv(), &LiveTV::channelFound);
    switchOn();
    ASSERT_TRUE(plays(blue));
    // Each step waits for its signal value, so that the loss and the return are both noticed. Blue
    // was chosen before the loss, so it must go on without a second channelFound.
    ASSERT_TRUE(reception("36", 100) && reception("5", 0) && reception("36", 100));
    ASSERT_TRUE(plays(blue));
    EXPECT_EQ(starts.size(), 1);

    broadcast();
    tv().setVirtualChannel(yellow.id);
    ASSERT_TRUE(plays(yellow) && reception("36", 100) && reception("5", 0));
    // This time the channel is chosen while there is no signal, so the return of the signal has to
    // start it.
    tv().setVirtualChannel(blue.id);
    ASSERT_TRUE(isOn(0, blue.id) && reception("36", 100));
    EXPECT_TRUE(plays(blue));
}

TEST_F(Tuning, AStationMayRearrangeAProgrammeThatIsWatched)
{
    /// 7.1 sends this channel's film from now on.
    const auto rearrange = [](const Channel &film, int version, int pmtPid, int firstPid) {
        const QJsonObject streams{{"film", media::path(QString("plain-%1.ts").arg(film.colour))},
                                  {"pmtPid", pmtPid},
                                  {"firstPid", firstPid}};
        onair::broadcast({onair::station(177, {onair::channel(red.id, red.name, streams)},
                                         {{"version", version}, {"eventTables", 1}}),
                          onair::station(473, {onair::channel(blue.id, blue.name)})});
    };
    switchOn();
    ASSERT_TRUE(plays(red));
    player().setAudioTrackByPos(1);
    ASSERT_TRUE(media::waitForTone(spanishTone));

    rearrange(red, 1, 0x30, 0x51);
    // The streams now begin at 0x51 and the Spanish sound is at 0x55, so the chosen track has to
    // be found again by its language and not by its old number.
    EXPECT_TRUE(waitUntil([] { return player().getAudioTrack() == 0x55; })) << "the language stays";
    EXPECT_TRUE(media::waitForTone(spanishTone));
    rearrange(yellow, 2, 0x30, 0x31);
    EXPECT_TRUE(plays(yellow)) << "the map has changed";
    rearrange(red, 3, 0x40, 0x41);
    EXPECT_TRUE(plays(red)) << "the map has moved";
    // The version stays at 3 and the map at 0x40, so neither shows that the film and its streams
    // are different now.
    rearrange(yellow, 3, 0x40, 0x51);
    EXPECT_TRUE(plays(yellow)) << "the signal was gone for a moment";

    tv().setVirtualChannel(blue.id);
    ASSERT_TRUE(waitUntil([] { return tv().getTuner(0)->transponder().frequency == 473'000'000; }));
    // The tuner is on 473 by now, so this change on 177 goes unnoticed until red is chosen again.
    rearrange(red, 4, 0x40, 0x31);
    tv().setVirtualChannel(red.id);
    EXPECT_TRUE(plays(red)) << "nobody was watching";
}

TEST_F(Tuning, AChannelIsFollowedWhenItsStationGivesTheProgrammeNumbersToOthers)
{
    const auto storedProgram = [](const Channel &channel) {
        const auto service = tv().getServiceByVirtualId(channel.id);
        return service ? service->programNumber : 0;
    };
    switchOn();
    ASSERT_TRUE(plays(red));
    Channel movedRed = red, movedGreen = green;
    // Both numbers stay in use: red goes from 1 to 2 and green from 2 to 1. Whoever kept to the
    // old number would find a programme there, but the wrong one.
    std::swap(movedRed.program, movedGreen.program);
    broadcast({movedRed, movedGreen, blue, yellow});
    ASSERT_TRUE(waitUntil([&] { return storedProgram(red) == 2 && storedProgram(green) == 1; }));
    EXPECT_TRUE(plays(red));
    tv().setVirtualChannel(green.id);
    EXPECT_TRUE(plays(green));
    EXPECT_EQ(settings().channelsList().value(0).toMap()["program_id"], "2");
    EXPECT_TRUE(waitUntil([] { return !settings().dirtyKeys().contains("channels"); })) << "saved";

    // No channel has programme 7 in its record, and the number 2 stored for red is no longer sent.
    movedRed.program = 7;
    broadcast({movedRed, movedGreen, blue, yellow});
    tv().setVirtualChannel(red.id);
    EXPECT_TRUE(plays(red)) << "the number is new";
}

TEST_F(Tuning, AProgrammeThatLeavesItsStationIsMissedUntilItComesBack)
{
    client().localSettings()->setLastChannel(yellow.id);
    QSignalSpy found(&tv(), &LiveTV::channelFound), lost(&tv(), &LiveTV::channelLost);
    switchOn();
    ASSERT_TRUE(plays(yellow));
    // The second round shows that a loss and a return are reported each time. The first start
    // counts in found as well, so it has 2 entries after the first return.
    for (int times = 1; times <= 2; ++times) {
        broadcast({blue});
        ASSERT_TRUE(waitUntil([&] { return lost.size() == times; }));
        EXPECT_EQ(lost.last(), QVariantList{yellow.id});
        broadcast();
        ASSERT_TRUE(waitUntil([&] { return found.size() == times + 1; }));
        EXPECT_TRUE(plays(yellow));
    }
}

TEST_F(Tuning, ThePreferredLanguageIsHeardFirst)
{
    client().localSettings()->setLivetvAudioChannel(QLocale::Spanish);
    switchOn();
    ASSERT_TRUE(media::waitForTone(spanishTone));
    player().setAudioTrackByPos(0);
    EXPECT_TRUE(plays(red));
}

TEST_F(Tuning, TheSecondTunerCanTakeThePicture)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    QSignalSpy changes(&tv(), &LiveTV::playingTunerChanged);
    tv().initTunersStatus();
    tv().setVirtualChannel(blue.id, 1);
    // QSignalSpy::wait counts just a signal that arrives after it is called, so nothing that runs
    // the event loop may stand between the request and this line.
    ASSERT_TRUE(changes.wait(patience.count()));
    ASSERT_TRUE(plays(blue));
    EXPECT_EQ(tv().getPlayingTuner(), tv().getTuner(1));
    tv().setVirtualChannel(green.id);
    EXPECT_TRUE(plays(green));
}

TEST_F(Tuning, WithoutItsAdapterTheBoxSaysSoAndTunesNoBuiltInTuner)
{
    storeChannels({{"livetv", QVariantMap{{"modulation", "EDTA"}}},
                   {"channels", QVariantList{QVariantMap{{"virtual_channel_id", "7"}, {"frequency", 0}}}}});
    QSignalSpy errors(&tv(), &LiveTV::errorChanged);
    switchOn();
    ASSERT_TRUE(errors.wait(patience.count()));
    EXPECT_EQ(tv().error(), LiveTVError::EdtaDeviceMissing);
    EXPECT_EQ(tv().getPlayingTuner(), tv().getTuner(2));
    EXPECT_FALSE(player().isLivetv());

    // The request names tuner 1, which is built in, while the playing tuner is number 2. It has to
    // be dropped and not passed on to a tuner that cannot receive the channel.
    tv().pushTunerRequest({"7", 1});
    EXPECT_TRUE(logs("dropping the tune request"));
    EXPECT_EQ(tv().getVirtualChannel(0), "");
}

TEST_F(Tuning, ABoxWithoutFrontendsHasOneTunerThatNeverLocks)
{
    // The variable is set ahead of the test's first call of tv(), so that whatever this call
    // creates already finds no frontends.
    qputenv("NEXUS_NO_FRONTENDS", "1");
    EXPECT_THAT(tv().getStatusString().toStdString(),
                testing::EndsWith("\n\nTuner 0  Lock: 0 channel: N/A freq: 0 program: 0 () ATSC\n"
                                  "mxl/demod: \nplaying: false recording: false\n"));
    switchOn();
    ASSERT_TRUE(waitUntil([] { return player().isLivetv(); }));
    tv().initTunersStatus();
    EXPECT_TRUE(logs("Invalid tuner id: 1"));
    EXPECT_EQ(tv().status(), LiveTVStatus::Tuning);
}

TEST_F(Tuning, TheInputOpensOnlyLiveTVAndOnlyWithAPlayingTuner)
{
    client();
    PlayerInputLiveTVNexus input;
    MediaItem item;
    item.setUrl(QUrl("livetv://"));
    // The address is right, but no tuner plays before the settings are loaded, so opening fails.
    EXPECT_EQ(input.open(item), MediaOpenResult::OpenFailed);
    EXPECT_TRUE(log.contains("no playing tuner"));

    switchOn();
    ASSERT_TRUE(plays(red));
    ASSERT_EQ(input.open(item), MediaOpenResult::OpenSuccess);
    QStringList tracks;
    for (const MediaTrackInfo &track : input.tracks())
        tracks << QString("%1%2").arg(track.codec).arg(track.lang);
    // Each word is a codec number followed by the language; the first track has no language, hence
    // the bare 2.
    EXPECT_EQ(tracks.join(' '), "2 7eng 7spa");

    item.setUrl(QUrl("file:///film.ts"));
    EXPECT_EQ(input.open(item), MediaOpenResult::OpenFailed);
}

TEST_F(Tuning, ProgramInfoIsTakenByItsTitleAndGoesWithTheChannel)
{
    const QSignalSpy titles(&tv(), &LiveTV::titleChanged), ratings(&tv(), &LiveTV::ratingChanged);
    tv().setProgramInfo({"TV-G", "News", 100, 60});
    // The same title again counts as the same programme: the new rating is taken, but the start
    // time stays at 100 and the title is not announced twice.
    tv().setProgramInfo({"TV-14", "News", 200, 90});
    tv().setLiveTVCCInfo({"eng", 1, 1, 0, 0});
    EXPECT_EQ(std::tuple(titles.size(), ratings.size(), tv().startTime(), tv().ccInfo()),
              std::tuple(1, 2, 100u, true));
    switchOn();
    ASSERT_TRUE(waitUntil([] { return tv().selectedChannel() == red.id; }));
    // Choosing a channel clears title, rating and captions, as they belonged to what was on
    // before.
    EXPECT_TRUE(tv().title().isEmpty() && tv().rating().isEmpty() && !tv().ccInfo());
}

} // namespace
} // namespace velmo::test
