/*
 * Runs the app manager through whole installs, from the request to the running app, against a test
 * server and a disk of 4 MiB. A test offers packages, launches an app and compares the joined
 * signals with the expected text, then looks at what is left in the folders. The sizes are chosen
 * against those 4 MiB, so that an install fits, needs older apps to go, or can't fit at all. Many
 * cases end in a refusal, after which the folders must look as they did before.
 */
#include "appstest.h"

#include "apps/runinfo.h"
#include "system/sessionmanager.h"

#include <basekit/fileutils.h>

#include <QDir>

namespace velmo::test {
namespace {

constexpr int MB = 1 << 20;

class Install : public AppsTest {
protected:
    /// The server sends only the first half of the package.
    void offerHalf(const QVariantMap &entry)
    {
        const QByteArray package = readFile(entry["package"].toString());
        const int half = package.size() / 2;
        // offer() has to come first: it registers the whole package under this path, and the
        // handler below then takes its place.
        offer({entry});
        rest = package.mid(half);
        server.handle('/' + entry["app_id"].toString(), [=](const HttpRequest &, QTcpSocket *socket) {
            // The head announces the full length, so the client goes on waiting for the other
            // half. The socket is kept so that a test can close it or send the rest, and it is set
            // only once a request has arrived.
            socket->write(HttpResponse().head(package.size()) + package.left(half));
            connection = socket;
        });
    }

    // Turns the callback of freeRequiredSize() into a return value. A true result also means that
    // apps may have been removed to get there.
    bool makesRoom(qint64 bytes)
    {
        std::optional<bool> answer;
        manager().freeRequiredSize(bytes, [&](bool hasRoom) { answer = hasRoom; });
        EXPECT_TRUE(waitUntil([&] { return answer.has_value(); }));
        return answer == true;
    }

