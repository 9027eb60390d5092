// Live TV, worked with the remote control.

#include "viewer.h"

#include <phone/phone.h>
#include <smallair.h>

#include <QJsonDocument>

namespace velmo::test {
namespace {

using namespace smallair;

const QString home = "home/HomePage";
const QString live = "livetv/LivePage";
const QString scan = "livetv/ScanPage";
const QString list = "livetv/ChannelList";
/// Inside the home screen's small window and that of menus, and far from both.
constexpr QPoint inWindow{1400, 420}, inCorner{1700, 120}, besideWindow{500, 200};

/// The cover that stands in the picture's place.
testing::AssertionResult showsNotice()
{
    // Measured from the right edge of the actual screenshot, so that the point fits each
    // resolution: 1820, 100 on a screen 1920 pixels wide.
    return tv::waitForPixel(tv::screenshot().width() - 100, 100, QColor("#0E1320"));
}

// Stations on the air, a stored channel list and a finished set-up let the tests begin with a
// picture instead of a scan. The viewer is left to each test, which may first change the settings,
// the stations or the clock.
class LiveTV : public testing::Test {
protected:
    LiveTV()
    {
        broadcast();
        storeChannels();
        Viewer::skipSetup();
    }
};

// These tests do without the fixture, because it stores channels and skips the set-up, which are
// the very things tested here.
TEST(FreshBox, ScansWatchesSwitchesAndComesBackOnTheLastChannel)
{
    broadcast();
    // With this state stored, the set-up opens where the antenna can be chosen. It has to be
    // written before the viewer starts.
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 3})");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees("setup/SetupPage"));
    ASSERT_TRUE(viewer.walks({{"[Antenna] Select", scan}}));
    ASSERT_TRUE(plays(red, {440, 820}));
    ASSERT_TRUE(viewer.walks({{"[Watch TV] Select", live}}));
    ASSERT_TRUE(plays(red));

    // The channels form a ring of red, green, blue and yellow. From blue, "Up Up" passes yellow
    // and goes round the end to red; Down from there goes round the other way to yellow.
    const std::pair<const char *, Channel> changes[] = {
        {"Up", green}, {"Up", blue}, {"Up Up", red}, {"Down", yellow}};
    for (const auto &[keys, channel] : changes) {
        tv::press(keys);
        ASSERT_TRUE(plays(channel)) << keys;
    }
    // The restart below depends on this value, so it must have reached the file before the client
    // is stopped.
    ASSERT_TRUE(waitForSetting("settings2.json", "lastChannel", yellow.id));

    viewer.restartClient();
    EXPECT_TRUE(viewer.sees(live));
    EXPECT_TRUE(plays(yellow));
}

TEST(FreshBox, OkAloneLeadsToLiveTvWithoutACable)
{
    const QString setup = "setup/SetupPage";
    broadcast();
    ASSERT_EQ(run({"tvctl", "cable", "off"}).status, 0);
    Viewer viewer({}, Viewer::OfTheBox);
    ASSERT_TRUE(viewer.sees(setup));
    // A changed picture mode has to be confirmed in a dialog, which then gives way to the set-up
    // again.
    ASSERT_TRUE(viewer.walks({{"Select Select", "settings/KeepPictureDialog"}, {"Select", setup}}));
    ASSERT_TRUE(viewer.walks({{"[1080p] Select", "settings/KeepPictureDialog"}, {"Select", setup}}));
    ASSERT_TRUE(viewer.walks({{"Select Select Select", scan}}));
    ASSERT_TRUE(plays(red, {440, 820}));
    EXPECT_TRUE(viewer.walks({{"Select", live}}));
}

TEST(FreshBox, OkAloneLeadsHomeWhereNothingIsReceived)
{
    // No station is on the air, so the scan ends without a channel.
    broadcast({});
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 3})");
    Viewer viewer;
    ASSERT_TRUE(viewer.walks({{"Select", scan}}));
    // The scan has ended, and the focus is on the last of four entries: to set up the channels later.
    ASSERT_TRUE(viewer.client().waitForOutput("\"current\":3"));
    // Select has to wait for the focus, as pressed earlier it would meet another entry. The
    // entries are counted from zero in the output, so 3 is the fourth.
    ASSERT_TRUE(viewer.walks({{"Select", home}}));
    EXPECT_TRUE(waitForSetting("settings2.json", "ftuInitialState", 5));
}

