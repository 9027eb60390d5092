/*
 * Checks which cookies a jar keeps, for which addresses it gives them out, and that they survive
 * in the settings file. Cookies go in through receive() and are looked up with namesFor(), which
 * asks a jar made for the purpose, so the answer doesn't come from the memory of the one that took
 * them. Inner blocks end a jar's life where its last save matters. The final case does the same
 * with whole client processes and a kill in between.
 */
#include "http/persistentcookiejar.h"

#include "device/deployment.h"

#include <support/program.h>
#include <support/webserver.h>

#include <QFileInfo>
#include <QNetworkCookie>
#include <QSettings>
#include <QUrl>

#include <csignal>
#include <thread>

using namespace velmo;
using namespace velmo::test;
using testing::UnorderedElementsAre;

namespace {

// The line may hold several cookies, separated by line breaks as parseCookies expects them.
void receive(PersistentCookieJar &jar, const QByteArray &line)
{
    jar.setCookiesFromUrl(QNetworkCookie::parseCookies(line), QUrl("http://api.maker.test/"));
}

QByteArrayList namesFor(const QString &url)
{
    QByteArrayList names;
    // The temporary jar is gone before the loop's first round; the list was returned by value and
    // lives on.
    for (const QNetworkCookie &cookie : PersistentCookieJar().cookiesForUrl(url))
        names << cookie.name();
    return names;
}

QString storeFile()
{
    return QSettings("Velmo", "riz2").fileName();
}

TEST(PersistentCookieJar, CookiesComeBackWithTheirScope)
{
    {
        PersistentCookieJar jar;
        // Without a domain a cookie belongs to the one host, with it to the www host as well, and
        // a secure one is given out for https alone. The second line takes "gone" back by an age
        // of zero.
        receive(jar, "host=1\nwide=2; domain=.maker.test; max-age=1000\ntls=3; secure\ngone=4");
        receive(jar, "gone=; max-age=0");
    }
    EXPECT_THAT(namesFor("https://api.maker.test/"), UnorderedElementsAre("host", "wide", "tls"));
    EXPECT_THAT(namesFor("http://api.maker.test/"), UnorderedElementsAre("host", "wide"));
    EXPECT_THAT(namesFor("https://www.maker.test/"), UnorderedElementsAre("wide"));
    EXPECT_FALSE(QFileInfo(storeFile()).permission(QFile::ReadOther));
}

TEST(PersistentCookieJar, TheOldestMakeRoomBeforeAServerFindsThemTooMany)
{
    const QByteArray value(2000, 'x');
    const QByteArray longest(4090, 'x');
    {
        PersistentCookieJar jar;
        // The second "a" renews the first, which makes "b" the oldest. Each of these has 2002
        // bytes with its name, and with "wide" the four would come to 8011, so "b" has to go.
        for (const char *name : {"a", "b", "c", "a"})
            receive(jar, name + ('=' + value));
        // With its name this has 4099 bytes and isn't kept, while "login" below has 4096 and is.
        // The refused one doesn't push out any other.
        receive(jar, "tooLarge=" + longest);
        receive(jar, "wide=" + value + "; domain=.maker.test");
        EXPECT_THAT(namesFor("http://api.maker.test/"), UnorderedElementsAre("c", "a", "wide"));

        // A long login, with what else the host and its domain have, fits into one request.
        receive(jar, "login=" + longest);
        // Other hosts' cookies never travel with these.
        jar.setCookiesFromUrl(QNetworkCookie::parseCookies("other=" + longest),
                              QUrl("http://www.maker.test/"));
    }
    // "login" and "wide" come to 6101 bytes; one more of 2002 would be too many, so "c" and "a"
    // have gone.
    EXPECT_THAT(namesFor("http://api.maker.test/"), UnorderedElementsAre("login", "wide"));
    EXPECT_THAT(namesFor("http://www.maker.test/"), UnorderedElementsAre("other", "wide"));
}

TEST(PersistentCookieJar, JarsOnSeveralThreadsLoseNothingOfEachOther)
{
    {
        // Made before the others and destroyed after them; its own empty state mustn't overwrite
        // what they have saved.
        const PersistentCookieJar idleAndLastToSave;
        std::vector<std::thread> threads;
        for (const char *line : {"a=1", "b=2", "c=3", "d=4"}) {
            threads.emplace_back([line] {
                PersistentCookieJar jar;
                receive(jar, line);
            });
        }
        for (std::thread &thread : threads)
            thread.join();
    }
    EXPECT_THAT(namesFor("http://api.maker.test/"), UnorderedElementsAre("a", "b", "c", "d"));
}

TEST(PersistentCookieJar, ChangesThatNeverPauseAreSavedAllTheSame)
{
    PersistentCookieJar jar;
    EXPECT_TRUE(waitUntil([&] {
        // A new change comes with each check. If every change put the saving off again, the file
        // would never get the cookie.
        receive(jar, "busy=1");
        return readFile(storeFile()).contains("busy=1");
    }));
}

TEST(PersistentCookieJar, TheClientKeepsItsCookiesThroughAPowerCut)
{
    // Takes the place of the first address the client pings, so the client fetches its cookie
    // unasked.
    WebServer server(Deployment::current().pingUrls.first());
    server.answer("/", {200, "", {"Set-Cookie: session=42"}});
    Program first({"client", "--standalone"});
    ASSERT_TRUE(waitUntil([] { return readFile(storeFile()).contains("session=42"); }, 80s));
    // Can't be caught, so nothing is saved on the way out; the cookie must be in the file by then.
    first.signal(SIGKILL);
    first.waitForExit();

    const Program second({"client", "--standalone"});
    EXPECT_TRUE(waitUntil([&] { return server.requests().last().headers["cookie"] == "session=42"; }, 80s));
}

} // namespace
