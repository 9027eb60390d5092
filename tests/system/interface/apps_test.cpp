/*
 * Leads the running television through the life of an app: installing, upgrading, running, failing
 * and removing it. The tests pack apps for the maker program that the fixture starts, then send
 * remote keys through a Viewer. They judge by the pages it reaches, the pixels on the screen, the
 * client's log and the files under /.velmo. A newly packed app shows only after the catalogue has
 * been loaded again, so opensApps() has to come after packApp().
 */
#include "viewer.h"

#include <testapps.h>

#include <QDir>

#include <csignal>

namespace velmo::test {
namespace {

const QString appsPage = "apps/AppsPage";
const QString details = "apps/AppDetailsPage";
const QString running = "apps/AppPage";
const QString home = "home/HomePage";

/// An app that fills the screen with one colour.
QByteArray screenOf(const QByteArray &colour, const QByteArray &members = {})
{
    return "import QtQuick 2.15\nRectangle { color: " + colour + "\n" + members + "\n}";
}

/// Test apps stand first on the apps page, since they are featured and have no sort order.
class Apps : public testing::Test {
protected:
    // Setup is skipped before any test creates its Viewer, so that the client starts past it.
    void SetUp() override
    {
        Viewer::skipSetup();
        ASSERT_TRUE(maker.waitForOutput("ready"));
    }

    // Opens the apps page and waits for the catalogue that this visit loads. The log may hold
    // older "done" lines, so they are counted first: with 1 before, it takes a second one to
    // succeed.
    static testing::AssertionResult opensApps(Viewer &viewer)
    {
        const auto catalogues = [&] { return viewer.client().output().count("Loading apps list done"); };
        // The load made at the start must be over before the count is taken, or its end would pass
        // for that of the new one.
        if (!waitUntil([&] { return catalogues() > 0; }))
            return testing::AssertionFailure() << "no catalogue";
        const int before = catalogues();
        if (auto walked = viewer.walks({{"Home", home}, {"[Apps] Select", appsPage}}); !walked)
            return walked;
        return testing::AssertionResult(waitUntil([&] { return catalogues() > before; }));
    }

