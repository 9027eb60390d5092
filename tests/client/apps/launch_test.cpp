/*
 * Each test puts app folders on disk or offers packages from the catalogue, then launches by id
 * and compares the text that comes back. That text is the path or address that was run, an error,
 * or either of these after "started, complete, " when a package was fetched first. The manager,
 * the settings and the run times all work on the same folders, so a test prepares its files before
 * the step that reads them. Results that settle later are polled with waitUntil.
 */
#include "appstest.h"

#include "apps/applibrary.h"
#include "apps/runinfo.h"
#include "http/networkaccessmanagerfactory.h"

#include <QDir>
#include <QJSEngine>
#include <QQmlComponent>
#include <QQmlEngine>

namespace velmo::test {
namespace {

using Launch = AppsTest;

TEST_F(Launch, OnlyBuiltInAndDevelopersAppsStartWithoutTheCatalogue)
{
    place("installed");
    place("mine", ".local");
    place("odd", ".local", 0, "1.0", "flash");
    place("halfway", "other");
    EXPECT_EQ(manager().installedApps().keys().join(' '), "filebrowser installed mine odd");
    // Placed after the manager has listed its apps, so its launch below shows that a folder added
    // later is still found.
    place("later", ".local");

    EXPECT_EQ(launch("installed"), "App id not found on server: installed");
    // An id with path steps in it is not followed to the folder of "mine"; it counts as unknown.
    EXPECT_EQ(launch("../apps/mine"), "App id not found on server: ../apps/mine");
    EXPECT_EQ(launch("odd"), "App type: flash is not recognized, for appId: odd");
    EXPECT_EQ(launch("filebrowser"), "local/LocalMedia.qml");
    EXPECT_EQ(launch("later"), appsFolder + "later/main.qml");
    EXPECT_EQ(launch("mine"), appsFolder + "mine/main.qml");
    EXPECT_EQ(manager().currRunningAppPath(), appsFolder + "mine");
}

TEST_F(Launch, TheCatalogueNeverReplacesADevelopersApp)
{
    place("mine", ".local");
    // This folder has the marker and nothing to run. The launch must fail without unpacking the
    // offered package into it, so the marker is still its sole content afterwards.
    writeFile(appsFolder + "broken/.local", {});
    offer({packApp("mine", "2.0"), packApp("broken")});
    EXPECT_EQ(launch("mine"), appsFolder + "mine/main.qml");
    EXPECT_EQ(manager().currRunningAppVersion(), "1.0");
    EXPECT_EQ(launch("broken"), "App id not found on server: broken");
    EXPECT_EQ(namesIn(appsFolder + "broken"), ".local");
}

TEST_F(Launch, TheCatalogueServesOnceADevelopersAppIsRemoved)
{
    // The local version is higher than the offered 1.0. Once the folder is gone that must not
    // matter: the launch fetches 1.0 although 9.0 ran before.
    place("mine", ".local", 0, "9.0");
    offer({packApp("mine")});
    EXPECT_EQ(launch("mine"), appsFolder + "mine/main.qml");
    EXPECT_TRUE(QDir(appsFolder + "mine").removeRecursively());
    EXPECT_FALSE(AppLibrary().describe("mine")["installed"].toBool());
    EXPECT_EQ(launch("mine"), "started, complete, " + appsFolder + "mine/main.qml");
    EXPECT_EQ(manager().currRunningAppVersion(), "1.0");
}

TEST_F(Launch, AWebAppGetsItsArgumentsAsAQuery)
{
    offer({packApp("web", "1.0", {{"main.url", " http://tv.example/a b?x=%2B1#top\n"}})});
    EXPECT_EQ(launch("web"), "started, complete, http://tv.example/a%20b?x=%2B1#top");
    // Arguments go behind the existing query and before the fragment, q ahead of z. In the value
    // of q, "+" becomes %2B, the space %20, "&" %26 and "%2F" %252F, so the page decodes exactly
    // what was passed. The %2B that the address already had is left alone.
    EXPECT_EQ(launch("web", {{"z", 3}, {"q", "a+b &%2F é"}}),
              "http://tv.example/a%20b?x=%2B1&q=a%2Bb%20%26%252F%20%C3%A9&z=3#top");
}

TEST_F(Launch, ADevelopersFolderSaysOfItselfWhatTheCatalogueWould)
{
    place("mine", ".local", 0, "1.0", "html");
    writeFile(appsFolder + "mine/listing.json", R"({"name": "My App", "options": {"back_key": 461}})");
    writeFile(appsFolder + "mine/splash.svg", "<svg/>");
    QVariantMap options;
    QObject::connect(&manager(), &AppManager::runHtmlApp,
                     [&](auto, auto, auto, auto, const QVariantMap &asked) { options = asked; });
    launch("mine");
    EXPECT_EQ(options["back_key"], 461);
    const QVariantMap facts = AppLibrary().describe("mine");
    EXPECT_EQ(facts["name"], "My App");
    EXPECT_EQ(facts["splash"], "file://" + appsFolder + "mine/splash.svg");
    EXPECT_FALSE(facts["thumb"].toString().startsWith("image:"));
}

TEST_F(Launch, PicturesFromTheNetworkLeaveNoFiles)
{
    // The far expiry date lets a cache keep the answer; without it the test could pass because
    // nothing was worth storing.
    server.answer("/dot.ppm", {200, "P6 1 1 255\nxyz", {"Expires: Fri, 01 Jan 2100 00:00:00 GMT"}});
    auto *factory = client().networkAccessManagerFactory();
    const QString before = namesIn("/tmp/velmo");
    {
        // The engine lives in a scope of its own because the files have to be gone once it is
        // destroyed, not when the client ends.
        QQmlEngine engine;
        engine.setNetworkAccessManagerFactory(factory);
        QQmlComponent component(&engine);
        component.setData("import QtQuick 2.15\nImage { source: '" + server.url("/dot.ppm").toUtf8() + "' }",
                          {});
        const std::unique_ptr<QObject> picture(component.create());
        EXPECT_TRUE(waitUntil([&] { return picture->property("progress") == 1; }));
        // Proves that something was stored while the engine lived, which gives the last check its
        // meaning.
        EXPECT_NE(namesIn("/tmp/velmo"), before);
    }
    EXPECT_EQ(namesIn("/tmp/velmo"), before);
}

TEST_F(Launch, TheLastRunOutlastsARestart)
{
    const QDateTime then({2013, 5, 6}, {7, 8, 9});
    // The expected bytes are a count of 2, then "b" with an empty time, then "a" with Julian day
    // 0x257b63 (2456419, which is 6 May 2013) and 0x0187fba8 milliseconds (25689000, which is
    // 7:08:09). The layout must stay as it is, or files from earlier runs become unreadable.
    const QByteArray bytes = RunInfo::encode({{"a", then}, {"b", {}}});
    EXPECT_EQ(bytes, QByteArray::fromHex(
                         "00000002 000000020062 00000000 ffffffff 00 000000020061 00257b63 0187fba8 00"));
    // A file cut short by one byte yields no entries at all, not the ones before the cut.
    EXPECT_TRUE(RunInfo::decode(bytes.chopped(1)).isEmpty());

    place("a", ".local");
    writeFile(appsFolder + "run_info", bytes);
    EXPECT_EQ(manager().installedApps()["a"]->lastRunTime(), then);
    launch("a");
    EXPECT_TRUE(waitUntil([&] { return RunInfo::decode(readFile(appsFolder + "run_info"))["a"] > then; }));
    // "b" has no folder, so its entry is dropped when the file is rewritten, while the built-in
    // app gains one.
    EXPECT_EQ(RunInfo::decode(readFile(appsFolder + "run_info")).keys().join(' '), "a filebrowser");
}

TEST_F(Launch, AnAppIsAsLargeAsAllThatItKeeps)
{
    place("program", ".extracted", 50'000);
    place("page", ".extracted", 1'000);
    writeFile("/.velmo/apps_data/page/web/film", QByteArray(100'000, 'x'));
    // Data of an app that isn't installed. The total is 50,000 + 1,000 + 100,000 = 151,000, under
    // the limit below; with this film counted it would be 251,000.
    writeFile("/.velmo/apps_data/gone/web/film", QByteArray(100'000, 'x'));
    manager();
    AppLibrary library;
    library.measureData();
    EXPECT_TRUE(waitUntil([&] { return library.describe("page")["size"].toInt() > 100'000; }));
    EXPECT_EQ(library.installedIds().join(' '), "page program");
    EXPECT_LT(library.space()["apps"].toInt(), 200'000);
}

TEST_F(Launch, EachAppHasSettingsOfItsOwn)
{
    place("a", ".local");
    place("b", ".local");
    EXPECT_FALSE(manager().setAppSetting("key", 1) || manager().saveAppSetting() ||
                 manager().resetAppSetting());

    launch("a");
    {
        // The script value depends on this engine, which is gone before the setting is read back.
        // The list therefore has to be turned into plain data in time.
        QJSEngine engine;
        manager().setAppSetting("list", QVariant::fromValue(engine.evaluate("['x', 'y']")));
    }
    launch("a");
    launch("b");
    EXPECT_FALSE(manager().appSetting("list").isValid());
    launch("a");
    EXPECT_EQ(manager().appSetting("list").toStringList().join(' '), "x y");

    EXPECT_TRUE(manager().resetAppSetting());
    EXPECT_FALSE(manager().appSetting("list").isValid());
    EXPECT_EQ(namesIn("/.velmo/apps_data/a"), "");

    // An empty id would mean the folder of all apps' data, and ".." the one above it, so both are
    // refused before anything is erased.
    EXPECT_FALSE(manager().eraseAppData("") || manager().eraseAppData("..") ||
                 manager().prepareAppSettings("../x"));
    EXPECT_TRUE(manager().eraseAppData("a"));
    launch("b");
    EXPECT_TRUE(waitUntil([] { return namesIn("/.velmo/apps_data") == "b"; }));

    // A plain file where the app's data folder belongs makes preparing the settings fail, and the
    // launch reports that instead of running the app.
    writeFile("/.velmo/apps_data/a", "in the way");
    EXPECT_EQ(launch("a"), "Error loading settings for app: a");
}

} // namespace
} // namespace velmo::test
