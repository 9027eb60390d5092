/*
 * Drives both local stores through real files: a test writes or saves JSON under a folder, lets a
 * settings object read it, and compares the values and the files that are left. LocalSettings
 * finishes a save after save() has returned, so tests wait for its signal or call waitForSave()
 * before they read the disk. LocalStoredSettings is a plain map of values whose save() gives its
 * result directly. Expected documents are spelled out in full, so a new setting or a changed
 * default has to be entered here too.
 */
#include "device/deployment.h"
#include "helpers.h"
#include "settings/localsettings.h"
#include "settings/localstoredsettings.h"

#include <support/logcapture.h>

#include <QDir>

using namespace velmo;
using namespace velmo::test;

namespace {

// Blocks until the save has ended, so that the caller can read the file on the next line without
// an event loop.
void saveAndWait(LocalSettings &settings)
{
    settings.save();
    settings.waitForSave();
}

// Qt reports the rights of the owner and of the current user separately, and both sets appear when
// the test runs as the owner. The tests compare for equality, so one extra bit for group or others
// fails them.
const auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;

} // namespace

TEST(LocalSettings, FirstSaveWritesAllDefaultsTwiceForTheOwnerOnly)
{
    LocalSettings settings("/.velmo");
    // The spy has to exist before the save starts. wait() then runs the event loop and counts a
    // signal that arrives during the wait.
    QSignalSpy saved(&settings, &LocalSettings::saved);
    settings.setResolution(LocalSettings::R1080P_5997);
    settings.save();
    ASSERT_TRUE(saved.wait(patience.count()));

    json::Value expected = parsed(R"({"ftuInitialState":0, "metaVersion":1, "country":225, "language":31,
        "resolution":1, "userName":"", "userPassword":"", "wsUrl":"", "zuvadAREnabled":true,
        "hardwareWatchdogEnabled":true, "epgModified":"", "shortcuts":{}, "networkConfig":{}, "edtaUuid":"",
        "useNullscanner":false, "enableLiveTVCC":false, "service608CC":0, "service708CC":0,
        "textSizeCC":"default", "textColorCC":"default", "backgroundColorCC":"default",
        "livetvAudioChannel":31, "videoInfo":false, "hdmiColorMode":0, "backgroundImage":"",
        "soundEffectsVolume":2, "audioPorts":2, "audioHdmiFormats":0, "audioSpdifFormats":0,
        "lastChannel":"", "dlnaDiscover":false, "logLevel":2, "logZuvadAr":true})");
    // With an empty host, the comparison below could not tell a default taken from the deployment
    // from a plain empty text.
    ASSERT_FALSE(Deployment::current().serverHost.isEmpty());
    expected.set("serverHost", Deployment::current().serverHost);
    expected.set("zuvadARServerHost", Deployment::current().recordingHost);
    EXPECT_EQ(stored(localFile).toStyledString(), expected.toStyledString());
    // The backup is the same bytes, not just the same values, so either file can stand in for the
    // other.
    EXPECT_EQ(readFile(backupFile), readFile(localFile));
    EXPECT_EQ(QFile::permissions(localFile), ownerOnly);
    EXPECT_EQ(QFile::permissions(backupFile), ownerOnly);
}

