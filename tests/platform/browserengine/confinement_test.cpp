/*
 * Checks what pages and the engine's processes can reach, and that a page which hangs, floods or
 * hoards can't take the host down with it. The script in readers tries five ways to load an
 * address, and read() joins their answers, so a test sees at once which way is open. The Wall
 * tests go below the page and run single system calls under the names of the engine's processes.
 * The HostilePages tests start a script, often wait for its message that it is running, and then
 * ask the host for something ordinary. Several of them count processes or watch the disk of the
 * whole machine, so nothing else may be running an engine meanwhile.
 */
#include <support/program.h>
#include <support/webserver.h>
#include <webhost/webhost.h>

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QStorageInfo>

#include <fcntl.h>
#include <linux/landlock.h>
#include <sched.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>

using namespace velmo;
using namespace velmo::test;

namespace {

/// Each answers what it could read of the address, or "nothing".
constexpr char readers[] = R"js(<body><script>
    const orNothing = promise => promise.then(text => text || 'nothing', () => 'nothing');
    const embed = (tag, url, read) => new Promise((resolve, reject) => {
        const element = Object.assign(document.createElement(tag), { src: url, onerror: reject });
        element.onload = () => { try { resolve(read(element)) } catch { reject() } };
        document.body.append(element);
        setTimeout(reject, url.includes('own') ? 20000 : 300);
    });
    const ways = {
        fetch: url => fetch(url).then(response => response.ok && response.text()),
        xhr: async url => { const r = new XMLHttpRequest; r.open('GET', url, false); r.send(); return r.status === 200 && r.responseText },
        frame: url => embed('iframe', url, frame => frame.contentDocument.body.textContent),
        script: url => embed('script', url, () => 'text'),
        worker: url => new Promise((resolve, reject) => {
            const code = `fetch('${new URL(url, location)}').then(r => r.text()).then(postMessage, () => postMessage(''))`;
            Object.assign(new Worker(URL.createObjectURL(new Blob([code]))), { onmessage: e => resolve(e.data), onerror: reject });
        }),
    };
    const read = url => Promise.all(Object.values(ways).map(way => orNothing(way(url))));
</script>)js";

// Matches the path in the command line of every numbered entry in /proc. A process that has ended
// but not been waited for has an empty command line and isn't counted. The tests expect two while
// a page is open: one for the web and one for the network.
QList<pid_t> engineProcesses()
{
    QList<pid_t> found;
    for (const QString &name : QDir("/proc").entryList({"[0-9]*"})) {
        if (readFile("/proc/" + name + "/cmdline").contains("/WPE"))
            found.append(name.toInt());
    }
    return found;
}

TEST(Files, ALocalPageReadsItsOwnFolderAndNothingElse)
{
    writeFile("/tmp/app/data/own.txt", "text");
    // This folder's name begins with the app's own, so comparing paths as mere text, without the
    // slash after "/tmp/app", would let it pass.
    writeFile("/tmp/app-other/secret.txt", "text");
    QFile::link("/tmp/app-other/secret.txt", "/tmp/app/link.txt");
    WebHost host;
    host.show(readers);
    // The file has to contain the word "text", because the script way can't see the content and
    // answers that word once the file has loaded. An address containing "own" gets 20 seconds in
    // embed(), others 300 ms, as a refused one may report nothing at all.
    EXPECT_EQ(host.evaluate("read('data/own.txt?v=1')"), "text,text,text,text,text");
    for (const char *url :
         {"file:///etc/passwd", "../app-other/secret.txt", "data/%2e%2e/%2e%2e/app-other/secret.txt",
          "data/..%2f..%2fapp-other/secret.txt", "link.txt", "file://localhost/etc/passwd", "file:///tmp/"})
        EXPECT_EQ(host.evaluate(QString("read('%1')").arg(url)), "nothing,nothing,nothing,nothing,nothing")
            << url;

    // Going to a file outside is dropped without an error page, so the app's own page still
    // answers afterwards.
    host.evaluate("location = 'file:///etc/passwd'");
    runFor(300ms);
    EXPECT_EQ(host.evaluate("[location.pathname, typeof SharedWorker]"), "/tmp/app/index.html,undefined");

    // The next app has no share in this one, though the history still leads back.
    writeFile("/tmp/app-other/index.html", readers);
    host.open("/tmp/app-other/index.html");
    EXPECT_EQ(host.evaluate("orNothing(ways.fetch('../app/data/own.txt'))"), "nothing");
    // Access follows the page that is shown: back in the first app, its own folder opens again.
    op_prev_page(host.window);
    host.take(GOGI_EVENT_LOADING_FINISHED);
    EXPECT_EQ(host.evaluate("ways.fetch('data/own.txt')"), "text");
}

