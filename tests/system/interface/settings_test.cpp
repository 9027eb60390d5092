// The set-up, the home screen and the settings, worked with the remote control.

#include "viewer.h"

#include <support/webserver.h>

#include <QDir>
#include <QLocale>
#include <QPointer>

namespace velmo::test {
namespace {

const QString home = "home/HomePage";
const QString settings = "settings/SettingsPage";
const QString setup = "setup/SetupPage";
const QString keepPicture = "settings/KeepPictureDialog";
// The first step of many walks here. It fits only the English interface; the Spanish test writes
// its own.
const Step toSettings{"[Settings] Select", settings};

TEST(Setup, LeadsToTheHomeScreenAndResumesAfterAPowerCut)
{
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    // Goes back from the resolutions to change the language. The answer is then looked for under
    // its French name, so the choice must have taken effect at once.
    ASSERT_TRUE(viewer.walks({{"[English] Select [1080p] Back [Français] Select [1080p] Select", keepPicture},
                              {"[Garder] Select", setup}}));
    // The restart below must not come before the progress is on disk, or the set-up would rightly
    // begin at an earlier question.
    ASSERT_TRUE(waitForSetting("settings2.json", "ftuInitialState", 2));
    EXPECT_TRUE(waitForSetting("settings2.json", "language", int(QLocale::French)));
    EXPECT_TRUE(waitForSetting("settings2.json", "resolution", 1));

    viewer.restartClient();
    ASSERT_TRUE(viewer.sees(setup));
    // The language and the picture are not asked for again: the first list after the restart is
    // already the one about the network.
    ASSERT_TRUE(viewer.walks({{"[Câble réseau] Select", "settings/ConnectingDialog"}}));
    ASSERT_TRUE(viewer.sees(setup));
    ASSERT_TRUE(viewer.walks({{"[Configurer plus tard] Select", home}}));
    // The value that Viewer::skipSetup writes. With it the next start goes straight to the home
    // screen.
    ASSERT_TRUE(waitForSetting("settings2.json", "ftuInitialState", 5));

    viewer.restartClient();
    EXPECT_TRUE(viewer.sees(home));
}

TEST(Setup, SuggestsTheBestPictureThatTheTelevisionHas)
{
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    // Nothing is picked by name, so what gets confirmed is the entry that has the focus by itself.
    // The picture must then have 1080 lines.
    ASSERT_TRUE(viewer.walks({{"Select Select", keepPicture}, {"[Keep] Select", setup}}));
    ASSERT_TRUE(viewer.walks({{"Select [Set up later] Select", home}}));
    EXPECT_EQ(tv::screenshot().height(), 1080);
}

TEST(Setup, TakesTheTimeZoneFromTheMakersServer)
{
    Program maker({"maker"}, {"PC_TIME_ZONE=America/Denver"});
    // The server has to be listening before the client starts and asks it.
    ASSERT_TRUE(maker.waitForOutput("ready"));
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    EXPECT_TRUE(waitForSetting("devicesettings.json", "time.timezone", "America/Denver"));
}

TEST(Setup, OffersWhatATelevisionShowsThatIsSwitchedOnLater)
{
    // Begins after the first question, so that the resolutions are offered right away.
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 1})");
    // Set before the viewer exists, because programs take over the environment at their start.
    qputenv("BOARD_SETUP", "hdmi off");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    // With the television off there is still a list to choose from. It has to be open before the
    // television comes on, since the test is about its growing.
    ASSERT_TRUE(viewer.reaches("720p"));
    tv::command("hdmi on");
    EXPECT_TRUE(viewer.reaches("1080p"));
}

TEST(Home, AHeldOkOrBackCountsOnce)
{
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings}));
    // Held for 1200 ms, long enough for a key to repeat.
    const auto hold = [](const char *key) { return run({"tvctl", "hold", key, "1200"}).status == 0; };
    // Repeated, OK would go on into the picker, and Back on to the home screen.
    ASSERT_TRUE(hold("Select"));
    ASSERT_TRUE(viewer.walks({{"Left [Parental control] Right Select", "Keyboard"}}));
    // The output reaches back to the client's start, so this also catches a picker that opened and
    // closed again before the walk.
    EXPECT_FALSE(viewer.client().output().contains("showing Picker"));
    ASSERT_TRUE(hold("Back"));
    EXPECT_TRUE(viewer.walks({{"Left [Network] Right [Wi-Fi] Select", "settings/WifiPage"}}));
}