TEST_F(LiveTV, GivesWayToAFileFromAPhone)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    Phone phone;
    EXPECT_EQ(phone.call("getNowPlayingInfo").toMap()["title"], "7.1 RED");
    phone.call("playFile", "[\"" + media::path("h264-aac.mp4") + "\"]");
    EXPECT_TRUE(viewer.sees("player/PlayerPage"));
    // The lower limit of half a second shows that the film is running and not just loaded.
    EXPECT_TRUE(media::waitForTime(500, 11999));
}

TEST_F(LiveTV, PlaysOnInTheHomeScreensWindowUntilItIsStopped)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    // Up means opposite things in two places. In the list it moves to the entry before, from red
    // round to yellow; on the live page it would lead from red to green.
    ASSERT_TRUE(viewer.walks({{"Select", list}, {"Up Select", live}, {"Home", home}}));
    ASSERT_TRUE(plays(yellow, inWindow));
    const QImage screen = tv::screenshot();
    // The points are given for a width of 1920 and scaled to the screenshot: at 1280, 500 and 200
    // become 333 and 133. Yellow is strong in red, so a low value shows that the picture doesn't
    // fill the screen.
    EXPECT_LT(screen.pixelColor(besideWindow * screen.width() / 1920).red(), 60);
    EXPECT_LT(tv::state("window.position.2").asInt(), screen.width() / 2);

    ASSERT_TRUE(viewer.walks({{"[Settings] Select", "settings/SettingsPage"}}));
    ASSERT_TRUE(plays(yellow, inCorner));
    ASSERT_TRUE(viewer.walks({{"Back", home},
                              {"[Apps] Select", "apps/AppsPage"},
                              {"[File Browser] Select", "local/LocalMedia"},
                              {"Back", "apps/AppsPage"}}));
    // The window must have stayed small through a page that was opened and closed again.
    EXPECT_LT(tv::state("window.position.2").asInt(), screen.width() / 2);

    // The first Back leads from the apps to the home screen, the second from there to the full
    // picture.
    ASSERT_TRUE(viewer.walks({{"Back Back", live}}));
    ASSERT_TRUE(plays(yellow, besideWindow));
    // This means the channel watched before, not the neighbour in the list: yellow's neighbours
    // are blue and red, and going down from it would give blue.
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"}, {"[Previous channel] Select", live}}));
    ASSERT_TRUE(plays(red));
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"}, {"[Audio language] Select Down Select", live}}));
    ASSERT_TRUE(media::waitForTone(spanishTone));
    // Stopping differs from going home: there the channel plays on in the window, here silence has
    // to follow. The channel is remembered all the same, and red comes back below.
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"}, {"[Stop live TV] Select", home}}));
    ASSERT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(viewer.walks({{"[Live TV] Select", live}}));
    EXPECT_TRUE(plays(red));
}

TEST_F(LiveTV, StaysOutOfTheMenusIn3DWhichEndsWithoutAQuestion)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    ASSERT_TRUE(viewer.walks({{"Home", home},
                              {"[Settings] Select", "settings/SettingsPage"},
                              {"Right [3D] Select [Side by side] Select", "settings/KeepPictureDialog"},
                              {"[Keep] Select", "settings/SettingsPage"}}));
    EXPECT_TRUE(tv::waitForState("window.position.2", 1280));
    // Switching 3D on brought up a question. If switching it off did so too, it would take up one
    // of the two Backs, and home wouldn't be reached.
    EXPECT_TRUE(viewer.walks({{"[3D] Select [Off] Select Back Back", home}}));
}

TEST_F(LiveTV, AHiddenChannelIsPassedOver)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    // The first Select hides red and the second, two places further, blue. The channel being
    // watched is gone from the list then, so the next one, green, takes over. Up must now
    // alternate between yellow and green.
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"},
                              {"[Edit channels] Select", "livetv/EditChannelsPage"},
                              {"Select Right Right Select Back", live}}));
    ASSERT_TRUE(plays(green));
    tv::press("Up");
    ASSERT_TRUE(plays(yellow));
    tv::press("Up");
    EXPECT_TRUE(plays(green));
}

