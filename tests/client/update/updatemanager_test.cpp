/*
 * Takes the update manager through checking, downloading and installing, and compares the states
 * it reports. One fixture follows its state signal; a second adds a web server at the address the
 * manager asks, so that a test can script the offer and the image. A download needs a check that
 * found an update, and an installation needs a complete image whose digest matches. The last test
 * replaces the scripted server with the maker program.
 */
#include "update/updatemanager.h"

#include "clienttest.h"
#include "device/deployment.h"
#include "settings/devicesettings.h"

#include <kvtree/json.h>
#include <support/logcapture.h>
#include <support/program.h>
#include <support/webserver.h>

#include <QCryptographicHash>
#include <QFileInfo>
#include <QPointer>
#include <QThread>

using namespace velmo;
using namespace velmo::test;
using State = UpdateManager::UpdateManagerState;

namespace {

constexpr char checkPath[] = "/api/hx7100upgrade";
constexpr char imagePath[] = "/data/upgrade/velmo.iso";

QString md5(const QByteArray &bytes)
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
}

class Update : public testing::Test {
protected:
    // The manager may outlive the fixture. The connection is bound to context, which is declared
    // last and so destroyed first, before the state that the lambda writes to.
    Update()
    {
        QObject::connect(&manager, &UpdateManager::stateChanged, &context,
                         [this](int newState) { state = State(newState); });
    }

    // Waits for the passing state to be left, and returns at once if it is not the current one.
    // The caller must therefore have started the operation, and the manager must have reported the
    // passing state, before this is called.
    State stateAfter(State passing)
    {
        EXPECT_TRUE(waitUntil([&] { return state != passing; }));
        return state;
    }
    State check()
    {
        manager.checkForUpdate();
        return stateAfter(UpdateManager::CheckingForUpdate);
    }
    // Ends in DownloadComplete or DownloadError. It checks first, so the offer has to be in place
    // beforehand.
    State download()
    {
        EXPECT_EQ(check(), UpdateManager::UpdateAvailable);
        EXPECT_TRUE(manager.downloadUpdate());
        return stateAfter(UpdateManager::DownloadingUpdate);
    }

    LogCapture log;
    UpdateManager &manager = *client().updateManager();
    State state = UpdateManager::Initial;
    // 8 bytes repeated 100,000 times: 800,000 bytes, large enough for progress to be seen.
    const QByteArray image = QByteArray("firmware").repeated(100000);
    QObject context;
};

class ScriptedUpdate : public Update {
protected:
    ScriptedUpdate() { server.answer("/image", {200, image}); }

    /// A sound offer of the image, but for these members.
    void offer(const QVariantMap &changes = {})
    {
        QVariantMap members{{"version", "2.5.0.0"},
                            {"url", server.url("/image")},
                            {"size", image.size()},
                            {"signature", md5(image)}};
        // Replaces members of the same name and leaves the others. A null value is written as
        // null; it does not remove the member.
        members.insert(changes);
        server.answer(checkPath, {200, json::FastWriter().write(QVariant(members)).toUtf8()});
    }
    /// Starts a download that stops halfway; the result can send the rest.
    QTcpSocket *downloadHalf()
    {
        server.handle("/image", [this](const HttpRequest &, QTcpSocket *socket) {
            // The header announces all 800,000 bytes, but only 400,000 follow and the connection
            // stays open. Progress therefore stands at 50 until the test sends the rest or aborts.
            socket->write(HttpResponse().head(image.size()) + image.left(image.size() / 2));
            stalled = socket;
        });
        offer();
        check();
        EXPECT_TRUE(manager.downloadUpdate());
        EXPECT_TRUE(waitUntil([&] { return manager.progress() == 50; }));
        return stalled;
    }
    // After a failure neither the file nor any progress may remain, and installing must be refused
    // without a single outside command, which would show in /tmp/calls.
    void expectNothingToInstall()
    {
        EXPECT_EQ(state, UpdateManager::DownloadError);
        EXPECT_EQ(manager.progress(), 0u);
        EXPECT_FALSE(QFileInfo::exists(imagePath));
        EXPECT_FALSE(manager.installUpdate());
        EXPECT_EQ(readFile("/tmp/calls"), "");
    }