// Starts from a file in which the values differ from the defaults, so that a key which is not read
// or not written back shows up as a difference.
TEST(LocalSettings, EveryValueSurvivesARestartAndNoPasswordIsLogged)
{
    json::Value values = parsed(R"({"ftuInitialState":5, "metaVersion":7, "country":38, "language":37,
        "resolution":7, "userName":"Zoë", "userPassword":"hunter2", "wsUrl":"ws://a", "serverHost":"b",
        "zuvadARServerHost":"c", "zuvadAREnabled":false, "hardwareWatchdogEnabled":false,
        "shortcuts":{"a":{"name":"a"}}, "networkConfig":{"iface":0,"password":"swordfish"}, "edtaUuid":"d",
        "useNullscanner":true, "enableLiveTVCC":true, "service608CC":1, "service708CC":2,
        "textSizeCC":"e", "textColorCC":"f", "backgroundColorCC":"g", "livetvAudioChannel":111,
        "videoInfo":true, "hdmiColorMode":2, "backgroundImage":"h", "soundEffectsVolume":0, "audioPorts":3,
        "audioHdmiFormats":16, "audioSpdifFormats":8, "lastChannel":"7.1", "dlnaDiscover":true,
        "logLevel":1, "logZuvadAr":false, "unknown":1})");
    values.set("epgModified", QVariant(QDateTime::fromSecsSinceEpoch(1'700'000'000)));
    writeFile(localFile, values.toStyledString().toUtf8());

    LogCapture log;
    LocalSettings settings("/.velmo");
    saveAndWait(settings);

    // Three entries are expected not to survive: metaVersion 7 comes back as 1, enableLiveTVCC
    // goes back to false, and the unknown key is dropped.
    values.set("metaVersion", 1);
    values.set("enableLiveTVCC", false);
    values.remove("unknown");
    EXPECT_EQ(stored(localFile).toStyledString(), values.toStyledString());
    // Finding the user name proves that the values do get logged and captured. Without it, the
    // absence of the two passwords would prove nothing.
    EXPECT_TRUE(log.contains("Zoë"));
    EXPECT_FALSE(log.contains("hunter2") || log.contains("swordfish"));
}

// Three kinds of setter show here. country and textSizeCC mark and signal on a real change;
// ftuInitialState and lastChannel mark even when given their default, without a signal;
// useNullscanner and enableLiveTVCC do neither, even for a new value.
TEST(LocalSettings, SettersMarkAndSignalByTheirKind)
{
    const struct {
        const char *property;
        QVariant value;
        // Whether the setter leaves something to save, seen from whether save() creates the file
        // at all.
        bool marks;
        const char *signal;
    } cases[] = {
        {"country", 225, false, ""},          {"country", 38, true, "country"},
        {"textSizeCC", "default", false, ""}, {"textSizeCC", "large", true, "textSizeCC"},
        {"ftuInitialState", 0, true, ""},     {"lastChannel", "", true, ""},
        {"useNullscanner", true, false, ""},  {"enableLiveTVCC", true, false, ""},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.property);
        LocalSettings settings("/.velmo");
        Changes changes(settings);
        // setProperty() returns false for a name that is no declared property, so a misspelt row
        // stops the test.
        ASSERT_TRUE(settings.setProperty(c.property, c.value));
        saveAndWait(settings);
        EXPECT_EQ(QFile::exists(localFile), c.marks);
        EXPECT_EQ(changes.take(), c.signal);
        // Removes the file, so that the next row starts from defaults and its file check sees its
        // own save.
        settings.clear();
    }
}

// Reading goes by order of preference: settings2.json, then its backup, with the old names used
// where no new file exists. Old files move to the new names, a lone backup restores the main file,
// and unreadable content is kept under .bad. An empty main file is simply replaced, and one odd
// value costs that value, not the whole file.
TEST(LocalSettings, StartsFromTheBestFileAndKeepsDamagedOnes)
{
    const QByteArray a = R"({"lastChannel":"a"})", b = R"({"lastChannel":"b"})", cut = R"({"lastCh)";
    using Files = QMap<QString, QByteArray>;
    const struct {
        const char *name;
        // Keys are endings that follow "settings", so "2.json.tmp" stands for settings2.json.tmp.
        Files files;
        const char *channel;
        QStringList left;
    } cases[] = {
        {"nothing", {}, "", {}},
        {"both", {{"2.json", a}, {"2.json.tmp", b}}, "a", {"2.json", "2.json.tmp"}},
        {"old names", {{".json", a}, {".json.tmp", b}}, "a", {"2.json", "2.json.tmp"}},
        {"old and new", {{".json", a}, {"2.json", b}}, "b", {".json", "2.json"}},
        {"backup only", {{"2.json.tmp", b}}, "b", {"2.json", "2.json.tmp"}},
        {"empty", {{"2.json", ""}, {"2.json.tmp", b}}, "b", {"2.json", "2.json.tmp"}},
        {"cut", {{"2.json", cut}, {"2.json.tmp", b}}, "b", {"2.json", "2.json.bad", "2.json.tmp"}},
        {"both damaged", {{"2.json", "[1]"}, {"2.json.tmp", cut}}, "", {"2.json.bad", "2.json.tmp.bad"}},
        {"one odd value",
         {{"2.json", R"({"country":{}, "lastChannel":"a", "videoInfo":[]})"}},
         "a",
         {"2.json"}},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.name);
        // A folder for each case keeps the files of one from being found by the next.
        const QString folder = QString("/tmp/") + c.name;
        for (auto file = c.files.begin(); file != c.files.end(); ++file)
            writeFile(folder + "/settings" + file.key(), file.value());

        // Constructing the object is enough to read, move and restore the files; no save is asked
        // for.
        const LocalSettings settings(folder);
        EXPECT_EQ(settings.getLastChannel(), c.channel);
        // The default holds both where the key is absent and where it has an object for a value.
        EXPECT_EQ(settings.country(), QLocale::UnitedStates);
        EXPECT_EQ(QDir(folder).entryList(QDir::Files).replaceInStrings("settings", "").join(' '),
                  c.left.join(' '));
    }
    EXPECT_EQ(readFile("/tmp/cut/settings2.json.bad"), cut);
}