TEST_F(LiveTV, AScanThatFindsOnlyHiddenChannelsLeadsToTheirPage)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    ASSERT_TRUE(viewer.walks(
        {{"Right", "Picker"}, {"[Edit channels] Select", "livetv/EditChannelsPage"}, {"Select Back", live}}));
    ASSERT_TRUE(plays(green));
    // The one station left carries red, the channel just hidden. The scan finds it, but it stays
    // hidden, so there is nothing to watch and the viewer is led to the page where it can be shown
    // again.
    broadcast({red});
    ASSERT_TRUE(viewer.walks({{"Home", home},
                              {"[Settings] Select", "settings/SettingsPage"},
                              {"[Channels] Select Select", scan},
                              {"[Antenna] Select", scan},
                              {"[Watch TV] Select", "livetv/EditChannelsPage"},
                              {"Select Back", home}}));
    // Hidden, replaced by the scan, and shown again.
    ASSERT_TRUE(waitUntil([&] { return viewer.client().output().count("channels array changed") == 3; }));
    ASSERT_TRUE(viewer.walks({{"[Live TV] Select", live}}));
    EXPECT_TRUE(plays(red));
}

TEST_F(LiveTV, ALostSignalIsToldAndThePictureComesBackWithIt)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    onair::command("off 177");
    ASSERT_TRUE(showsNotice());
    // The notice has to appear in two cases: when the signal goes during the programme, and when a
    // channel without a signal is tuned to. Yellow in between shows that the tuner still works.
    tv::press("Down");
    ASSERT_TRUE(plays(yellow));
    tv::press("Up");
    ASSERT_TRUE(showsNotice());
    onair::command("on 177");
    ASSERT_TRUE(plays(red));

    // Here the station keeps sending, but too weakly to be received, which must look the same to
    // the viewer as one that is off.
    onair::command("level 177 -100");
    ASSERT_TRUE(showsNotice());
    onair::command("level 177 -50");
    EXPECT_TRUE(plays(red));
}

TEST_F(LiveTV, AStationThatFallsSilentOnItsCarrierIsToldOfUntilItSendsAgain)
{
    /// 7.1 with all its tables, and without these of its tracks.
    const auto send = [](int version, const QJsonObject &faults) {
        // The channel keeps its place on the air and in the tables in each call; the faults
        // concern its video and audio alone.
        const QJsonObject film{{"film", media::path("plain-red.ts")}, {"faults", faults}};
        onair::broadcast({onair::station(177, {onair::channel(red.id, red.name, film)},
                                         {{"version", version}, {"eventTables", 1}})});
    };
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    // Each call has a version of its own, since a receiver may skip tables whose version it
    // already knows.
    send(1, {{"video", "silent"}, {"audio", "silent"}});
    ASSERT_TRUE(showsNotice());
    send(2, {});
    EXPECT_TRUE(plays(red));
}

TEST_F(LiveTV, AScanThatIsGivenUpBringsTheChannelBack)
{
    Viewer viewer;
    ASSERT_TRUE(plays(red));
    // Down first changes to yellow, so that the channel brought back at the end is the one last
    // watched and not the one the viewer started with.
    ASSERT_TRUE(viewer.walks({{"Down Home", home},
                              {"[Settings] Select", "settings/SettingsPage"},
                              {"[Channels] Select Select", scan},
                              {"[Cable] Select Select", scan}}));
    // Silence shows that the scan has taken the tuner away from the channel.
    ASSERT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(
        viewer.walks({{"Back", "StopScan"}, {"[Stop] Select", "settings/SettingsPage"}, {"Home", home}}));
    EXPECT_TRUE(plays(yellow, inWindow));
}

/// Everything up to TV-PG may be watched. The last channel is one that may not.
class ParentalLimit : public LiveTV {
protected:
    // Runs after the constructor of LiveTV and stores channels and settings once more, now with
    // the limit and the PIN. The last channel, 14.1, is blue. The PIN is 1111, and four presses of
    // Up enter it.
    ParentalLimit()
    {
        const QVariantMap limits{{"tvguidelines", "TV-PG"}, {"tvmpaa", "NR"}};
        storeChannels({{"parental", QVariantMap{{"lock_code", "1111"}}},
                       {"client_data", QVariantMap{{"parental", limits}}}});
        Viewer::skipSetup(R"("lastChannel": "14.1")");
    }