    QByteArray rest;
    QTcpSocket *connection = nullptr;
};

QString installedAndRun(const QString &id)
{
    return "started, complete, " + appsFolder + id + "/main.qml";
}

TEST_F(Install, InstallsOnceRunsUpgradesAndRemoves)
{
    offer({packApp("game", "1.9", {{"old/file", "old"}})});
    manager().runApp("game");
    manager().runApp("game");
    EXPECT_EQ(outcomeFor("game"), installedAndRun("game"));
    // The second runApp() joined the install under way instead of downloading again.
    EXPECT_EQ(server.count("/game"), 1);
    EXPECT_EQ(namesIn(appsFolder + "game"), ".extracted descriptor.xml main.qml old");
    EXPECT_FALSE(QFile::exists("/tmp/velmo/game-1.9.zip"));
    manager().setAppSetting("best", 7);

    offer({packApp("game", "1.10")});
    // Versions are compared number by number: 1.10 is above 1.9, though as text it would sort
    // below. The folder is replaced and not merged, so "old" is gone, while the setting survives
    // because it is kept under apps_data.
    EXPECT_EQ(launch("game"), installedAndRun("game"));
    EXPECT_EQ(namesIn(appsFolder + "game"), ".extracted descriptor.xml main.qml");
    EXPECT_EQ(manager().appSetting("best").toInt(), 7);
    EXPECT_EQ(manager().getInstalledAppsTotalSize(), FileUtils::dirSize(appsFolder + "game"));

    offer({packApp("game", "1.9")});
    // An older version on the server is no reason to install: the app that is there starts at
    // once, without "started".
    EXPECT_EQ(launch("game"), appsFolder + "game/main.qml");

    // Removing an app that is already gone counts as success, so the second call returns true as
    // well.
    EXPECT_TRUE(manager().uninstallApp("game") && manager().uninstallApp("game"));
    EXPECT_EQ(folders(), "");
    EXPECT_EQ(namesIn("/.velmo/apps_data/game"), "settings.json");
}

TEST_F(Install, AnUpgradeReplacesTheWorkingAppOnlyOnceItIsWholeAndTrusted)
{
    place("bystander", ".extracted", MB / 2);
    offer({packApp("game", "1.0", {{"data", QByteArray(MB, 0)}})});
    launch("game");
    // The first entry lacks its signature. The second promises 3.0 for a package that holds 2.0.
    for (const auto &[key, value, refusal] :
         {std::tuple("version_sig", "", "Download error - can't verify signature for: game"),
          std::tuple("version", "3.0", "The package holds another app or version than: game")}) {
        QVariantMap bad = packApp("game", "2.0");
        bad[key] = value;
        offer({bad});
        EXPECT_EQ(launch("game"), QString("started, incomplete, ") + refusal);
        // launch() clears what was heard by itself, but runWithoutUpgrade() is called directly, so
        // the refusal would otherwise still be in the text.
        heard.clear();
        manager().runWithoutUpgrade("game");
        EXPECT_EQ(outcomeFor("game"), appsFolder + "game/main.qml");
        EXPECT_EQ(manager().currRunningAppVersion(), "1.0");
        EXPECT_EQ(namesIn(appsFolder + "game"), ".extracted data descriptor.xml main.qml");
    }

    // There is no room for both versions.
    manager().appClosed();
    // The bystander's 0.5 MB, the old 1 MB and the new 3 MB make 4.5 MB on a disk of 4. Without
    // the old version it is 3.5 MB, so the bystander need not go.
    offer({packApp("game", "2.0", {{"data", QByteArray(3 * MB, 0)}})});
    EXPECT_EQ(launch("game"), installedAndRun("game"));
    EXPECT_EQ(folders(), "bystander game");
}

TEST_F(Install, OneChangedByteIsRefused)
{
    const QVariantMap honest = packApp("game");
    const QString refusal = "started, incomplete, Download error - can't verify signature for: game";
    for (const QString key : {"version_sig", "public_key", "public_key_sig"}) {
        const QString text = honest[key].toString();
        // The replacement is A, or B where an A stands already, so the text really differs. The
        // second variant is an empty field, which must be refused just like a wrong one.
        for (const QString &changed :
             {QString(text).replace(100, 1, text[100] == 'A' ? 'B' : 'A'), QString()}) {
            QVariantMap entry = honest;
            entry[key] = changed;
            offer({entry});
            EXPECT_EQ(launch("game"), refusal) << qPrintable(key);
        }
    }
    offer({honest});
    QByteArray package = readFile(honest["package"].toString());
    package[10] = char(package[10] ^ 1); // The time of a file, which nothing but the signature covers.
    // This replaces the package that offer() has just put there, while the catalogue entry with
    // its signature stays as it was.
    server.answer("/game", {200, package});
    EXPECT_EQ(launch("game"), refusal);
    EXPECT_EQ(folders() + namesIn("/.velmo/apps_data"), "");

    QVariantMap wrapped = honest;
    // A line break inside the signature text is not a change of the signature, so this entry must
    // still install.
    wrapped["version_sig"] = honest["version_sig"].toString().insert(64, "\r\n");
    offer({wrapped});
    EXPECT_EQ(launch("game"), installedAndRun("game"));
}

TEST_F(Install, AHostilePackageTouchesNothingElse)
{
    place("bystander", ".extracted", 2 * MB);
    // Gives the four bytes of a size as they stand in memory, for forge() to find in the archive
    // and replace.
    const auto sizeField = [](quint32 size) { return QByteArray(reinterpret_cast<char *>(&size), 4); };
    // forge() swaps names of equal length, such as "up/" for "../", so the positions inside the
    // archive stay right. The signature doesn't stop these packages, as the refusals show, so the
    // later checks have to. The last case turns this round: 2 MB of the bystander and 3 MB of
    // zeros exceed 4 MB, and room could be made by removing the bystander, so the signature must
    // be checked before that happens.
    const struct {
        const char *name;
        QByteArray zeros;
        std::function<void(QVariantMap &)> spoil;
        QString refusal;
    } cases[] = {
        {"another id",
         {},
         [](auto &entry) { entry = packApp("bystander"), entry["app_id"] = "evil"; },
         "The package holds another app or version than: evil"},
        {"an old version as new",
         {},
         [](auto &entry) { entry["version"] = "2.0"; },
         "The package holds another app or version than: evil"},
        {"no descriptor",
         {},
         [](auto &entry) { forge(entry, "descriptor.xml", "descriptor.old"); },
         "The package holds another app or version than: evil"},
        {"a way out",
         {},
         [](auto &entry) { forge(entry, "up/bystander/data", "../bystander/data"); },
         "Failed to extract zip file"},
        {"no archive", {}, [](auto &entry) { forge(entry, "PK", "no"); }, "Failed to extract zip file"},
        {"a bomb", QByteArray(9 * MB, 0), [](auto &) {}, "Not enough space to download : evil"},
        {"a bomb that claims to be small", QByteArray(9 * MB, 0),
         [&](auto &entry) { forge(entry, sizeField(9 * MB), sizeField(100)); }, "Failed to extract zip file"},
        {"an unsigned bomb for which room could be made", QByteArray(3 * MB, 0),
         [](auto &entry) { entry["version_sig"] = ""; }, "Download error - can't verify signature for: evil"},
    };
    for (const auto &[name, zeros, spoil, refusal] : cases) {
        SCOPED_TRACE(name);
        QVariantMap entry = packApp("evil", "1.0", {{"up/bystander/data", zeros}});
        spoil(entry);
        offer({entry});
        EXPECT_EQ(launch("evil"), "started, incomplete, " + refusal);
        EXPECT_EQ(folders(), "bystander");
        // The packages carry a file of the same name with another size, so a write through "../"
        // would show here.
        EXPECT_EQ(QFileInfo(appsFolder + "bystander/data").size(), 2 * MB);
    }
}

TEST_F(Install, APackageCannotPassForADevelopersApp)
{
    QVariantMap entry = packApp("sly", "1.0", {{"_local", ""}});
    // The name is swapped after packing, at equal length. The app itself is sound and installs,
    // but the marker in it must not make it count as local.
    forge(entry, "_local", ".local");
    offer({entry});
    EXPECT_EQ(launch("sly"), installedAndRun("sly"));
    EXPECT_FALSE(manager().isInstalledAppLocal("sly"));
}

TEST_F(Install, ADownloadThatDoesNotEndLeavesNothing)
{
    const QVariantMap entry = packApp("game");
    offerHalf(entry);
    const std::pair<std::function<void()>, const char *> endings[] = {
        {[&] { connection->disconnectFromHost(); }, "Connection closed"},
        {[&] { manager().cancelInstall("game"); }, "Install cancelled: game"},
    };
    for (const auto &[end, message] : endings) {
        heard.clear();
        manager().runApp("game");
        // Half of the package has arrived at about 50 percent, and 49 leaves room for rounding.
        // The wait also makes sure that connection is set before an ending uses it.
        ASSERT_TRUE(waitUntil([&] { return manager().installProgress("game") >= 49; }));
        end();
        EXPECT_EQ(outcomeFor("game"), QString("started, incomplete, ") + message);
    }
    // The limit is shortened only after the loop, so that it can't overtake the other two endings.
    // Here nobody closes or cancels, and the silence itself ends the download.
    manager().setStallLimit(200ms);
    EXPECT_EQ(launch("game"), "started, incomplete, The server has stopped sending: game");
    EXPECT_EQ(folders(), "");
    EXPECT_FALSE(QFile::exists("/tmp/velmo/game-1.0.zip"));
}

TEST_F(Install, ADevelopersFolderThatComesMeanwhileStays)
{
    const QVariantMap entry = packApp("game");
    offerHalf(entry);
    const std::pair<std::function<void()>, const char *> endings[] = {
        {[&] { manager().cancelInstall("game"); }, "Install cancelled: game"},
        {[&] { connection->write(rest); }, "A developer's folder has come meanwhile: game"},
    };
    for (const auto &[end, message] : endings) {
        heard.clear();
        manager().runApp("game");
        ASSERT_TRUE(waitUntil([&] { return manager().installProgress("game") >= 49; }));
        // The folder may come only now that the download runs. If it were there before runApp(),
        // the manager could take the app for installed and download nothing.
        place("game", ".local");
        end();
        EXPECT_EQ(outcomeFor("game"), QString("started, incomplete, ") + message);
        EXPECT_EQ(namesIn(appsFolder + "game"), ".local data descriptor.xml");
        // The next round needs a start without the app, or runApp() would find the folder left by
        // this one.
        QDir(appsFolder + "game").removeRecursively();
    }
}

TEST_F(Install, AnAppThatTheViewerHasLeftIsInstalledButNotStarted)
{
    offer({packApp("early"), packApp("late")});
    manager().runApp("early");
    manager().cancelLaunch("early");
    EXPECT_EQ(outcomeFor("early"), "started, complete");

    // This cancels at the last moment, when the install is reported but the app hasn't been
    // started yet.
    QObject::connect(&manager(), &AppManager::appInstalled, &manager(), &AppManager::cancelLaunch);
    EXPECT_EQ(launch("late"), "started, complete");
}

TEST_F(Install, MakesRoomWithTheAppsThatRanLeastRecently)
{
    RunInfo::Dates dates;
    for (const QString id : {"mine", "oldest", "older", "recent"}) {
        place(id, id == "mine" ? ".local" : ".extracted", MB * 9 / 10);
        // The size of the map before the insertion gives the year: mine 2020, oldest 2021, older
        // 2022, recent 2023. "mine" has the earliest date of them, yet it must stay because it is
        // local.
        dates[id] = QDateTime({2020 + dates.size(), 1, 1}, {0, 0});
    }
    writeFile(appsFolder + "run_info", RunInfo::encode(dates));

    QVariantMap huge = packApp("huge");
    // This is 2 to the power of 32, which would become 0 if it were cut to 32 bits and so would
    // seem to fit.
    huge["version_size"] = 1LL << 32;
    offer({huge, packApp("large", "1.0", {{"data", QByteArray(2 * MB, 0)}})});
    EXPECT_EQ(launch("huge"),
              "started, incomplete, Not enough space to download : huge. Missing bytes: 4294967296");
    // Even without the three removable apps, the 0.9 MB of "mine" and 3.5 MB make 4.4 MB. As the
    // goal is out of reach, nothing may be removed in vain.
    EXPECT_FALSE(makesRoom(MB * 7 / 2));
    EXPECT_EQ(folders(), "mine older oldest recent");

    // Four apps of 0.9 MB and the new 2 MB make 5.6 MB. Without "oldest" it is 4.7 and without
    // "older" 3.8, which fits, so "recent" stays.
    EXPECT_EQ(launch("large"), installedAndRun("large"));
    EXPECT_EQ(folders(), "large mine recent");
    // 3 MB fit beside the 0.9 MB of "mine" only if both other apps go, but "large" is still
    // running and can't be removed until it is closed.
    EXPECT_FALSE(makesRoom(3 * MB));
    manager().appClosed();
    EXPECT_TRUE(makesRoom(3 * MB));
    EXPECT_EQ(folders(), "mine");
    EXPECT_EQ(launch("filebrowser"), "local/LocalMedia.qml");
}

TEST_F(Install, ARemovedAppLeavesTheDiskInItsOwnTimeAndBeforeAnyOther)
{
    place("kept", ".extracted", MB / 2);
    place("removed", ".extracted", MB * 5 / 2);
    writeFile("/.velmo/apps_data/removed/web/cookies", QByteArray(MB / 4, 'x'));
    offer({packApp("large", "1.0", {{"data", QByteArray(2 * MB, 0)}})});
    {
        // While the worker is held, nothing is really deleted. The removed folders must vanish
        // from their old places at once, yet their bytes still count on the disk.
        const Worker::Pause pause;
        EXPECT_TRUE(manager().uninstallApp("removed"));
        EXPECT_FALSE(QFile::exists(appsFolder + "removed"));
        EXPECT_GT(FileUtils::dirSize(appsFolder), 3 * MB);
        EXPECT_TRUE(manager().eraseAppData("removed"));
        EXPECT_FALSE(QFile::exists("/.velmo/apps_data/removed"));
        EXPECT_GE(FileUtils::dirSize("/.velmo/apps_data"), MB / 4);
        manager().runApp("large");
    }
    EXPECT_EQ(outcomeFor("large"), installedAndRun("large"));
    // "kept" shows the order: with the 2.5 MB of "removed" gone first, 0.5 and 2 MB fit. Had the
    // room been counted before that, "kept" would have been at risk.
    EXPECT_EQ(folders(), "kept large");
    EXPECT_EQ(namesIn("/.velmo/apps_data"), "large");
}

TEST_F(Install, WhatThePagesOfAGoneAppStoredIsClearedWithTheWebData)
{
    place("installed", ".extracted", 0, "1.0", "html");
    for (const QString id : {"coming", "gone", "installed"})
        writeFile("/.velmo/apps_data/" + id + "/web/cookies", QByteArray(1000, 'x'));
    writeFile("/.velmo/apps_data/game/settings.json", "{}");
    // The half package keeps "coming" in the middle of its install for the whole test, so its
    // stored pages must be spared like those of an installed app.
    offerHalf(packApp("coming"));
    manager().runApp("coming");

    SessionManager *session = client().sessionManager();
    // Starts below zero so that a measured 0 can be told from no answer yet.
    double size = -1;
    QObject::connect(session, &SessionManager::operaDataMeasured, [&](double bytes) { size = bytes; });
    session->measureOperaData();
    // Of the three cookie files of 1000 bytes only that of "gone" counts. The settings of "game"
    // are no web data and stay, although that app isn't installed.
    EXPECT_TRUE(waitUntil([&] { return size == 1000; }));
    session->clearOperaData();
    session->measureOperaData();
    EXPECT_TRUE(waitUntil([&] { return size == 0; }));
    EXPECT_TRUE(waitUntil([] { return namesIn("/.velmo/apps_data") == "coming game installed"; }));
    manager().cancelInstall("coming");
}

TEST_F(Install, ADiskThatFillsUpDuringExtractionLeavesNothing)
{
    // Each file takes a whole block, which the sum of their sizes doesn't tell.
    Files files;
    // The sizes add up to 1100 bytes, so a check by size lets the package pass. With blocks of 4
    // KiB the files take about 4.3 MiB, more than the disk has, and the extraction fails midway.
    for (int number = 0; number < 1100; ++number)
        files[QString::number(number)] = "x";
    offer({packApp("crumbs", "1.0", files), packApp("game")});
    EXPECT_EQ(launch("crumbs"), "started, incomplete, Failed to extract zip file");
    EXPECT_EQ(folders(), "");
    // This install needs space again, so it also shows that the files of the failed extraction
    // have been given back.
    EXPECT_EQ(launch("game"), installedAndRun("game"));
}

} // namespace
} // namespace velmo::test