// The network page takes the place of an app's page in the same window and must not inherit its
// folder, neither directly nor through a redirect from its own server.
TEST(Files, APageFromTheNetworkReadsNoneEvenInsideAnApp)
{
    WebServer site;
    site.answer("/", {200, readers, {"Content-Type: text/html"}});
    site.redirect("/detour", "file:///tmp/app/mine.txt");
    writeFile("/tmp/app/mine.txt", "text");
    WebHost host;
    host.show("");
    host.evaluate("location = '" + site.url() + "'");
    host.take(GOGI_EVENT_LOADING_FINISHED);
    EXPECT_EQ(host.evaluate("read('file:///tmp/app/mine.txt')"), "nothing,nothing,nothing,nothing,nothing");
    EXPECT_EQ(host.evaluate("orNothing(ways.fetch('/detour'))"), "nothing");
}

// Opening another app and stopping it at once must leave access as it was: closed for the app that
// didn't come, open for the one still showing.
TEST(Files, ThoseOfAnAppThatDoesNotComeStayClosed)
{
    writeFile("/tmp/app/own.txt", "text");
    writeFile("/tmp/app-other/index.html", "");
    writeFile("/tmp/app-other/secret.txt", "text");
    WebHost host;
    const auto staysWhenTheNextIsStopped = [&] {
        // The handler of an earlier attempt would stop this load as well.
        host.handler = {};
        host.show(readers);
        host.handler = [&](const WebHost::Event &event) {
            return event.kind == GOGI_EVENT_LOADING_STARTED ? op_stop(host.window) : GOGI_OK;
        };
        EXPECT_EQ(host.open("/tmp/app-other/index.html"), GOGI_LOAD_STOPPED);
        // The variable exists only in the readers page, so this tells whether that page has
        // survived.
        return host.evaluate("typeof ways") == "object";
    };
    // On a busy machine the page may pass for one that hangs, and is ended.
    ASSERT_TRUE(waitUntil(staysWhenTheNextIsStopped));
    EXPECT_EQ(host.evaluate("orNothing(ways.fetch('../app-other/secret.txt'))"), "nothing");
    EXPECT_EQ(host.evaluate("orNothing(ways.fetch('own.txt'))"), "text");
}

class Wall : public testing::Test {
protected:
    void SetUp() override
    {
        // With this flag and no attributes the call creates nothing and returns the version of
        // Landlock that the kernel supports, or a negative number if there is none.
        if (syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) < 0)
            GTEST_SKIP() << "This kernel has no Landlock";
    }
};

// The same deed runs under a neutral name and under the engine's names. The neutral run has to
// succeed, or a refusal would prove nothing, since the deed might be failing for some other
// reason.
TEST_F(Wall, KeepsTheEnginesProcessesFromTheBox)
{
    WebHost host; // It sets up the environment of its children.
    const auto can = [](const QString &name, const QString &deed) {
        // The name becomes the program's argument zero. The Perl code stands between single quotes
        // for the shell, so the deeds have to quote with q() instead.
        return run({"bash", "-c", "exec -a " + name + " perl -e '" + deed + " || exit 1'"}).status == 0;
    };
    EXPECT_TRUE(can("WPEWebProcess", "open(F, q(</etc/fonts/fonts.conf))"));
    EXPECT_TRUE(can("WPENetworkProcess", "open(F, q(</etc/resolv.conf))"));
    // The order matters: the neutral run of the second deed creates /data/planted, which the last
    // one then truncates.
    for (const char *deed : {"open(F, q(</etc/passwd))", "open(F, q(>/data/planted))",
                             "open(F, q(>/tmp/planted))", "truncate(q(/data/planted), 0)"}) {
        EXPECT_TRUE(can("other", deed)) << deed;
        EXPECT_FALSE(can("WPEWebProcess", deed)) << deed;
        EXPECT_FALSE(can("WPENetworkProcess", deed)) << deed;
    }
    EXPECT_TRUE(can("WPENetworkProcess", "socket(S, 2, 1, 0)"));
    const auto call = [](int number, const QString &arguments) {
        return QString("syscall(%1, %2) >= 0").arg(number).arg(arguments);
    };
    // The second deed asks for the same socket with a bit set above the lower 32. The kernel takes
    // that argument as an int and drops the bit, so a filter comparing all 64 bits would miss it.
    // The exec deed succeeds through the exit status of the program that replaces Perl.
    for (const QString &deed :
         {QString("socket(S, 2, 1, 0)"), call(SYS_socket, "2 | 1 << 32, 1, 0"), QString("socket(S, 1, 5, 0)"),
          QString("exec(q(/usr/bin/true))"), call(SYS_unshare, QString::number(CLONE_NEWUSER)),
          QString("fork"), call(SYS_prctl, QString::number(PR_SET_PDEATHSIG) + ", 0"),
          QString("kill(0, getppid)"), QString("fcntl(STDIN, %1, getppid)").arg(F_SETOWN),
          call(SYS_prlimit64, "getppid, 0, 0, 0")}) {
        EXPECT_TRUE(can("other", deed)) << qPrintable(deed);
        EXPECT_FALSE(can("WPEWebProcess", deed)) << qPrintable(deed);
    }
}