    /// First the guide's collector tries so many stations that are gone, for a second each.
    static void sendCollectorAstray(int stations)
    {
        // Changes the file that storeChannels() has written, so it must come after that and before
        // the viewer starts.
        const QString path = "/.velmo/devicesettings.json";
        QJsonObject settings = QJsonDocument::fromJson(readFile(path)).object();
        QJsonArray channels = settings["channels"].toArray();
        // Each station is put in front of the one before, so the highest frequency is tried first.
        // With 10 stations the order is 542 down to 533 MHz, followed by the real channels. A
        // failure at 533 MHz thus means that the last of them is done.
        for (int i = 0; i < stations; ++i)
            channels.prepend(QJsonObject{{"service_name", "GONE"}, {"frequency", (533 + i) * 1'000'000}});
        settings["channels"] = channels;
        writeFile(path, QJsonDocument(settings).toJson());
    }

    const Step enterPin{"Up Up Up Up", live};
};

TEST_F(ParentalLimit, AProgrammeAboveItNeedsThePinEachTime)
{
    Viewer viewer;
    // An AssertionResult turns into a bool just when asked to explicitly, hence the conversion.
    ASSERT_TRUE(waitUntil([] { return bool(showsNotice()); }));
    ASSERT_TRUE(media::waitForTone(0));
    tv::press("Up");
    ASSERT_TRUE(plays(yellow));
    tv::press("Down");
    ASSERT_TRUE(showsNotice());
    ASSERT_TRUE(media::waitForTone(0));

    // Select on the notice asks for the PIN. The fourth digit is enough to be back on the live
    // page; no further key confirms it.
    const QList<Step> unlock{{"Select", "Keyboard"}, {"Up Up Up Up", live}};
    ASSERT_TRUE(viewer.walks(unlock));
    ASSERT_TRUE(plays(blue));
    // An unlocked programme locks again whenever the viewer leaves it. The test goes through the
    // ways one by one: stopping live TV, changing the channel and back, standby, and a restart of
    // the client.
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"}, {"[Stop live TV] Select", home}, {"Select", live}}));
    ASSERT_TRUE(showsNotice());
    ASSERT_TRUE(viewer.walks(unlock));
    ASSERT_TRUE(plays(blue));
    tv::press("Down Up");
    ASSERT_TRUE(showsNotice());
    ASSERT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(viewer.walks(unlock));
    ASSERT_TRUE(plays(blue));
    tv::command("hdmi standby");
    // Without this wait, the box might be switched on again before standby has taken effect, and
    // the lock would go untested.
    ASSERT_TRUE(viewer.server().waitForOutput(R"({"on":false)"));
    tv::command("hdmi on");
    ASSERT_TRUE(showsNotice());
    // The restarted client has to begin on the locked channel, so its number must be stored first.
    ASSERT_TRUE(waitForSetting("settings2.json", "lastChannel", blue.id));

    // Not even for the moment in which the interface starts.
    media::Recorder recorder;
    viewer.restartClient();
    // The recording covers the tuning and one second more, so that a sound slipping out just after
    // the start would be caught.
    ASSERT_TRUE(viewer.client().waitForOutput("Video pid"));
    ASSERT_TRUE(showsNotice());
    runFor(1s);
    EXPECT_TRUE(recorder.stop().isSilent());
}

TEST_F(ParentalLimit, HoldsWhenTheBoxHasLostItsClockAndTheStationTellsTheTime)
{
    // One minute after the epoch, no programme in the guide matches the clock, so what is on now
    // can't be looked up until the true time is known.
    qputenv("CLOCK_START", "1970-01-01T00:01:00Z");
    // The antenna is out for so long that all stations have been asked in vain.
    onair::broadcast({});
    Viewer viewer;
    ASSERT_TRUE(viewer.client().waitForOutput("lock to freq 473000000 failed"));
    // The recording starts before the stations return, so that it includes the first moment in
    // which sound could come through.
    media::Recorder recorder;
    broadcast();
    ASSERT_TRUE(viewer.client().waitForOutput("rating not granted"));
    EXPECT_TRUE(recorder.stop().isSilent());
    ASSERT_TRUE(showsNotice());
    tv::press("Up");
    ASSERT_TRUE(plays(yellow));
    tv::press("Down");
    ASSERT_TRUE(showsNotice());
    EXPECT_TRUE(media::waitForTone(0));
}

