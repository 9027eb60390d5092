// The set-up, the home screen and the settings, worked with the remote control.

#include "viewer.h"

#include <QLocale>

namespace velmo::test {
namespace {

const QString home = "home/HomePage";
const QString settings = "settings/SettingsPage";
const QString setup = "setup/SetupPage";
const QString keepPicture = "settings/KeepPictureDialog";
const Step toSettings{"Right Right Right Right Right Select", settings};

TEST(Setup, LeadsToTheHomeScreenAndResumesAfterAPowerCut)
{
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    ASSERT_TRUE(
        viewer.walks({{"Select Back Down Down Select Up Select", keepPicture}, {"Right Select", setup}}));
    ASSERT_TRUE(waitForSetting("settings2.json", "ftuInitialState", 2));
    EXPECT_TRUE(waitForSetting("settings2.json", "language", int(QLocale::French)));
    EXPECT_TRUE(waitForSetting("settings2.json", "resolution", 1));

    viewer.restartClient();
    ASSERT_TRUE(viewer.sees(setup));
    ASSERT_TRUE(viewer.walks({{"Up Select", "settings/ConnectingDialog"}}));
    ASSERT_TRUE(viewer.sees(setup));
    ASSERT_TRUE(viewer.walks({{"Down Down Select", home}}));
    ASSERT_TRUE(waitForSetting("settings2.json", "ftuInitialState", 5));

    viewer.restartClient();
    EXPECT_TRUE(viewer.sees(home));
}

TEST(Setup, TakingWhatIsOfferedChangesNothing)
{
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    ASSERT_TRUE(viewer.walks({{"Select Select Select Down Down Select", home}}));
    EXPECT_EQ(tv::screenshot().height(), 720);
}

TEST(Setup, TakesTheTimeZoneFromTheMakersServer)
{
    Program maker({"maker"}, {"PC_TIME_ZONE=America/Denver"});
    ASSERT_TRUE(maker.waitForOutput("ready"));
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(setup));
    EXPECT_TRUE(waitForSetting("devicesettings.json", "time.timezone", "America/Denver"));
}

TEST(Home, AHeldOkOrBackCountsOnce)
{
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings}));
    const auto hold = [](const char *key) { return run({"tvctl", "hold", key, "1200"}).status == 0; };
    // Repeated, OK would go on into the picker, and Back on to the home screen.
    ASSERT_TRUE(hold("Select"));
    ASSERT_TRUE(viewer.walks({{"Left Down Down Down Down Right Select", "Keyboard"}}));
    EXPECT_FALSE(viewer.client().output().contains("showing Picker"));
    ASSERT_TRUE(hold("Back"));
    EXPECT_TRUE(viewer.walks({{"Left Down Right Select", "settings/WifiPage"}}));
}

TEST(Home, LoadsTheNetworkResourcesAndOpensEverySection)
{
    Viewer::skipSetup();
    Program maker({"maker"});
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({
        {"Select", "livetv/ScanPage"},
        {"Back", home},
        {"Right Select", "home/EmptyPage"},
        {"Select", home},
        {"Right Select", "home/EmptyPage"},
        {"Home", home},
        {"Right Select", "media/MediaPage"},
        {"Info", "Picker"},
        {"Home", home},
        {"Right Select", "home/EmptyPage"},
        {"Back", home},
        {"Right Right Select", settings},
        {"Back", home},
    }));
    EXPECT_TRUE(viewer.client().waitForOutput("all resources loaded and connected"));
}

