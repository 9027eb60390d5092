/*
 * Tests the JSON document that is kept in a local file and matched with a server, first bare and
 * then through DeviceSettings and UserProfile. A document has to be loaded before it takes or
 * gives values; changes then mark top-level keys as dirty until a save has written them. Loads and
 * saves end later in the event loop, so the tests wait for recorded results or for a state.
 * Several tests change the file behind the document's back, to see whether memory or disk wins.
 */
#include "helpers.h"
#include "settings/devicesettings.h"
#include "settings/userprofile.h"

#include <support/logcapture.h>

#include <QQmlEngine>

using namespace velmo;
using namespace velmo::test;

namespace {

/// The document by itself, without a subclass that changes it.
struct Document : ServerStoredSettings {
    // The lists record results in the order in which they arrive, so a test can check how often a
    // load or save ended as well as how.
    Document() : ServerStoredSettings(deviceFile)
    {
        connect(this, &Document::settingsSaved, [this](bool ok) { saves.append(ok); });
    }
    QString endpoint() const override { return {}; }
    QString type() const override { return "document"; }
    QStringList secretKeys() const override { return {}; }
    // Stored as a number; 0 is NoError.
    void onLoadComplete(QNetworkReply::NetworkError error) override { loads.append(error); }

    QList<int> loads;
    QList<bool> saves;
};

} // namespace

TEST(ServerStoredSettings, AddressesValuesByDottedKeys)
{
    writeFile(deviceFile, R"({"text":"t", "none":null, "a":{"b":1}})");
    Document document;
    // Before a load even the caller's default is withheld, and set() refuses, so no early value
    // can be mixed into a document that is not there yet.
    EXPECT_FALSE(document.get("text", "default").isValid());
    EXPECT_FALSE(document.set("text", "early"));
    ASSERT_TRUE(document.loadFromLocalFile());

    // Empty parts between dots are skipped, so ".a..b." reads a.b. Case counts, and a key without
    // parts or one that leads through a text gives the default. A stored null is present and gives
    // an empty value, not the default.
    const std::pair<const char *, QVariant> reads[] = {
        {"a.b", 1}, {".a..b.", 1}, {"A.b", "default"}, {"..", "default"}, {"text.b", "default"}, {"none", {}},
    };
    for (const auto &[key, value] : reads)
        EXPECT_EQ(document.get(key, "default"), value) << key;

    // Setting the value that is already there succeeds without marking anything. A path through a
    // text and a key without parts are refused, so the document stays clean.
    EXPECT_TRUE(document.set("a.b", 1));
    EXPECT_FALSE(document.set("text.b.c", 1));
    EXPECT_FALSE(document.set(".", 1));
    EXPECT_FALSE(document.dirty());

    // Missing parents are created, and a null gives way to an object. x is changed twice but
    // listed once, because dirtiness is kept by top-level key.
    EXPECT_TRUE(document.set("x.y.z", 5) && document.set("none.b", 6) && document.set("x.w", 7));
    EXPECT_EQ(document.dirtyKeys(), (QStringList{"x", "none"}));
    document.save();
    document.waitForSave();
    EXPECT_EQ(stored(deviceFile),
              parsed(R"({"text":"t", "none":{"b":6}, "a":{"b":1}, "x":{"y":{"z":5}, "w":7}})"));
}

TEST(ServerStoredSettings, ACleanLoadEndsTwiceAndADirtyOneSavesInstead)
{
    Document document;
    EXPECT_TRUE(document.load(false));
    // load() has merely started the work; the results come from the event loop.
    EXPECT_FALSE(document.loaded());
    ASSERT_TRUE(waitUntil([&] { return document.loads.size() == 2; }));
    // With nothing to write, save() still succeeds and reports it before returning.
    EXPECT_TRUE(document.save());
    EXPECT_EQ(document.saves, QList<bool>{true});

    document.set("a", 1);
    EXPECT_TRUE(document.load(false));
    // A second load is refused while one is under way. The dirty document adds one completion
    // where the clean one added two.
    EXPECT_FALSE(document.load(true));
    ASSERT_TRUE(waitUntil([&] { return document.loads.size() == 3; }));
    EXPECT_EQ(stored(deviceFile).get("a").asInt(), 1);

    // A change that comes between the request and the reading.
    EXPECT_TRUE(document.load(false));
    // The value set in between has to win over the one read from the file, and it has to be on
    // disk by the time the load ends.
    document.set("a", 2);
    ASSERT_TRUE(waitUntil([&] { return document.loads.size() >= 4; }));
    EXPECT_EQ(document.get("a"), 2);
    EXPECT_EQ(stored(deviceFile).get("a").asInt(), 2);
    EXPECT_EQ(document.loads, (QList<int>{0, 0, 0, 0}));
}

TEST(ServerStoredSettings, AChangeDuringASaveIsNotForgotten)
{
    Document document;
    document.loadFromLocalFile();
    document.set("a", 1);
    EXPECT_TRUE(document.save());
    // The running save carries a alone, so when it ends it may clear the mark of a but not that of
    // b.
    document.set("b", 2);
    ASSERT_TRUE(waitUntil([&] { return !document.saving(); }));
    EXPECT_EQ(document.dirtyKeys(), QStringList{"b"});

    EXPECT_TRUE(document.save());
    document.set("c", 3);
    // Refused because a save is running, yet remembered: c reaches the disk without a further
    // call.
    EXPECT_FALSE(document.save());
    ASSERT_TRUE(waitUntil([&] { return !document.dirty(); }));
    EXPECT_EQ(stored(deviceFile), parsed(R"({"a":1, "b":2, "c":3})"));
}