TEST_F(ParentalLimit, HoldsWhenTheBoxHasLostItsClockAndOnlyOtherStationsTellTheTime)
{
    qputenv("CLOCK_START", "1970-01-01T00:01:00Z");
    // At one second each, 60 stations keep the collector busy for about a minute. They run from
    // 592 down to 533 MHz, and just after them does it come to the real ones.
    sendCollectorAstray(60);
    const QJsonObject film{{"film", media::path("plain-blue.ts")}};
    // Red's station tells the time but has no film, and blue's has the film but tells no time. The
    // locked channel therefore depends on the other station.
    onair::broadcast({onair::station(red.mhz, {onair::channel(red.id, red.name)}),
                      onair::station(blue.mhz, {onair::channel(blue.id, blue.name, film)},
                                     onair::fault("stt", "silent"))});
    Viewer viewer;
    media::Recorder recorder;
    // Until the collector has done with the missing stations nobody has told the time, and blue
    // must stay silent throughout.
    ASSERT_TRUE(viewer.client().waitForOutput("lock to freq 533000000 failed"));
    EXPECT_TRUE(recorder.stop().isSilent());
    EXPECT_TRUE(viewer.client().waitForOutput("taking the stations' time"));
}

TEST_F(ParentalLimit, LetsChannelsWithoutAGuidePlayAlsoWhereNobodyTellsTheTime)
{
    qputenv("CLOCK_START", "1970-01-01T00:01:00Z");
    const QJsonObject film{{"film", media::path("plain-blue.ts")}};
    // Without event tables there is no rating to hold against the channel. The same blue that is
    // locked in the other tests has to play, or channels without a guide could not be watched at
    // all.
    onair::broadcast(
        {onair::station(blue.mhz, {onair::channel(blue.id, blue.name, film)}, {{"eventTables", 0}})});
    Viewer viewer;
    EXPECT_TRUE(plays(blue));
}

TEST_F(ParentalLimit, HoldsWithAnEmptyGuideUntilTheStationItselfHasToldTheRating)
{
    // For about ten seconds the collector brings no guide. The rating has to come from the tuned
    // station itself, and until then the channel must not be heard.
    sendCollectorAstray(10);
    Viewer viewer;
    media::Recorder recorder;
    ASSERT_TRUE(viewer.client().waitForOutput("rating not granted"));
    EXPECT_TRUE(showsNotice());
    EXPECT_TRUE(recorder.stop().isSilent());
    tv::press("Up");
    EXPECT_TRUE(plays(yellow));
}