    WebServer server{Deployment::current().updateServer};
    // Becomes null when the socket is deleted, which is how a test sees the connection end.
    QPointer<QTcpSocket> stalled;
};

TEST_F(ScriptedUpdate, TheAnswerDecidesTheState)
{
    server.answer("/elsewhere", {200, R"({"version": "3.0.0.0"})"});
    // Versions around 2.4.0.8650 show the rules: parts compare as numbers, so 2.10 is above 2.4;
    // an equal version is no update, nor does a fifth part make it one; a part that is no number
    // never wins. Null for success or error counts as not given. A redirect is followed, but one
    // that leads back to itself ends as an error.
    const std::pair<HttpResponse, State> cases[] = {
        {{200, R"({"version": "2.4.1.1"})"}, UpdateManager::UpdateAvailable},
        {{200, R"({"version": "2.10.0.0"})"}, UpdateManager::UpdateAvailable},
        {{200, R"({"version": "2.5", "success": null, "error": null})"}, UpdateManager::UpdateAvailable},
        {{302, "", {"Location: /elsewhere"}}, UpdateManager::UpdateAvailable},
        {{200, R"({"version": "2.4.0.8650"})"}, UpdateManager::NoUpdateAvailable},
        {{200, R"({"version": "2.4.0.8650.1"})"}, UpdateManager::NoUpdateAvailable},
        {{200, R"({"version": "2.3.9.9999"})"}, UpdateManager::NoUpdateAvailable},
        {{200, R"({"version": "2.4.x.1"})"}, UpdateManager::NoUpdateAvailable},
        {{200, R"({"version": "9.0.0.0", "success": false})"}, UpdateManager::NoUpdateAvailable},
        {{200, "[1]"}, UpdateManager::NoUpdateAvailable},
        {{200, R"({"success": true, "error": {"code": 1}})"}, UpdateManager::ErrorCheckingForUpdate},
        {{200, "<html>"}, UpdateManager::ErrorCheckingForUpdate},
        {{500, R"({"version": "9.0.0.0"})"}, UpdateManager::ErrorCheckingForUpdate},
        {{302, "", {"Location: /api/hx7100upgrade"}}, UpdateManager::ErrorCheckingForUpdate},
    };
    for (const auto &[response, expected] : cases) {
        SCOPED_TRACE(response.body.constData());
        server.answer(checkPath, response);
        EXPECT_EQ(check(), expected);
        EXPECT_EQ(manager.property("isUpdateAvailable"), expected == UpdateManager::UpdateAvailable);
    }
}

TEST_F(ScriptedUpdate, TheFirstCheckFollowsTheDeviceSettingsAndNamesTheirWish)
{
    check();
    // Loading the settings starts a check without being asked, which makes the count 2.
    client().deviceSettings()->load(false);
    ASSERT_TRUE(waitUntil([&] { return server.count(checkPath) == 2; }));
    client().deviceSettings()->set("accept_beta", true);
    manager.checkForUpdate();
    ASSERT_TRUE(waitUntil([&] { return server.count(checkPath) == 3; }));

    EXPECT_EQ(server.requests().first().url.query(), "client_id=02005E100001");
    EXPECT_EQ(server.requests().last().url.query(), "client_id=02005E100001&accept_beta=true");
}

TEST_F(ScriptedUpdate, AnImageThatFailsInAnyWayIsNeverInstalled)
{
    server.answer("/huge", {200, image.repeated(8)});
    writeFile("/tmp/local.iso", image);
    // The signature must match exactly, even in case. The huge image has 6,400,000 bytes and is
    // refused despite its right signature, because 800,000 were announced. With an announced size
    // of 0 that limit does not apply, and the disk fills up instead.
    const std::pair<QVariantMap, const char *> cases[] = {
        {{{"signature", md5("another image")}}, "md5 on image checksum failed."},
        {{{"signature", md5(image).toUpper()}}, "md5 on image checksum failed."},
        {{{"signature", QVariant()}}, "md5 on image checksum failed."},
        {{{"url", server.url("/missing")}}, "server replied"},
        {{{"url", "file:///tmp/local.iso"}}, "Not an http or https address"},
        {{{"url", server.url("/huge")}, {"signature", md5(image.repeated(8))}}, "Larger than announced"},
        {{{"url", server.url("/huge")}, {"size", 0}}, "No space left"},
    };
    for (const auto &[changes, reason] : cases) {
        SCOPED_TRACE(reason);
        offer();
        // A sound image is fetched first, so that each failure has a file to clear away and an
        // earlier success that must not count any more.
        ASSERT_EQ(download(), UpdateManager::DownloadComplete);

        offer(changes);
        download();
        expectNothingToInstall();
        EXPECT_THAT(log.lines().filter("errorMsg:").last().toStdString(), testing::HasSubstr(reason));
    }
}