// Covers a cut text, an empty file, valid JSON that is no object, and an error answer stored in
// place of the settings.
TEST(ServerStoredSettings, ADamagedFileIsPutAsideAndTheRestGoesOn)
{
    for (const QByteArray damaged : {R"({"channels":[{"a)", "", "[1]", R"({"error":{"code":401}})"}) {
        SCOPED_TRACE(damaged.constData());
        writeFile(deviceFile, damaged);
        DeviceSettings settings("/.velmo", {});
        EXPECT_FALSE(settings.loadFromLocalFile());
        EXPECT_EQ(settings.screenSaverIdleTime(), 10);
        // Unlike a document that was not loaded at all, one whose load failed takes values and can
        // be saved.
        EXPECT_TRUE(settings.setDeviceName("Den") && settings.save());
        settings.waitForSave();

        DeviceSettings restarted("/.velmo", {});
        EXPECT_TRUE(restarted.loadFromLocalFile());
        EXPECT_EQ(restarted.deviceName(), "Den");
        EXPECT_EQ(readFile(deviceFile + ".bad"), damaged);
        // Clears the way, so that the next round finds its own damaged copy.
        EXPECT_TRUE(QFile::remove(deviceFile + ".bad"));
    }
}

TEST(ServerStoredSettings, ValuesInMemoryOutliveDamageToTheFile)
{
    writeFile(deviceFile, R"({"a":1})");
    Document document;
    document.loadFromLocalFile();
    writeFile(deviceFile, "rubbish");
    EXPECT_FALSE(document.loadFromLocalFile());
    // Nothing was set since the first load, so it is the failed load that makes this save write
    // the values in memory.
    document.save();
    document.waitForSave();
    EXPECT_EQ(stored(deviceFile).get("a").asInt(), 1);
}

TEST(ServerStoredSettings, OnlyAnotherVersionOnTheServerCausesALoad)
{
    writeFile(deviceFile, R"({"version":5})");
    Document document;
    document.loadFromLocalFile();
    // The file now differs from memory, so any load would show as version 4.
    writeFile(deviceFile, R"({"version":4})");

    document.onServerNotification("changed", R"({"version":5})");
    document.onServerNotification("changed", "{");
    document.onServerNotification("deleted", R"({"version":4})");
    // That nothing happens can't be waited for, so the three notifications get a fixed time. They
    // carry the same version, broken JSON, and another event.
    runFor(250ms);
    EXPECT_EQ(document.get("version"), 5);
    document.onServerNotification("changed", R"({"version":4})");
    EXPECT_TRUE(waitUntil([&] { return document.get("version") == 4; }));
}

TEST(UserProfile, ChangesServicesAndShowsAndAnnouncesThemAtTheNextLoad)
{
    LogCapture log;
    // The braces matter: with QString() this line would declare a function.
    UserProfile profile(QString{});
    Changes changes(profile);
    profile.loadFromLocalFile();
    EXPECT_EQ(changes.take(), "fullName firstName middleName lastName gender birthday picture favoriteApps "
                              "favoriteShows services settings");
    EXPECT_FALSE(profile.isServiceConnected("a") || profile.setServiceActive("a", true));

    QQmlEngine engine;
    // The profile lives on the stack. Without this the engine would own it once it is wrapped, and
    // could delete it.
    QQmlEngine::setObjectOwnership(&profile, QQmlEngine::CppOwnership);
    engine.globalObject().setProperty("profile", engine.newQObject(&profile));
    engine.evaluate("profile.services = [{service_id: 'a'}, {service_id: 'b', needs_reconnect: true}]");
    EXPECT_EQ(profile.servicesNum(), 2);
    EXPECT_TRUE(profile.isServiceConnected("a"));
    // A service that needs a reconnect counts as not connected, just like an unknown one.
    EXPECT_FALSE(profile.isServiceConnected("b") || profile.isServiceConnected("c"));
    EXPECT_TRUE(profile.setServiceActive("a", true));
    EXPECT_EQ(json::Value(profile.getSocialService("a")),
              parsed(R"({"service_id":"a", "details":{"active":true}})"));

    profile.set("personal.full_name", "Ada Lovelace");
    // The same show twice: the record setting goes to the first match and leaves the second alone.
    profile.set("favorite_shows", parsed(R"([{"show_id":"s"}, {"show_id":"s"}])").toQVariant());
    profile.setFavoriteShowRecord("s", "all");
    EXPECT_EQ(json::Value(profile.favoriteShows()),
              parsed(R"([{"show_id":"s", "record":"all"}, {"show_id":"s"}])"));
    // Changes made through the setters stay silent until the next load, which names what differs
    // and leaves out the untouched fields such as gender.
    EXPECT_EQ(changes.take(), "");

    QSignalSpy loaded(&profile, &UserProfile::finishLoad);
    profile.load(false);
    ASSERT_TRUE(loaded.wait(patience.count()));
    EXPECT_EQ(changes.take(), "fullName favoriteShows services settings");
    EXPECT_FALSE(log.contains("Lovelace"));
}