    Program maker{{"maker"}};
};

TEST_F(Apps, AreInstalledRunUpgradedAndRemovedWithTheRemote)
{
    // The new version has the same module with other contents, and a file more.
    const auto version = [](const QByteArray &type, const QByteArray &colour) -> Files {
        // main.qml is the same in both versions and asks for Pot.colour. Blue after the upgrade
        // therefore proves that the new module was read and not the old one remembered.
        return {
            {"main.qml", "import Paint 1.0\nimport Velmo.App 1.0\n" +
                             screenOf("Pot.colour",
                                      "Item { focus: true; Keys.onReturnPressed: App.set('list', [1, 2]) }")},
            {"imports/Paint/qmldir", "singleton Pot 1.0 " + type + ".qml"},
            {"imports/Paint/" + type + ".qml",
             "pragma Singleton\nimport QtQuick 2.15\nQtObject { property color colour: '" + colour + "' }"}};
    };
    packApp("paint", "1.0", version("Old", "red"));
    Viewer viewer;
    ASSERT_TRUE(opensApps(viewer));
    ASSERT_TRUE(viewer.walks({{"Select", details}, {"Select Select", running}}));
    EXPECT_TRUE(tv::waitForPixel(100, 100, Qt::red));
    EXPECT_EQ(viewer.client().output().count("Start downloading"), 1);
    // Select reaches the app as Return and makes it store a list, and Back leaves it. The file
    // checked next shows that the setting was saved.
    ASSERT_TRUE(viewer.walks({{"Select Back", appsPage}}));
    EXPECT_TRUE(waitUntil([] { return readFile("/.velmo/apps_data/paint/settings.json").contains("list"); }));

    packApp("paint", "1.1", version("New", "blue"));
    ASSERT_TRUE(opensApps(viewer));
    ASSERT_TRUE(viewer.walks({{"Select", details}, {"Select", running}}));
    EXPECT_TRUE(tv::waitForPixel(100, 100, Qt::blue));

    ASSERT_TRUE(
        viewer.walks({{"Back Info", details}, {"[Remove] Select", "Dialog"}, {"[Remove] Select", appsPage}}));
    // The removal must take the app's folder and, below, its settings as well; run_info is the
    // only name that may stay among the apps.
    EXPECT_TRUE(waitUntil([] { return namesIn("/.velmo/apps") == "run_info"; }));
    EXPECT_TRUE(waitUntil([] { return namesIn("/.velmo/apps_data").isEmpty(); }));
}

TEST_F(Apps, TheSamplesPlayAndKeepTheirSettings)
{
    Viewer viewer({"app://fourinarow"});
    ASSERT_TRUE(viewer.sees(running));
    ASSERT_TRUE(viewer.walks({{"Select Info Select Down Select Back", running}}));
    EXPECT_TRUE(waitForSetting("apps_data/fourinarow/settings.json", "foresight", 5));
    ASSERT_TRUE(viewer.walks({{"Back", home}}));

    ASSERT_TRUE(opensApps(viewer));
    // No test app is packed here, so a sample stands first. It is "doubles", as the settings file
    // checked next shows.
    ASSERT_TRUE(viewer.walks({{"Select Select", running}, {"Left Down Right Up Left Down Info Home", home}}));
    EXPECT_TRUE(
        waitUntil([] { return readFile("/.velmo/apps_data/doubles/settings.json").contains("column"); }));
    EXPECT_TRUE(
        viewer.walks({{"[Apps] Select Info", details}, {"[Settings] Select", running}, {"Back", details}}));
    EXPECT_TRUE(viewer.walks({{"Back [File Browser] Select", "local/LocalMedia"}}));
}

TEST_F(Apps, ADevelopersFolderBringsItsTileAndTakesItAlong)
{
    Viewer viewer;
    ASSERT_TRUE(opensApps(viewer));
    // The page is already open when the folder is written, so the tile has to appear without
    // another visit.
    writeFile("/.velmo/apps/mine/descriptor.xml", descriptorOf("mine"));
    writeFile("/.velmo/apps/mine/.local", {});
    EXPECT_TRUE(viewer.reaches("mine"));
    EXPECT_TRUE(QDir("/.velmo/apps/mine").removeRecursively());
    // Only the text after the last "focus {" tells the present state of the page. Earlier parts of
    // the log still name the app.
    EXPECT_TRUE(waitUntil([&] { return !viewer.client().output().section("focus {", -1).contains("mine"); }));
}

TEST_F(Apps, HomeLeadsHomeWhateverAnAppDoes)
{
    // Each case gives the app's code and the pages expected before and after OK. The endless loop,
    // for one, starts normally and must end on the error page.
    const struct {
        QByteArray members;
        /// On top once it has started, and after OK.
        QString first, then;
    } cases[] = {
        {"Keys.onPressed: event.accepted = true", running, running},
        {"Shortcut { sequence: 'Home'; context: Qt.ApplicationShortcut }", running, running},
        {"Timer { interval: 1; running: true; repeat: true; onTriggered: parent.forceActiveFocus() }",
         running, running},
        {"function look(item) { Array.from(item.children).forEach(look) }\n"
         "Keys.onReturnPressed: { let top = this; while (top.parent) top = top.parent; look(top) }",
         running, running},
        {"Keys.onReturnPressed: Qt.quit()", running, appsPage},
        {"Keys.onReturnPressed: { while (true) {} }", running, "AppError"},
        {"} syntax error {", "AppError", appsPage},
    };
    // The app is laid out as already installed, so each case only has to replace main.qml in its
    // folder.
    writeFile("/.velmo/apps/rogue/descriptor.xml", descriptorOf("rogue"));
    writeFile("/.velmo/apps/rogue/.extracted", {});
    packApp("rogue");
    Viewer viewer;
    viewer.excuse("/rogue/main.qml");
    for (const auto &[members, first, then] : cases) {
        SCOPED_TRACE(members.constData());
        writeFile("/.velmo/apps/rogue/main.qml", screenOf("'red'", members));
        ASSERT_TRUE(opensApps(viewer));
        // Home is pressed last, from whatever page the case has led to. The way back to the home
        // page must work from a stuck or failed app too.
        ASSERT_TRUE(viewer.walks({{"Select", first}, {"Select", then}, {"Home", home}}));
    }
}

TEST_F(Apps, AChangedPackageIsRefusedOnTheScreen)
{
    const QString package = packApp("changed")["package"].toString();
    // One letter changes and the length stays the same, so the size of the package cannot give it
    // away.
    writeFile(package, readFile(package).replace("main.qml", "main.qmL"));
    Viewer viewer;
    ASSERT_TRUE(opensApps(viewer));
    EXPECT_TRUE(viewer.walks({{"Select Select", "AppError"}, {"Select", details}}));
    // The refused package must leave nothing behind among the apps.
    EXPECT_EQ(namesIn("/.velmo/apps"), "");
}

TEST_F(Apps, AreWholeOrGoneAfterAPowerCutInAnyStep)
{
    // With this many files, a folder that was only partly filled shows in the count.
    constexpr int fileCount = 1500;
    Files files;
    for (int number = 0; number < fileCount; ++number)
        files["data/" + QString::number(number)] = "x";
    packApp("many", "1.0", files);
    const QString folder = "/.velmo/apps/many";

    Viewer viewer({"app://many"});
    // Gives back a question instead of an answer, so that waitUntil() can ask it again and again.
    const auto logged = [&](const char *text) {
        return [&viewer, text] { return viewer.client().output().contains(text); };
    };
    // Kills the client at the given moment, without time to tidy up, then checks the disk and
    // starts the client again. The app's folder may be missing, but if it exists it must be
    // complete.
    const auto cutsWhen = [&](const std::function<bool()> &moment) {
        // A client too quick for the moment to be seen ends the wait by showing the app, and the
        // kill then falls after the installation.
        const auto orDone = [&] { return moment() || logged("showing apps/AppPage")(); };
        ASSERT_TRUE(waitUntil(orDone));
        viewer.client().signal(SIGKILL);
        viewer.client().waitForExit();
        if (QFile::exists(folder)) {
            EXPECT_EQ(namesIn(folder), ".extracted data descriptor.xml main.qml");
            EXPECT_EQ(namesIn(folder + "/data").split(' ').size(), fileCount);
        }
        viewer.restartClient();
    };
    cutsWhen(logged("Start downloading"));
    cutsWhen(logged("application downloaded"));
    // This cut falls while the files are still being unpacked in the draft folder, before the
    // app's own folder is complete.
    cutsWhen([] { return QFile::exists("/.velmo/apps/.many.draft/data"); });
    ASSERT_TRUE(waitUntil(logged("showing apps/AppPage")));

    packApp("many", "2.0", files);
    viewer.restartClient();
    // The cut now falls while the old version makes room for the new one, when neither may be
    // there.
    cutsWhen(logged("Uninstalling app"));
    ASSERT_TRUE(waitUntil(logged("showing apps/AppPage")));
    EXPECT_TRUE(readFile(folder + "/descriptor.xml").contains("2.0"));
    // A draft left over from a cut must be cleared away in the end.
    EXPECT_TRUE(waitUntil([] { return !namesIn("/.velmo/apps").contains("draft"); }));
}

} // namespace
} // namespace velmo::test
