// The browser item, with a script for its process and the test at the browser's socket.

#include "browser/operawebview.h"
#include "settings/localsettings.h"
#include "system/signalhandover.h"
#include "video/mediaplayermanager.h"

#include <clienttest.h>
#include <datagramsocket.h>
#include <kvtree/json.h>
#include <support/logcapture.h>

#include <QFileInfo>
#include <QSignalSpy>

#include <csignal>

namespace velmo::test {
namespace {

const QString program = "/tmp/app/browser/velmo-browser";
const QString profile = "/data/.persistent/apps/opera/";

// Runs the view against a shell script in place of the browser, while the test itself holds the
// browser's end of the socket. The view can thus be checked by what it launches, what it sends and
// how it takes reports.
class BrowserView : public testing::Test {
protected:
    BrowserView()
    {
        qputenv("PWD", "/tmp/app");
        // The view copies this file into the profile when it is made, so it must exist before the
        // view does.
        writeFile("/tmp/app/browser/opera_home/opera.ini", "defaults");
        // Arguments and environment are overwritten at each launch, while process ids pile up, one
        // line per launch. The id is written last, so the other two files are complete once it can
        // be read. Because of exec, the sleeping process keeps the id that was noted.
        writeFile(program, "#!/bin/sh\nprintf '%s\\n' \"$@\" >/tmp/arguments; env >/tmp/env\n"
                           "echo $$ >>/tmp/pids; exec sleep 100\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
        client();
        view.emplace();
    }

    static QByteArrayList launches()
    {
        // Counts finished lines only: "12\n15\n" splits into three parts, of which the first two
        // are kept.
        return readFile("/tmp/pids").split('\n').mid(0, readFile("/tmp/pids").count('\n'));
    }
    static bool launched(int count)
    {
        return waitUntil([&] { return launches().size() == count; });
    }
    static bool lives(int launch) { return QFile::exists("/proc/" + launches().at(launch)); }
    static void crash() { ::kill(launches().last().toInt(), SIGKILL); }
    static bool playing() { return client().mediaPlayerManager()->opened(); }

    void open()
    {
        // The browser's socket is taken after the launch, and both report and command need it, so
        // tests call this before either.
        view->setUrl(QUrl("http://a/b c?code=é"));
        ASSERT_TRUE(launched(1));
        browser.emplace(BrowserChannel::browserPath);
    }

    void report(const QByteArray &text) { EXPECT_TRUE(browser->send(BrowserChannel::ownPath, text + '\0')); }

    QString command()
    {
        json::Value value;
        // Parsing and writing the command again makes the comparison independent of spacing.
        json::Reader().parse(browser->receive(), value);
        return json::FastWriter().write(value);
    }

    // Optional, so that a test can end the view at a chosen moment. Calling emplace on a living
    // view destroys it before the next one is made; the two do not overlap.
    std::optional<OperaWebView> view;
    std::optional<DatagramSocket> browser;
};

TEST_F(BrowserView, StartsTheBrowserOnceAndThenRedirectsIt)
{
    const LogCapture log;
    open();
    EXPECT_EQ(readFile("/tmp/arguments"),
              "-u\nhttp://a/b%20c?code=%C3%A9\n-p\n/tmp/velmo-browser-socket.sock\n-c\n"
              "/tmp/velmo-browser-my-socket.sock\n-s\n,VelmoTv/2.4.0 (Velmo, tarnel, wireless)\n");
    EXPECT_THAT(
        readFile("/tmp/env").split('\n'),
        testing::IsSupersetOf({"OPERA_DIR=/tmp/app/browser//opera_dir", "dfb_clientid=1", "USER=root"}));

    // With a browser running, a new address travels as a command instead of a second launch, and
    // its query must stay out of the log.
    view->setUrl(QUrl("http://b/?code=secret"));
    EXPECT_EQ(command(), R"({"args":{"url":"http://b/?code=secret"},"cmd":"SetUrl"})");
    EXPECT_EQ(launches().size(), 1);
    EXPECT_FALSE(log.contains("secret"));
}

TEST_F(BrowserView, TheProfileKeepsItsOwnPreferencesAndFollowsTheLanguage)
{
    EXPECT_EQ(readFile(profile + "opera.ini"), "defaults");
    EXPECT_FALSE(QFileInfo(profile).permissions() & (QFile::ReadGroup | QFile::ReadOther));
    writeFile(profile + "opera.ini", "mine");
    // The link names es.lng in both rounds: switching to French leaves the Spanish file in place.
    // A preference file that is already there is not overwritten by a new view.
    for (const auto language : {QLocale::Spanish, QLocale::French}) {
        client().localSettings()->setLanguage(language);
        view.emplace();
        EXPECT_EQ(QFileInfo(profile + "current.lng").symLinkTarget(),
                  "/tmp/app/browser/opera_dir/locale/es.lng");
        EXPECT_EQ(readFile(profile + "opera.ini"), "mine");
    }

    QFile::remove(profile + "opera.ini");
    // A link to a file that doesn't exist has to be replaced by a real copy. Writing through it
    // would create /tmp/nowhere.
    QFile::link("/tmp/nowhere", profile + "opera.ini");
    view.emplace();
    EXPECT_EQ(readFile(profile + "opera.ini"), "defaults");
    EXPECT_FALSE(QFile::exists("/tmp/nowhere"));
}

TEST_F(BrowserView, KeysTravelAsLinuxCodes)
{
    open();
    // Datagrams arrive in order, so receiving 103 first shows that neither Play nor Enter was
    // sent. Play gets a code once setPauseKey has given it one.
    view->keyEvent(true, Qt::Key_Play, 0);
    view->keyEvent(true, Qt::Key_Enter, 0);
    view->keyEvent(true, Qt::Key_Up, Qt::ShiftModifier);
    EXPECT_EQ(command(), R"({"args":{"key":103,"modifier":0},"cmd":"KeyPressed"})");
    view->setPauseKey(200);
    view->keyEvent(false, Qt::Key_Play, 0);
    EXPECT_EQ(command(), R"({"args":{"key":200,"modifier":0},"cmd":"KeyReleased"})");
}

TEST_F(BrowserView, AnAppHasTheOptionsThatItAsksFor)
{
    // Width and navigation reach the browser through its environment, so they must be set before
    // it is launched. The back key is applied to each key event and can change while the browser
    // runs.
    view->setOptions({{"back_key", 10009}, {"navigation", false}, {"width", 1920}});
    open();
    EXPECT_THAT(readFile("/tmp/env").split('\n'),
                testing::IsSupersetOf({"OPERA_NAVIGATION=NO", "OPERA_PAGE_WIDTH=1920"}));
    view->keyEvent(true, Qt::Key_Escape, 0);
    EXPECT_EQ(command(), R"({"args":{"key":10009,"modifier":0},"cmd":"KeyPressed"})");
    view->setOptions({});
    view->keyEvent(true, Qt::Key_Escape, 0);
    EXPECT_EQ(command(), R"({"args":{"key":1,"modifier":0},"cmd":"KeyPressed"})");
}

TEST_F(BrowserView, OnlyTheBrowsersOwnReportsCount)
{
    open();
    const QSignalSpy started(&*view, &OperaWebView::started);
    const QSignalSpy failed(&*view, &OperaWebView::error);
    // The content would be valid, but it comes from another socket than the browser's, so it must
    // not count as a second start.
    DatagramSocket("/tmp/stranger").send(BrowserChannel::ownPath, R"({"LoadComplete":true})");
    // Of these, the false LoadComplete gives the one error and the last gives the one start. The
    // last also claims that a video plays, which has no effect in the same report.
    for (const char *text : {"[true]", "{", R"({"LoadComplete":"yes"})", R"({"LoadComplete":false})",
                             R"({"LoadComplete":true,"VideoIsPlaying":true})"})
        report(text);
    ASSERT_TRUE(waitUntil([&] { return failed.size() == 1 && !started.isEmpty(); }));
    EXPECT_EQ(started.size(), 1);
    EXPECT_FALSE(playing());
}

TEST_F(BrowserView, ABrowserThatDiesNoLongerCountsAsPlaying)
{
    open();
    report(R"({"VideoIsPlaying":true})");
    ASSERT_TRUE(waitUntil(playing));

    const QSignalSpy failed(&*view, &OperaWebView::error);
    const QSignalSpy stopped(&*view, &OperaWebView::stopped);
    crash();
    ASSERT_TRUE(waitUntil([&] { return stopped.size() == 1; }));
    EXPECT_EQ(failed.size(), 1);
    EXPECT_FALSE(playing());

    // After a crash there is nobody to redirect, so this must launch again rather than send a
    // command.
    view->setUrl(QUrl("http://b/"));
    EXPECT_TRUE(launched(2));
}

TEST_F(BrowserView, NobodyWaitsForABrowserThatWontQuitAndTheNextTakesItsPlace)
{
    open();
    view->quit();
    EXPECT_EQ(command(), R"({"args":{},"cmd":"quit"})");
    // The script ignores the quit command. Destroying the view must return at once and leave the
    // process running for the moment.
    view.reset();
    EXPECT_TRUE(lives(0));

    view.emplace();
    view->setUrl(QUrl("http://b/"));
    // The launch waits until the old browser is gone, and the address set last is the one it gets.
    view->setUrl(QUrl("http://c/"));
    ASSERT_TRUE(launched(2));
    EXPECT_FALSE(lives(0));
    EXPECT_TRUE(readFile("/tmp/arguments").contains("http://c/"));
}

TEST_F(BrowserView, ABrowserThatHasNoSocketYetEndsToo)
{
    // The socket is left untaken here, so a quit command can't be delivered and the process has to
    // be ended in another way.
    view->setUrl(QUrl("http://a/"));
    ASSERT_TRUE(launched(1));
    view.reset();
    EXPECT_TRUE(waitUntil([] { return !lives(0); }));
}

TEST_F(BrowserView, ABrowserThatIsClosedWhileItStartsEndsAlone)
{
    SignalHandover::install();
    int interrupts = 0;
    SignalHandover::listen(qApp, [&](int) { ++interrupts; });
    // A child process has its parent's signal handlers until it executes the program. Twenty
    // rounds make it likely to hit that moment, and the signal that ends the child must not be
    // counted as an interrupt here.
    for (int round = 0; round < 20; ++round) {
        view->setUrl(QUrl("http://a/"));
        view.emplace();
        ASSERT_TRUE(waitUntil([] { return !qApp->findChild<QProcess *>(); }));
    }
    EXPECT_EQ(interrupts, 0);
}

TEST_F(BrowserView, AnOlderItemLeavesTheSocketOfANewerOne)
{
    OperaWebView newer;
    const QSignalSpy started(&newer, &OperaWebView::started);
    // The older view goes after the newer one has taken the socket path. If it removed the socket
    // on its way out, the report below would not arrive.
    view.reset();
    browser.emplace(BrowserChannel::browserPath);
    report(R"({"LoadComplete":true})");
    EXPECT_TRUE(waitUntil([&] { return started.size() == 1; }));
}

} // namespace
} // namespace velmo::test