// Preloads a library into the web process that switches off its own check of file addresses, so
// that what still refuses the settings is the wall around the process. Reading a file outside the
// app has to work first, as proof that the check is really off.
TEST_F(Wall, StandsWhenAWebProcessNoLongerChecksWhatAPageReads)
{
    writeFile("/.velmo/settings2.json", "secret");
    writeFile("/tmp/app/own.txt", "text");
    WebHost host;
    qputenv("LD_PRELOAD", "/opt/velmo/tests/libuncheckedpages.so " + qgetenv("LD_PRELOAD"));
    host.show(readers);
    EXPECT_NE(host.evaluate("orNothing(ways.fetch('/usr/share/mime/version'))"), "nothing")
        << "It still checks";
    EXPECT_EQ(host.evaluate("read('own.txt')"), "text,text,text,text,text");
    EXPECT_EQ(host.evaluate("read('/.velmo/settings2.json')"), "nothing,nothing,nothing,nothing,nothing");
}

// A page from the network tries an image, frames, redirects, forms, a fetch, a window and a change
// of address, once inside a local page and once by itself, and none may arrive as a request. A
// local page's requests arrive with the address unchanged, down to its percent signs and pluses.
TEST(Protocols, OnlyLocalPagesReachTheHost)
{
    WebServer site;
    site.answer("/", {200,
                      R"(<img src="dialog://image"><iframe src="dialog://frame"></iframe>
        <iframe src=/detour></iframe><img src=/detour><form action="dialog://form" method=post></form>
        <script>fetch('dialog://fetch').catch(() => {}); open('dialog://window');
                onload = () => { location = 'dialog://page'; document.forms[0].submit() }</script>)",
                      {"Content-Type: text/html"}});
    site.redirect("/detour", "dialog://redirect");
    WebHost host;
    op_add_protocol(host.opera, "dialog", 0);

    host.show("<iframe src='" + site.url().toUtf8() + "'></iframe>");
    runFor(300ms);
    EXPECT_EQ(host.count(GOGI_EVENT_PROTOCOL_REQUEST), 0);
    host.events.clear();
    for (const QString url : {"dialog://?button=ok&value2=p%40ss", "dialog://button=cancel&value1=a+b%21"}) {
        host.evaluate("location = '" + url + "'");
        const WebHost::Event request = host.take(GOGI_EVENT_PROTOCOL_REQUEST);
        EXPECT_EQ(request.text, url);
        EXPECT_EQ(op_protocol_finished(request.data.request, 200), GOGI_OK);
    }
    // The requests were answered, yet the page has gone nowhere: same document, a single history
    // entry, no new address.
    EXPECT_EQ(host.evaluate("[location.protocol, history.length]"), "file:,1");
    EXPECT_EQ(host.count(GOGI_EVENT_URL_CHANGED), 0);
    host.evaluate("new Image().src = 'dialog://image'");
    EXPECT_EQ(host.take(GOGI_EVENT_PROTOCOL_REQUEST).text, "dialog://image");

    host.open(site.url());
    runFor(300ms);
    EXPECT_EQ(host.count(GOGI_EVENT_PROTOCOL_REQUEST), 0);
}