TEST(Home, LoadsTheNetworkResourcesAndOpensItsSections)
{
    Viewer::skipSetup();
    Program maker({"maker"});
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({
        {"[Live TV] Select", "livetv/ScanPage"},
        {"Back", home},
        {"[Media] Select", "media/MediaPage"},
        {"Info", "Picker"},
        {"Home", home},
        toSettings,
        {"Back", home},
    }));
    EXPECT_TRUE(viewer.client().waitForOutput("all resources loaded and connected"));
}

TEST(Settings, EveryScreenOpens)
{
    // The labels in the steps below are the Spanish ones, which follow from this language.
    Viewer::skipSetup(R"("language": 111)");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    QList<Step> steps{{"[Configuración] Select", settings}};
    // Adds a pair of steps, there and back: visit("[3D]", "Picker") gives "[3D] Select" to the
    // picker and "Back" to the settings. The keys continue from the entry visited before, which is
    // why a "Left" is needed to change the section.
    const auto visit = [&](const QString &keys, const QString &page) {
        steps << Step{keys + " Select", page} << Step{"Back", settings};
    };
    for (const char *keys : {"Right [Resolución]", "[3D]", "[Fondo]", "[Protector de pantalla]",
                             "Left [Sonido] Right [Sonido de los botones]", "[Audio de la TV en vivo]",
                             "Left [Hora e idioma] Right [Idioma]", "[Zona horaria]"})
        visit(keys, "Picker");
    visit("Left [Control parental] Right", "Keyboard");
    visit("Left [Red] Right [Wi-Fi]", "settings/WifiPage");
    visit("[Dirección IP]", "settings/AddressPage");
    visit("Left [Dispositivos] Right [Nombre]", "Keyboard");
    visit("[Teléfono como control remoto]", "Dialog");
    visit("[Unidades USB]", "media/MediaPage");
    visit("Left [Acerca de] Right [Actualización de software]", "system/UpdatePage");
    visit("[Reiniciar]", "system/RebootDialog");
    visit("[Restablecer valores de fábrica]", "Dialog");
    // The service page has no entry to select; it opens on this sequence of keys, pressed on the
    // home screen.
    steps << Step{"Home", home}
          << Step{"Right Down Left Up PlayPause Right Down Left Up PlayPause", "settings/ServicePage"};
    EXPECT_TRUE(viewer.walks(steps));
}

TEST(Settings, OkTwiceLeavesADownloadToItselfAndItsFailureBringsTheOfferBack)
{
    constexpr char check[] = "/api/hx7100upgrade";
    WebServer maker(QUrl("http://127.0.0.1:8780"));
    maker.answer(check, {200, R"({"version": "9.0.0.0", "size": 10, "url": ")" +
                                  maker.url("/image").toUtf8() + R"("})"});
    // Becomes null by itself when the socket is deleted, so the test can ask whether the download
    // still exists without touching a dead object.
    QPointer<QTcpSocket> download;
    maker.handle("/image", [&](const HttpRequest &, QTcpSocket *socket) {
        // Announces ten bytes and sends five, so the download stays open for as long as the test
        // wants.
        socket->write(HttpResponse().head(10) + "12345");
        download = socket;
    });
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"[About] Right [Software update] Select", "system/UpdatePage"}}));
    ASSERT_TRUE(viewer.reaches("Download"));
    tv::press("Select");
    ASSERT_TRUE(waitUntil([&] { return !download.isNull(); }));
    // The second OK leaves the page. It must neither start another download nor end this one.
    tv::press("Select");
    ASSERT_TRUE(viewer.sees(settings));

    ASSERT_FALSE(download.isNull());
    // Counted before the connection breaks, so that the check which follows the failure is certain
    // to exceed it.
    const int checks = maker.count(check);
    // Half of the image is missing, so this counts as a failure, after which the client has to ask
    // for the offer again.
    download->disconnectFromHost();
    EXPECT_TRUE(waitUntil([&] { return maker.count(check) > checks; }));
}