TEST_F(ParentalLimit, GoesWithAProgrammeWhoseTimesItsStationCorrects)
{
    /// One episode follows the other, the present one having begun so many minutes ago.
    auto announce = [version = 0](const char *title, const char *rating, double minutesAgo) mutable {
        const double length = 90.5;
        // With 80 minutes, the start lies 4800 seconds back. Each call works it out anew from the
        // present time.
        const qint64 start = QDateTime::currentSecsSinceEpoch() - qint64(minutesAgo * 60);
        const QJsonObject shows{{"film", media::path("plain-blue.ts")},
                                {"start", start},
                                {"shows", QJsonArray{onair::show(title, length, {}, rating)}}};
        // The version rises with each announcement, so that the changed tables are told from those
        // already received.
        onair::broadcast({onair::station(blue.mhz, {onair::channel(blue.id, blue.name, shows)},
                                         {{"version", version++}, {"eventTables", 1}})});
    };
    // Keeps the collector away for 200 seconds, so that the corrections have to arrive through the
    // channel being watched.
    sendCollectorAstray(200);
    announce("Game", "TV-PG", 60);
    Viewer viewer;
    ASSERT_TRUE(plays(blue));

    const QList<Step> unlock{{"Select", "Keyboard"}, {"Up Up Up Up", live}};
    const auto staysOpenAt = [&](double minutesAgo) {
        // Earlier announcements have left the same title in the output, so the search begins where
        // the output ends now.
        const int before = viewer.client().output().size();
        announce("Film", "TV-MA", minutesAgo);
        const bool isKnown = waitUntil([&] { return viewer.client().output().mid(before).contains("Film"); });
        // Gives the client time to lock wrongly before the picture is checked.
        runFor(1s);
        return isKnown ? plays(blue) : testing::AssertionFailure() << "the guide doesn't follow";
    };
    runFor(7s); // Until what every tune has the tuner read is over.
    // The Game was said to have begun 60 minutes ago and the Film 80. It is therefore on now, in
    // place of the permitted programme, and must be locked at once.
    announce("Film", "TV-MA", 80);
    ASSERT_TRUE(showsNotice()) << "it has begun early";
    ASSERT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(viewer.walks(unlock));
    ASSERT_TRUE(plays(blue));
    // The start moves by five minutes, which is a correction of the same programme. The PIN
    // entered for it has to remain valid.
    EXPECT_TRUE(staysOpenAt(75));

    // Title and rating stay the same, but the start jumps from 75 minutes ago to now. That makes
    // it another episode, which needs the PIN again.
    announce("Film", "TV-MA", 0);
    ASSERT_TRUE(showsNotice()) << "the next episode";
    ASSERT_TRUE(viewer.walks(unlock));
    ASSERT_TRUE(plays(blue));
    // The start is the present moment once more, a little later than in the announcement before.
    // So small a shift must not count as a further episode.
    EXPECT_TRUE(staysOpenAt(0)) << "it begins late";
}

TEST_F(ParentalLimit, HoldsWhenTheLockedChannelIsHidden)
{
    Viewer viewer;
    ASSERT_TRUE(waitUntil([] { return bool(showsNotice()); }));
    // The PIN is asked for to open the page, and the Select after its four digits hides the
    // focused channel. Red has to be heard while the page is still open, instead of the locked
    // programme.
    ASSERT_TRUE(viewer.walks({{"Right", "Picker"},
                              {"[Edit channels] Select", "Keyboard"},
                              {"Up Up Up Up Select", "livetv/EditChannelsPage"}}));
    EXPECT_TRUE(media::waitForTone(red.tone));
}

TEST_F(ParentalLimit, WhatThePinHasOpenedClosesBehindAFilm)
{
    const QString settings = "settings/SettingsPage";
    Viewer viewer;
    ASSERT_TRUE(viewer.walks({{"Home", home}, {"[Settings] Select", settings}}));
    const std::pair<QString, QString> doors[] = {
        {"[Parental control] Right [TV shows] Select", "Picker"},
        {"[Channels] Right [Edit channels] Select", "livetv/EditChannelsPage"},
        {"[About] Right [Factory reset] Select", "Dialog"},
    };
    // A film from the phone covers what the PIN has opened. Back must then lead to the settings
    // and not to the opened page, and Select on the same entry has to ask for the PIN again.
    for (const auto &[way, page] : doors) {
        ASSERT_TRUE(viewer.walks({{way, "Keyboard"}, {"Up Up Up Up", page}}));
        Phone().call("playFile", "[\"" + media::path("h264-aac.mp4") + "\"]");
        ASSERT_TRUE(viewer.sees("player/PlayerPage"));
        EXPECT_TRUE(viewer.walks({{"Back", settings}, {"Select", "Keyboard"}, {"Back Left", settings}}));
        // Ends the film, so that the next door is tried without one in the background.
        Phone().call("stop");
    }

    // Also for keys that come so fast that they wait in a row.
    ASSERT_TRUE(viewer.walks({{"Left", settings},
                              {"[Parental control] Right [TV shows] Select", "Keyboard"},
                              {"Up Up Up Up", "Picker"},
                              {"Back", settings}}));
    // While the client is stopped, the keys pile up, and once it continues it receives them in one
    // go. No key may slip through to a protected entry before the lock is back.
    viewer.client().signal(SIGSTOP);
    tv::press("Back Back Select Down Down Down Down Right Select");
    viewer.client().signal(SIGCONT);
    EXPECT_TRUE(viewer.sees("Keyboard"));
}

} // namespace
} // namespace velmo::test