TEST(HostilePages, CanBeLeft)
{
    // In the second script, each call that runs out of stack starts another one in its finally
    // block, so it goes on practically without end. The last one holds on to the page both before
    // and while it is left.
    const char *const scripts[] = {
        "for (;;);",
        "(function deeper() { try { deeper() } finally { deeper() } })()",
        "for (;;) opera.postPlatformMessage('x'.repeat(1e8))",
        "for (;;) alert('x'.repeat(1e6))",
        "onbeforeunload = () => 'Stay!'; onpagehide = () => { for (;;); }",
    };
    WebHost host;
    for (const char *script : scripts) {
        ASSERT_EQ(host.show("<title>calm</title>"), GOGI_LOAD_DONE);
        // The message comes first, so that taking it proves the script has started before the test
        // tries to leave.
        op_execute_atvef_javascript(host.window,
                                    qPrintable(QString("opera.postPlatformMessage('now'); ") + script));
        host.take(GOGI_EVENT_PLATFORM_MESSAGE);
        runFor(100ms);
        for (const WebHost::Event &event : host.events)
            ASSERT_LE(event.text.size(), 4096) << script;
        EXPECT_EQ(host.open("data:text/html,<title>next</title>"), GOGI_LOAD_DONE) << script;
        EXPECT_EQ(host.evaluate("document.title"), "next") << script;
    }
    EXPECT_TRUE(waitUntil([] { return engineProcesses().size() == 2; })) << "A page's process is left over";
}

// The handler agrees to whatever it is asked, so the number of true answers equals the number of
// dialogs shown. The remaining calls must return false without asking.
TEST(HostilePages, OfAThousandDialogsTheUserSeesAFew)
{
    WebHost host;
    host.handler = [](const WebHost::Event &event) {
        if (event.kind == GOGI_EVENT_DIALOG)
            event.data.dialog.callback(event.data.dialog.id, GOGI_DIALOG_OK, nullptr, nullptr);
        return GOGI_OK;
    };
    host.show("");
    const int agreed =
        host.evaluate("Array.from({ length: 1000 }, () => confirm('Sure?')).filter(Boolean).length").toInt();
    EXPECT_EQ(agreed, host.count(GOGI_EVENT_DIALOG));
    EXPECT_THAT(agreed, testing::AllOf(testing::Gt(0), testing::Lt(50)));
}

// All 700 messages must arrive, but slowed down to more than a second. Addresses may be skipped,
// except that the last one, #699, has to come. After 1500 ms, fewer than 1500 / 100 + 5 = 20
// address events are allowed.
TEST(HostilePages, CannotFloodTheHost)
{
    WebHost host;
    host.show("");
    QElapsedTimer clock;
    clock.start();
    host.evaluate(
        "Array.from({ length: 700 }, (_, i) => opera.postPlatformMessage(location.hash = i)).length");
    EXPECT_EQ(host.count(GOGI_EVENT_PLATFORM_MESSAGE), 700);
    EXPECT_GT(clock.elapsed(), 1000) << "The page was not held back";
    EXPECT_TRUE(waitUntil([&] {
        return std::any_of(host.events.begin(), host.events.end(),
                           [](const auto &event) { return event.text.endsWith("#699"); });
    }));
    EXPECT_LT(host.count(GOGI_EVENT_URL_CHANGED), clock.elapsed() / 100 + 5);
}

// The page makes up to 25 blobs of 40 MiB, 1000 MiB together, which are kept in the network
// process. That process must be ended for it, which shows as a changed process id; an empty output
// while it is gone counts too.
TEST(HostilePages, WhatAPageMakesUpIsBoundedToo)
{
    const auto keeper = [] { return run({"pidof", "WPENetworkProcess"}).output; };
    WebHost host;
    // Each read waits until its piece has left the page's own process, which would else be the first to end.
    host.show(R"(<script>(async () => {
        const bytes = new Uint8Array(40 << 20)
        for (const pieces = []; pieces.length < 25;) {
            pieces.unshift(new Blob([bytes]))
            await pieces[0].slice(0, 1).text()
        }
        })()</script>)");
    const QString first = keeper();
    ASSERT_NE(first, "");
    // A busy machine hands half a gigabyte over slowly.
    EXPECT_TRUE(waitUntil([&] { return keeper() != first; }, 8 * patience));
}

