#include "device/deviceinfo.h"
#include "fetching.h"
#include "http/replies.h"
#include "settings/localsettings.h"

#include <kvtree/json.h>
#include <support/logcapture.h>
#include <support/webserver.h>

#include <QTimer>
#include <QtConcurrentRun>

using namespace velmo;
using namespace velmo::test;

TEST(ServerComm, FollowsRedirectsWithinTheWebAndNotForever)
{
    WebServer server, other;
    writeFile("/tmp/secret", "secret");
    server.redirect("/a/relative", "../absolute?x=1");
    server.redirect("/absolute", other.url("/end"));
    other.answer("/end", {200, "arrived"});
    server.redirect("/loop", "/loop");
    server.redirect("/local", "file:///tmp/secret");

    EXPECT_EQ(fetch(server.url("/a/relative"))->readAll(), "arrived");
    EXPECT_EQ(fetch(server.url("/local"))->readAll(), "moved");
    EXPECT_EQ(fetch(server.url("/loop"))->readAll(), "moved");
    EXPECT_EQ(server.count("/loop"), 11);
}

TEST(ServerComm, EndsAnAnswerThatIsTooLong)
{
    const LogCapture log;
    WebServer server;
    server.answer("/long", {200, QByteArray(100'000, '0')});
    server.redirect("/old", "/long");
    EXPECT_NE(fetch(server.url("/old"))->error(), QNetworkReply::NoError);
    ServerComm &comm = *client().serverCommAgent();
    EXPECT_EQ(answerTo(comm.get(server.url("/old"), false, 200'000))->readAll().size(), 100'000);
    json::Value root;
    EXPECT_FALSE(parseServerAnswer(QByteArray(1 << 20, 'x'), root));
    for (const QString &line : log.lines())
        EXPECT_LT(line.size(), 2000);
}

TEST(ServerComm, GivesUpAnAnswerThatTricklesInForEver)
{
    WebServer server;
    server.handle("/trickle", [](const HttpRequest &, QTcpSocket *socket) {
        socket->write("HTTP/1.1 200 OK\r\n\r\n");
        auto *drop = new QTimer(socket);
        QObject::connect(drop, &QTimer::timeout, socket, [socket] { socket->write(" "); });
        drop->start(5s);
    });
    const std::unique_ptr<QNetworkReply> reply(
        client().serverCommAgent()->get(server.url("/trickle"), false));
    EXPECT_TRUE(waitUntil([&] { return reply->isFinished(); }, 100s));
    EXPECT_NE(reply->error(), QNetworkReply::NoError);
}

TEST(ServerComm, CachesOnlyWhatItIsAskedTo)
{
    WebServer server;
    for (const bool saveToCache : {false, true}) {
        const QString path = saveToCache ? "/kept" : "/fresh";
        server.answer(path, {200, "content", {"Expires: Fri, 01 Jan 2100 00:00:00 GMT"}});
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(fetch(server.url(path), saveToCache)->readAll(), "content");
        EXPECT_EQ(server.count(path), saveToCache ? 1 : 2);
    }
}

TEST(ServerComm, AServerErrorEndsTheReplyAlsoWhenAnOlderAnswerIsCached)
{
    WebServer server;
    for (const char *older : {"older", ""}) {
        const QString path = QString("/after-") + older;
        server.answer(path, {200, older});
        fetch(server.url(path), true);
        server.answer(path, {503, "busy"});
        const auto reply = fetch(server.url(path), true);
        ASSERT_TRUE(reply->isFinished()) << older;
        EXPECT_EQ(reply->error(), QNetworkReply::ServiceUnavailableError) << older;
        EXPECT_EQ(reply->readAll(), "busy");
    }
}

TEST(ServerComm, PostsCompactJsonAlsoForAnotherThread)
{
    WebServer server;
    ServerComm *comm = client().serverCommAgent();
    auto posting = QtConcurrent::run([&, url = server.url("/recordings")] {
        comm->post(url, QVariant(QVariantMap{{"title", "Café"}, {"position", 7}}));
    });

    ASSERT_TRUE(waitUntil([&] { return posting.isFinished() && server.count("/recordings") == 1; }));
    const HttpRequest request = server.requests().first();
    EXPECT_EQ(request.method, "POST");
    EXPECT_EQ(request.headers["content-type"], "application/json");
    EXPECT_EQ(request.body, R"({"position":7,"title":"Café"})");
}

TEST(ServerComm, TheUserAgentFollowsTheLocale)
{
    WebServer server;
    fetch(server.url());
    client().localSettings()->setLanguage(QLocale::French);
    client().localSettings()->setCountry(QLocale::Canada);
    fetch(server.url());

    EXPECT_EQ(server.requests().first().headers["user-agent"],
              "Mozilla/5.0 (Linux; U; tarnel US A1; en) AppleWebKit/534.34 (KHTML; like Gecko); Qt/4.8.0; "
              "Velmo/2.4.0.8650");
    EXPECT_TRUE(server.requests().last().headers["user-agent"].contains("A1; fr-CA)"));
}

TEST(ServerComm, AnErrorIsLoggedWithoutSecretsAndKeepsItsBody)
{
    LogCapture log;
    WebServer server;
    server.answer("/", {500, "out of order"});

    EXPECT_EQ(fetch(server.url("/?token=hunter2"))->readAll(), "out of order");
    EXPECT_EQ(log.lines().filter("Error for url").filter("out of order").size(), 1);
    EXPECT_FALSE(log.contains("hunter2"));
}

TEST(DeviceInfo, TheClientIdIsTheAddressOfEth0)
{
    EXPECT_EQ(DeviceInfo().property("clientId"), "02005E100001");
}