TEST(Settings, ChangesSurviveARestartWithoutANetwork)
{
    // One point of the background, compared by its tint rather than by an exact colour: bluish at
    // first, reddish with Ember.
    const auto glow = [] { return tv::pixel(1000, 125); };
    const auto isEmber = [&] { return glow().red() > glow().blue(); };
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(waitUntil([&] { return glow().blue() > glow().red(); }));
    ASSERT_TRUE(viewer.walks({
        toSettings,
        {"Right [Background] Select [Ember] Select", settings},
        {"[Screen saver] Select [After 30 min] Select", settings},
        {"Left [Devices] Right [Name] Select", "Keyboard"},
        {"Down Select Up Up Select Up Select PlayPause", settings},
    }));
    EXPECT_TRUE(waitUntil(isEmber));
    // Both files have to be written before the restart, since the new client knows nothing but
    // what they hold.
    ASSERT_TRUE(waitForSetting("devicesettings.json", "manual_name", "02005E100001qZ"));
    ASSERT_TRUE(
        waitForSetting("settings2.json", "backgroundImage", "/opt/velmo/skin/velmo/backgrounds/ember.jpg"));

    viewer.restartClient();
    ASSERT_TRUE(viewer.sees(home));
    EXPECT_TRUE(waitUntil(isEmber));
    // The background can be seen, but the screen saver's time cannot, so the log has to tell it.
    EXPECT_TRUE(viewer.client().waitForOutput("Set screen saver timeout to 30 minutes"));
}

TEST(Settings, AnUnconfirmedResolutionIsTakenBackAndNotSaved)
{
    const auto showsLines = [](int lines) {
        return waitUntil([=] { return tv::screenshot().height() == lines; });
    };
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"Right [Resolution] Select [1080p] Select", keepPicture}}));
    // The change must be seen first. The screen starts with 720 lines, so the next check would
    // otherwise pass before anything had happened.
    ASSERT_TRUE(showsLines(1080));
    EXPECT_TRUE(showsLines(720)); // Nobody answers.
    EXPECT_TRUE(viewer.sees(settings));

    ASSERT_TRUE(viewer.walks({{"[Resolution] Select [1080p] Select", keepPicture}}));
    ASSERT_TRUE(showsLines(1080));
    // Ends the client while the question is still open. The new one has to start with the old
    // picture, because the choice was never confirmed.
    viewer.restartClient();
    EXPECT_TRUE(showsLines(720));
    // The setting may be absent or have another value; only a 1 here, with or without blanks
    // around the colon, would mean that the trial was saved.
    EXPECT_THAT(readFile("/.velmo/settings2.json").toStdString(),
                Not(testing::ContainsRegex("resolution\" *: *1")));
}

TEST(Settings, AResolutionThatTheServerWasStartedWithStays)
{
    Viewer::skipSetup();
    // Server and client are started by hand, since the Viewer's constructor has no way to pass the
    // server an argument.
    const Server server({"-res", "1"});
    const Program client({"client", "--standalone"});
    // The height says nothing about the client until it has drawn something: by then it could have
    // put its own resolution in place of the server's.
    ASSERT_TRUE(waitUntil([] { return tv::pixel(600, 130).value() > 0; }));
    EXPECT_EQ(tv::screenshot().height(), 1080);
}

TEST(Settings, AResolutionThatWasTakenBackCanBeChosenAgainBeforeTheTelevisionFollows)
{
    // `server` looks for the client with every change of mode, and so answers late.
    writeFile("/tmp/slow/pidof", "#!/bin/sh\nsleep 0.4\nexec /bin/pidof \"$@\"\n");
    QFile::setPermissions("/tmp/slow/pidof", QFile::ReadOwner | QFile::ExeOwner);
    // The slow script is found before the real pidof, for as long as its directory comes first. It
    // calls the real one by its full path and so does not call itself.
    qputenv("PATH", "/tmp/slow:" + qgetenv("PATH"));
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"Right [Resolution] Select [1080p] Select", keepPicture}}));
    // The server has been asked for 1080p but is still busy. Going back now makes the next choice
    // overtake the answers to the first.
    ASSERT_TRUE(viewer.server().waitForOutput(R"("resolution":1})"));
    EXPECT_TRUE(viewer.walks({
        {"[Go back] Select", settings},
        {"[Resolution] Select [1080p] Select", keepPicture},
        {"[Keep] Select", settings},
    }));
}