TEST(Settings, EveryScreenOpens)
{
    Viewer::skipSetup(R"("language": 111)");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    QList<Step> steps{toSettings};
    const auto visit = [&](const QString &keys, const QString &page) {
        steps << Step{keys + " Select", page} << Step{"Back", settings};
    };
    for (const char *keys : {"Right", "Down", "Down Down", "Down", // Display
                             "Left Down Right", "Down",            // Sound
                             "Left Down Down Right", "Down"})      // Time and language
        visit(keys, "Picker");
    visit("Left Down Right", "Keyboard");
    visit("Left Down Right", "settings/WifiPage");
    visit("Down Down", "settings/AddressPage");
    visit("Left Down Right", "Keyboard");
    visit("Down", "Dialog");
    visit("Down", "media/MediaPage");
    visit("Left Down Right", "system/UpdatePage");
    visit("Down Down", "system/RebootDialog");
    visit("Down", "Dialog");
    steps << Step{"Home", home}
          << Step{"Right Down Left Up PlayPause Right Down Left Up PlayPause", "settings/ServicePage"};
    EXPECT_TRUE(viewer.walks(steps));
}

TEST(Settings, ChangesSurviveARestartWithoutANetwork)
{
    const auto glow = [] { return tv::pixel(1000, 125); };
    const auto isEmber = [&] { return glow().red() > glow().blue(); };
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(waitUntil([&] { return glow().blue() > glow().red(); }));
    ASSERT_TRUE(viewer.walks({toSettings}));
    tv::press("Right Down Down Down Select Up Up Select"); // Background: Ember
    tv::press("Down Select Down Down Select");             // Screen saver: 30 minutes
    tv::press("Left Down Down Down Down Down Down Right Select Down Select Up Up Select Up Select PlayPause");
    EXPECT_TRUE(waitUntil(isEmber));
    ASSERT_TRUE(waitForSetting("devicesettings.json", "manual_name", "qZ"));
    ASSERT_TRUE(
        waitForSetting("settings2.json", "backgroundImage", "/opt/velmo/skin/velmo/backgrounds/ember.jpg"));

    viewer.restartClient();
    ASSERT_TRUE(viewer.sees(home));
    EXPECT_TRUE(waitUntil(isEmber));
    EXPECT_TRUE(viewer.client().waitForOutput("Set screen saver timeout to 30 minutes"));
}

TEST(Settings, AnUnconfirmedResolutionIsTakenBackAndNotSaved)
{
    const auto showsLines = [](int lines) {
        return waitUntil([=] { return tv::screenshot().height() == lines; }, 40s);
    };
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"Right Select Up Select", keepPicture}}));
    ASSERT_TRUE(showsLines(1080));
    EXPECT_TRUE(showsLines(720)); // Nobody answers.
    EXPECT_TRUE(viewer.sees(settings));
    EXPECT_THAT(readFile("/.velmo/settings2.json").toStdString(),
                Not(testing::ContainsRegex("resolution\" *: *1")));
}

TEST(Settings, RatingLimitsNeedThePin)
{
    const QString ones = "Select Select Select Select";
    Viewer::skipSetup();
    writeFile("/.velmo/devicesettings.json", R"({"parental": {"lock_code": "2222"}})");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(viewer.walks({toSettings, {"Down Down Down Down Right Down Select", "Keyboard"}}));
    // Had the wrong PIN opened the picker, the following keys would have closed it again.
    ASSERT_TRUE(viewer.walks({{ones + " Right " + ones, "Picker"}, {"Down Down Down Select", settings}}));
    EXPECT_TRUE(waitForSetting("devicesettings.json", "client_data.parental.tvguidelines", "TV-G"));
    // An empty limit would now refuse every film.
    EXPECT_TRUE(waitForSetting("devicesettings.json", "client_data.parental.tvmpaa", "NR"));
}

TEST(Settings, RestartAsksFirstAndNamesItsCause)
{
    Viewer::skipSetup();
    Viewer viewer;
    ASSERT_TRUE(viewer.sees(home));
    ASSERT_TRUE(
        viewer.walks({toSettings,
                      {"Down Down Down Down Down Down Down Right Down Down Select", "system/RebootDialog"},
                      {"Right Select", "system/FarewellPage"}}));
    EXPECT_TRUE(waitUntil([] { return readFile("/tmp/calls").contains("reboot -f"); }));
    EXPECT_EQ(readFile("/.velmo/last_reboot"), "5");
}

} // namespace
} // namespace velmo::test