// Each round sets a hundred cookies of 4000 characters under new names, so none replaces another,
// and the timer between rounds keeps the page from counting as hung. The file written before the
// host starts stands for an earlier page's cookies and must be gone once the host is up.
TEST(HostilePages, OneThatSetsCookiesWithoutEndIsEndedAndTheyAreForgotten)
{
    qputenv("OPERA_HOME", "/data/pages");
    WebServer site;
    site.answer("/", {200,
                      R"(<script>
        const hoard = (from = 0) => {
            for (let i = from; i < from + 100; ++i)
                document.cookie = `c${i}=${'x'.repeat(4000)}; max-age=100000`
            setTimeout(hoard, 0, from + 100)
        }
        hoard()</script>)",
                      {"Content-Type: text/html"}});
    writeFile("/data/pages/cookies.sqlite", QByteArray(5'000'000, 'x'));
    WebHost host;
    EXPECT_FALSE(QFile::exists("/data/pages/cookies.sqlite")) << "The last page's are still there";
    host.open(site.url());
    // A busy machine takes its time over so many.
    ASSERT_TRUE(waitUntil([&] { return host.count(GOGI_EVENT_LOADING_FINISHED) > 0; }, 8 * patience));
    EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_FAILED);
}

TEST(HostilePages, OneThatHangsOrEatsTheMemoryGivesWayToAnErrorPage)
{
    WebHost host;
    // The second script fills its arrays, so that their 40 × 20 MB are really taken up and not
    // just reserved.
    for (const char *script :
         {"for (;;);", "for (all = []; all.length < 40;) all.push(new Uint8Array(2e7).fill(1))"}) {
        host.show("");
        op_execute_atvef_javascript(host.window, script);
        host.press(GOGI_KEY_ESCAPE);
        EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_FAILED) << script;
        EXPECT_EQ(host.evaluate("document.querySelector('h1').textContent"), "This page has stopped working");
    }
}

// Both processes are halted for eleven seconds as soon as they exist, then continued. The load has
// to finish as if nothing had happened, unlike that of a page which hangs.
TEST(HostilePages, AProcessThatOnlyStartsSlowlyIsNotEnded)
{
    WebHost host;
    op_open_url(host.window, "data:text/html,<title>late</title>");
    ASSERT_TRUE(waitUntil([] { return engineProcesses().size() == 2; }));
    for (const pid_t process : engineProcesses())
        kill(process, SIGSTOP);
    runFor(11s);
    for (const pid_t process : engineProcesses())
        kill(process, SIGCONT);
    EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_DONE);
    EXPECT_EQ(host.evaluate("document.title"), "late");
}

// Every transaction starts the next one whether it completes or is aborted, so a refused write
// doesn't stop the page. After it has been ended, the free space must return to within 1 MB of
// what it was.
TEST(HostilePages, OneThatFillsTheDiskIsEndedAndForgotten)
{
    qputenv("OPERA_HOME", "/data/pages");
    WebHost host;
    host.show("");
    const qint64 before = QStorageInfo("/data").bytesAvailable();
    op_execute_atvef_javascript(host.window, R"(
        indexedDB.open("hoard").onupgradeneeded = ({ target }) => {
            target.result.createObjectStore("all", { autoIncrement: true })
            target.onsuccess = function hoard() {
                const deal = target.result.transaction("all", "readwrite")
                deal.objectStore("all").add(new Uint8Array(2e6).fill(1))
                deal.oncomplete = deal.onabort = hoard
            }
        })");
    EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_FAILED);
    EXPECT_TRUE(waitUntil([&] { return QStorageInfo("/data").bytesAvailable() > before - 1'000'000; }))
        << QStorageInfo("/data").bytesAvailable();
}

// The child dies without running a destructor, so its engine processes must notice by themselves,
// even with the page in an endless loop. It uses SIGKILL only if both were running; otherwise
// SIGTERM makes the parent's check fail.
TEST(HostilePages, NoProcessOutlivesAKilledHost)
{
    const pid_t child = fork();
    if (child == 0) {
        WebHost host;
        host.show("");
        op_execute_atvef_javascript(host.window, "opera.postPlatformMessage('now'); for (;;);");
        host.take(GOGI_EVENT_PLATFORM_MESSAGE);
        raise(engineProcesses().size() == 2 ? SIGKILL : SIGTERM);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_EQ(WTERMSIG(status), SIGKILL);
    EXPECT_TRUE(waitUntil([] { return engineProcesses().isEmpty(); }, 8s));
}

} // namespace
