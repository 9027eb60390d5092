/*
 * Starts the maker program anew for each test of the fixture, sends it raw HTTP requests through a
 * socket and checks the answers. The address comes from the deployment file, and files written
 * under /data serve as the content to offer or to withhold. The last test sends its requests the
 * same way, but to a WebServer object it makes itself.
 */
#include <kvtree/json.h>
#include <support/program.h>
#include <support/webserver.h>

#include <QDateTime>

using namespace velmo;
using namespace velmo::test;

namespace {

/// Sends a request byte by byte and gives all that comes back.
QByteArray ask(const QUrl &server, const QByteArray &request)
{
    QTcpSocket socket;
    socket.connectToHost(server.host(), server.port());
    EXPECT_TRUE(socket.waitForConnected());
    // Without this, Nagle's algorithm would gather the single bytes into larger packets, and the
    // server would hardly ever see a request in pieces.
    socket.setSocketOption(QAbstractSocket::LowDelayOption, 1);
    for (const char byte : request) {
        socket.putChar(byte);
        runFor(1ms);
    }
    // The answer counts as complete once the server closes the connection, so a server that kept
    // it open would fail here.
    EXPECT_TRUE(waitUntil([&] { return socket.state() == QAbstractSocket::UnconnectedState; }));
    return socket.readAll();
}

json::Value parsed(const QByteArray &text)
{
    json::Value value;
    EXPECT_TRUE(json::Reader().parse(text, value)) << text.constData();
    return value;
}

class Maker : public testing::Test {
protected:
    // A request sent before the program is ready could find nobody listening.
    void SetUp() override { ASSERT_TRUE(maker.waitForOutput("ready")); }

    QByteArray get(const QByteArray &path, QUrl host = {})
    {
        if (host.isEmpty())
            host = "http://" + deployment.get("serverHost").asQString();
        // The Host header stays the same whichever address is called. The package links in the app
        // list are expected to carry this name.
        return ask(host, "GET " + path + " HTTP/1.1\r\nHost: maker.example\r\n\r\n");
    }
    json::Value getJson(const QByteArray &path)
    {
        // The blank line stays in front of the body, since JSON allows white space there. Without
        // a blank line the whole answer goes to the parser, which then fails on the status line.
        const QByteArray answer = get(path);
        return parsed(answer.mid(answer.indexOf("\r\n\r\n")));
    }

    Program maker{{"maker"}, {"PC_TIME_ZONE=Europe/Lisbon"}};
    const json::Value deployment = parsed(readFile("/opt/velmo/etc/deployment.json"));
};

TEST_F(Maker, AnswersPingsAndTheTime)
{
    const QStringList pingUrls = deployment.get("pingUrls").toQVariant().toStringList();
    EXPECT_EQ(pingUrls.size(), 10);
    for (const QString &url : pingUrls)
        EXPECT_TRUE(get("/", url).startsWith("HTTP/1.1 200"));

    const json::Value answer = getJson("/api/gettz");
    EXPECT_EQ(answer.get("time_zone").asQString(), "Europe/Lisbon");
    // Qt's RFC 2822 format takes the zone as a numeric offset, so "12:00:00 GMT" becomes "12:00:00
    // +0000" first.
    const QDateTime time =
        QDateTime::fromString(answer.get("gmt").asQString().replace("GMT", "+0000"), Qt::RFC2822Date);
    EXPECT_TRUE(time.isValid());
    EXPECT_NEAR(time.secsTo(QDateTime::currentDateTimeUtc()), 0, 60);
}

TEST_F(Maker, OffersTheAppsOfBothShelves)
{
    // This app is added here, whereas "doubles" below must come with the installation. The entry
    // names its package by file name alone, and the list has to turn that into a full link.
    writeFile("/data/maker/apps/mine/entry.json", R"({"app_id": "mine", "package": "mine-1.zip"})");
    writeFile("/data/maker/apps/mine/site/index.html", "welcome");

    QMap<QString, QUrl> packages;
    for (const QVariant &entry : getJson("/api/hx7100apps?client_id=02005E100001").toQVariant().toList())
        packages[entry.toMap()["app_id"].toString()] = entry.toMap()["package"].toString();
    EXPECT_EQ(packages["mine"].toString(), "http://maker.example/apps/mine/mine-1.zip");
    // A ZIP archive begins with the letters PK, here right after the blank line that ends the
    // head.
    EXPECT_TRUE(get(packages["doubles"].path().toUtf8()).contains("\r\n\r\nPK"));
    EXPECT_THAT(get("/apps/mine/site/").toStdString(), testing::ContainsRegex("text/html.*welcome"));
}

TEST_F(Maker, ServesNoFileOutsideItsFolders)
{
    writeFile("/data/maker/3.0.0.0.iso", "offered");
    // The file exists, so a 404 for it shows a refusal and not just a missing file. The paths
    // below try plain and encoded dots, and double slashes that leave an absolute path once the
    // prefix is cut off.
    writeFile("/data/private.iso", "private");
    EXPECT_TRUE(get("/images/3.0.0.0.iso").endsWith("offered"));
    for (const char *path : {"/images/../private.iso", "/images/..%2fprivate.iso",
                             "/images//data/private.iso", "/apps/doubles/../../../etc/deployment.json",
                             "/apps/doubles//data/private.iso", "/apps//data/private.iso"})
        EXPECT_TRUE(get(path).startsWith("HTTP/1.1 404")) << path;
}

TEST(HttpServer, TakesARequestInPiecesAndRefusesBrokenOnes)
{
    WebServer server;
    server.handle("/echo", [](const HttpRequest &request, QTcpSocket *socket) {
        HttpResponse{200, request.body}.send(socket);
    });
    // The body holds a blank line of its own: a, four bytes of line ends and b make 6.
    // Content-Length must decide where it ends.
    EXPECT_TRUE(ask(server.url(), "POST /echo HTTP/1.1\r\nContent-Length: 6\r\n\r\na\r\n\r\nb")
                    .endsWith("\r\n\r\na\r\n\r\nb"));

    // A length of 2147483647 is the largest int, so adding the size of the head to it in an int
    // would overflow.
    for (const char *head :
         {"", "GET", "GET echo HTTP/1.1", "GET /echo HTTP/1.1\r\nno colon",
          "POST /echo HTTP/1.1\r\nContent-Length: -1", "POST /echo HTTP/1.1\r\nContent-Length: 2147483647"})
        EXPECT_TRUE(ask(server.url(), head + QByteArray("\r\n\r\n")).startsWith("HTTP/1.1 400")) << head;
    // Only the echo was recorded; refused requests don't count.
    EXPECT_EQ(server.requests().size(), 1);
}

} // namespace