TEST_F(ScriptedUpdate, AnImageTooLargeForTheDiskIsNotFetched)
{
    // One more than a signed 64-bit number can hold. Read as signed it would be negative and seem
    // to fit on any disk.
    offer({{"size", 1ull << 63}});
    check();
    EXPECT_FALSE(manager.downloadUpdate());
    expectNothingToInstall();
    EXPECT_TRUE(waitUntil([&] { return log.contains("Not enough space for upgrade image."); }));
    EXPECT_EQ(server.count("/image"), 0);

    offer();
    check();
    EXPECT_FALSE(manager.downloadUpdate());
    manager.abortUpdate();
    EXPECT_EQ(download(), UpdateManager::DownloadComplete);
}

TEST_F(ScriptedUpdate, ACheckDuringTheDownloadChangesNeitherItNorItsSignature)
{
    QTcpSocket *socket = downloadHalf();
    ASSERT_TRUE(socket);
    offer({{"version", "2.6.0.0"}, {"signature", md5("the next image")}});
    // The check overwrites the reported state with UpdateAvailable although the transfer goes on.
    // A second download and an installation must be refused all the same.
    ASSERT_EQ(check(), UpdateManager::UpdateAvailable);
    EXPECT_FALSE(manager.downloadUpdate());
    EXPECT_FALSE(manager.installUpdate());

    socket->write(image.mid(image.size() / 2));
    // Completes only if the digest is compared with the signature of the first offer, not with
    // that of the newer one.
    EXPECT_EQ(stateAfter(UpdateManager::UpdateAvailable), UpdateManager::DownloadComplete);
}

TEST_F(ScriptedUpdate, AbortEndsTheTransfer)
{
    downloadHalf();
    manager.abortUpdate();
    EXPECT_TRUE(waitUntil([&] { return stalled.isNull(); }));
    expectNothingToInstall();
}

TEST_F(ScriptedUpdate, AbortWhileTheDigestIsCalculatedHolds)
{
    // The last percentage and the completion come one behind the other; the abort queues up behind both.
    QObject::connect(&manager, &UpdateManager::downloadProgress, &context, [this](uint percent) {
        if (percent < 100)
            return;
        // Blocks this thread on purpose. Running its events here would deliver the completion
        // before the abort is queued.
        while (!log.contains("download complete"))
            QThread::msleep(1);
        QThread::msleep(50);
        QMetaObject::invokeMethod(&manager, &UpdateManager::abortUpdate, Qt::QueuedConnection);
    });
    offer();
    download();
    // Leaves time for a late completion, which must not overturn the abort.
    runFor(300ms);
    expectNothingToInstall();
}

// Uses the plain fixture, because the maker program takes the place of the scripted server.
TEST_F(Update, AnImageFromTheMakerGoesAllTheWayToTheUpgradeMode)
{
    Program maker({"maker"});
    ASSERT_TRUE(maker.waitForOutput("ready"));
    EXPECT_EQ(check(), UpdateManager::NoUpdateAvailable);

    // Compared as text, 2.9 would come after 2.10 and the older image would be fetched.
    writeFile("/data/maker/2.9.0.1.iso", "older");
    writeFile("/data/maker/2.10.0.0.iso", image);
    ASSERT_EQ(download(), UpdateManager::DownloadComplete);
    EXPECT_EQ(manager.property("downloadProgress"), 100);
    // EXPECT_EQ would print both images on a mismatch.
    EXPECT_TRUE(readFile(imagePath) == image);

    // Another check does not discard the finished image: it can still be installed.
    EXPECT_EQ(check(), UpdateManager::UpdateAvailable);
    EXPECT_TRUE(manager.installUpdate());
    EXPECT_TRUE(QFileInfo::exists("/data/.upgrade"));
    EXPECT_TRUE(readFile("/tmp/calls").contains("reboot"));
}

} // namespace