TEST(Settings, TheOpenListOfResolutionsFollowsTheTelevision)
{
    Viewer::skipSetup();
    // The television begins without 1080p, so that this entry can only come from the change made
    // while the list is open.
    qputenv("BOARD_SETUP", "hdmi modes 480p,720p");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"Right [Resolution] Select [480p]", "Picker"}}));
    tv::command("hdmi modes 480p,720p,1080p");
    EXPECT_TRUE(viewer.reaches("1080p"));

    // Whatever else changes leaves the focus alone.
    const auto moves = [&] { return viewer.client().output().count("focus {"); };
    const int before = moves();
    tv::command("hdmi 3d lr");
    ASSERT_TRUE(viewer.server().waitForOutput(R"("modes":["lr"]})"));
    // That nothing happens cannot be waited for. Once the server has passed on the change, the
    // client gets half a second to react wrongly.
    runFor(500ms);
    EXPECT_EQ(moves(), before);
}

TEST(Settings, ALanguageThatCannotBeSavedIsToldOf)
{
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings}));
    // A directory with something in it takes the place of the temporary file. It can be neither
    // opened for writing nor simply removed, so saving fails.
    ASSERT_TRUE(QDir().mkpath("/.velmo/settings2.json.tmp/in the way"));
    // The language is still changed and the settings come back; the failure shows only in the
    // message.
    ASSERT_TRUE(viewer.walks({{"[Time and language] Right [Language] Select [Français] Select", settings}}));
    EXPECT_TRUE(tv::waitForPixel(640, 54, QColor("#171D30"))); // The message.
}

TEST(Settings, AnOlderFilesPinMayHaveAnyLength)
{
    Viewer::skipSetup();
    // Two digits, where the other tests use four. The file is written before the start, so the
    // client has to accept it as it is.
    writeFile("/.velmo/devicesettings.json", R"({"parental": {"lock_code": "11"}})");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"[Parental control] Right [TV shows] Select", "Keyboard"}}));
    // Two digits and the confirmation have to be enough; a keyboard that insisted on four would
    // stay open.
    EXPECT_TRUE(viewer.walks({{"Select Select PlayPause", "Picker"}}));
}

TEST(Settings, RatingLimitsNeedThePin)
{
    Viewer::skipSetup();
    writeFile("/.velmo/devicesettings.json", R"({"parental": {"lock_code": "2570"}})");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"[Parental control] Right [TV shows] Select", "Keyboard"}}));
    // Had the wrong PIN opened the picker, the following keys would have closed it again.
    ASSERT_TRUE(viewer.walks(
        {{"Up Up Up Up Right Select PlayPause Right Select", "Picker"}, {"[Up to TV-G] Select", settings}}));
    // The limit appears under client_data, not beside the lock_code that was written above.
    EXPECT_TRUE(waitForSetting("devicesettings.json", "client_data.parental.tvguidelines", "TV-G"));
    // An empty limit would now refuse every film.
    EXPECT_TRUE(waitForSetting("devicesettings.json", "client_data.parental.tvmpaa", "NR"));
}

TEST(Settings, RestartAsksFirstAndNamesItsCause)
{
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings,
                              {"[About] Right [Restart] Select", "system/RebootDialog"},
                              {"[Restart] Select", "system/FarewellPage"}}));
    // The reboot is looked for in the list of recorded calls, so the box under test need not
    // really go down.
    EXPECT_TRUE(waitUntil([] { return readFile("/tmp/calls").contains("reboot -f"); }));
    // The cause is left in a file, as it has to outlast the restart.
    EXPECT_EQ(readFile("/.velmo/last_reboot"), "5");
}

} // namespace
} // namespace velmo::test