TEST(LocalSettings, ClearIsNotUndoneByARunningSave)
{
    LocalSettings settings("/.velmo");
    // Written after the constructor has run, which would otherwise have moved it to the new name.
    // clear() has to remove this old file as well.
    writeFile("/.velmo/settings.json", "{}");
    settings.setLastChannel("7.1");
    settings.save();
    // Comes while the save may still be writing. The wait afterwards gives a late write the chance
    // to bring a file back, which the check would then find.
    settings.clear();
    settings.waitForSave();
    EXPECT_THAT(QDir("/.velmo").entryList({"settings*"}), testing::IsEmpty());
}

TEST(LocalStoredSettings, KeepsValuesBetweenRunsUntilReset)
{
    const QString path = "/.velmo/app.json";
    {
        LocalStoredSettings store(path);
        store["list"] = QVariantList{1, "two"};
        // Reading through the brackets adds the key with an invalid value, and that key is stored
        // too, as the second run shows.
        EXPECT_FALSE(store["asked"].isValid());
    }
    {
        LocalStoredSettings store(path);
        EXPECT_EQ(store["list"], QVariant(QVariantList{1, "two"}));
        EXPECT_TRUE(store.exists("asked"));
        // reset() drops the values and the file at once. The "{}" found after the block is written
        // when the store goes out of scope.
        EXPECT_TRUE(store.reset());
        EXPECT_FALSE(store.exists("list") || QFile::exists(path));
    }
    EXPECT_EQ(readFile(path), "{}");
}

TEST(LocalStoredSettings, NeitherDamageNorAFullDiskDestroysTheFile)
{
    const QString path = "/.velmo/app.json";
    writeFile(path, "[1]");
    LocalStoredSettings store(path);
    EXPECT_FALSE(store.load());
    // A failed load leaves the store usable. The damaged content is kept beside the new file
    // instead of being overwritten.
    store["score"] = 1;
    EXPECT_TRUE(store.save());
    EXPECT_EQ(readFile(path + ".bad"), "[1]");

    // Held in a variable so that it lasts until the end of the test. The failed save must leave
    // the earlier file whole, with score 1.
    const auto full = fillDisk("/.velmo");
    store["score"] = 2;
    EXPECT_FALSE(store.save());
    EXPECT_EQ(stored(path).get("score").asInt(), 1);
}
