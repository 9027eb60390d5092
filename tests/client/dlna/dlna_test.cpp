/*
 * Tests what the client shares with the home network: browsing media servers, answering DIAL
 * requests and limiting connections. For the servers, a fake one holds entries built as XML here,
 * and the tests enter it through LocalMedia and look at the listing or at the resource chosen for
 * an item. For DIAL and the open ports, plain sockets and askBox play the other device. The ports
 * are served from the same process, so a test has to keep the event loop running while it waits
 * for an answer.
 */
#include "dlna/dlna.h"
#include "local/localmedia.h"
#include "settings/localsettings.h"
#include "video/mediaplayermanager.h"
#include "video/playlist.h"

#include <bdlna/httpserver.h>
#include <clienttest.h>
#include <rpcline/jsontcpbroker.h>
#include <upnp.h>

#include <QDir>
#include <QSignalSpy>

#include <list>

namespace velmo::test {
namespace {

QString entry(const QString &id, const QString &title, const QString &kind, const QString &more = {})
{
    // The tag is the first part of the kind: "item.videoItem.movie" makes an <item> of class
    // object.item.videoItem.movie. All values go in with a single arg call, because with chained
    // calls the "%41" in an id would be taken for a place marker.
    return QString(
               R"(<%4 id="%1" restricted="1"><dc:title>%2</dc:title><upnp:class>object.%3</upnp:class>%5</%4>)")
        .arg(id, title.toHtmlEscaped(), kind, kind.section('.', 0, 0), more);
}

QString resource(const QString &type, const QString &url, const QString &attributes = {},
                 const QString &more = "*")
{
    return QString(R"(<res protocolInfo="http-get:*:%1:%4" %3>%2</res>)").arg(type, url, attributes, more);
}

/// One that the server would make while it is read.
QString copy(const QString &type, const QString &url)
{
    // The resolution makes a copy look larger than an original that states none, so a choice by
    // size alone would pick the copy.
    return resource(type, url, "resolution='1920x1080'", "DLNA.ORG_OP=10;DLNA.ORG_CI=1;DLNA.ORG_FLAGS=017");
}

class Servers : public testing::Test {
protected:
    void SetUp() override
    {
        // The server is found over the network after the client starts, so its entry in the root
        // has to be awaited.
        ASSERT_TRUE(waitUntil([&] { return media.ls().size() == 1; }));
    }

    void enterServer(const QString &entries)
    {
        server.holds(entries);
        // Going back to the root first makes the server list its new entries again, even if the
        // test is already inside it.
        media.chdirRoot();
        media.chdir(media.ls().first());
        ASSERT_TRUE(listed.wait(patience.count()));
    }

    // The index must exist: tests check the size first or know what they have just listed.
    LocalSource &file(int index) const { return *qobject_cast<LocalSource *>(media.ls().at(index)); }

    // The order matters: the server is there before the client starts looking, and the spy needs
    // the media object.
    FakeMediaServer server;
    LocalMedia &media = *client().localMedia();
    QSignalSpy listed{&media, &LocalMedia::filesChanged};
};

TEST_F(Servers, ListsWhatCanBePlayedUnderItsOwnName)
{
    const DlnaDevice device = media.getDlna()->devices().value(0);
    EXPECT_EQ(device.name, "Fake & Co");
    EXPECT_EQ(device.iconUrl, server.web.url("/icon.png"));

    const QString odd = "a #1 100% \"Tom\" & <Jerry's> 🎬";
    // Of these eight, four are listed. A playlist, a class in the wrong case, a name that starts
    // with a dot and an entry without an id are left out. The id is kept as it came, with "%41"
    // not decoded to "A".
    enterServer(entry("0/a#%41", odd, "item.videoItem.movie") + entry("2", "b", "container.storageFolder") +
                entry("3", "c", "item.audioItem.musicTrack") + entry("4", "d", "item.imageItem.photo") +
                entry("5", "e", "item.playlistItem") + entry("6", "f", "item.VideoItem") +
                entry("7", ".hidden", "container") + entry("", "nameless", "container"));
    ASSERT_EQ(media.ls().size(), 4);
    EXPECT_EQ(file(0).name, odd);
    EXPECT_EQ(file(0).virtualUrl, "DLNA://uuid:fake/0/a#%41");
    EXPECT_EQ(file(0).mediaType, LocalSource::MediaTypeVideo);
    EXPECT_TRUE(file(1).isFolder);
    EXPECT_EQ(file(2).mediaType, LocalSource::MediaTypeAudio);
    EXPECT_EQ(file(3).mediaType, LocalSource::MediaTypePicture);
}

TEST_F(Servers, ChoosesAmongAnItemsResources)
{
    // An item plays a resource of its own kind, the largest if sizes are given, and the last among
    // equals. Originals go before copies unless the box can't play them. Pictures become the icon
    // of other kinds, however large they are. In the first row 1920x1080 wins over 1280x720, yet
    // the duration, 0:01:30 or 90,000 ms, comes from the smaller one. Addresses on the box itself,
    // as in the last row, are not accepted from a server.
    const struct {
        const char *name;
        QString kind, resources, url, icon;
        int duration = 0;
    } cases[] = {
        {"the largest, and a picture as its icon", "videoItem",
         resource("video/mp4", "http://s/0", "resolution='1280x720' duration='0:01:30.000'") +
             resource("video/mpeg", "http://s/1", "resolution='1920x1080'") +
             resource("image/jpeg", "http://s/2", "resolution='160x120'"),
         "http://s/1", "http://s/2", 90'000},
        {"a cover that is larger than its song", "audioItem",
         resource("image/jpeg", "http://s/0", "resolution='600x600'") + resource("audio/mpeg", "http://s/1"),
         "http://s/1", "http://s/0"},
        {"the last of equals", "imageItem",
         resource("image/png", "http://s/0") + resource("image/png", "http://s/1"), "http://s/1", ""},
        {"the original", "videoItem",
         resource("video/x-matroska", "http://s/0.mkv", "", "DLNA.ORG_OP=01;DLNA.ORG_CI=0") +
             copy("video/mpeg", "http://s/1.mpg"),
         "http://s/0.mkv", ""},
        {"a copy of what the box can't play", "videoItem",
         resource("video/odd", "http://s/0.odd") + copy("video/mpeg", "http://s/1.mpg"), "http://s/1.mpg",
         ""},
        {"an original that may be anything", "videoItem",
         resource("*", "http://s/0.mkv") + copy("video/mpeg", "http://s/1.mpg"), "http://s/0.mkv", ""},
        {"a copy alone, whatever it is", "videoItem", copy("video/odd", "http://s/0.odd"), "http://s/0.odd",
         ""},
        {"what the box can't play, without a copy", "videoItem", resource("video/odd", "http://s/0.odd"),
         "http://s/0.odd", ""},
        {"none of the box's own files", "videoItem",
         "<upnp:albumArtURI>file:///etc/a.png</upnp:albumArtURI>" + resource("video/mp4", "/data/a.mp4"), "",
         ""},
    };
    for (const auto &[name, kind, resources, url, icon, duration] : cases) {
        SCOPED_TRACE(name);
        enterServer(entry("1", "a", "item." + kind, resources));
        MediaItem item;
        // Details are filled in later and announced by this signal, so the item is still empty
        // when fillFileInfo returns.
        QSignalSpy filled(&media, &LocalMedia::fileInfoFilled);
        media.fillFileInfo(&file(0), &item);
        ASSERT_TRUE(filled.wait(patience.count()));
        EXPECT_EQ(item.url().toString(), url);
        EXPECT_EQ(item.iconUrl().toString(), icon);
        EXPECT_EQ(item.duration(), duration);
    }
}

TEST_F(Servers, NothingWaitsForAServerThatHangs)
{
    enterServer(entry("1", "a", "item.audioItem", resource("audio/mpeg", server.web.url("/a.mp3"))) +
                entry("2", "b", "container"));
    // From here on the server accepts requests without answering. The listing above had to be
    // complete before that.
    server.web.hang(FakeMediaServer::controlPath);
    const int asked = server.web.count(FakeMediaServer::controlPath);

    MediaPlayerManager &player = *client().mediaPlayerManager();
    QSignalSpy failed(&player, &MediaPlayerManager::errorChanged);
    Playlist playlist;
    media.fillPlaylistSources(LocalSource::MediaTypeAudio, &playlist);
    playlist.setCurrentIndex(0);
    player.setPlaylistSource(&playlist);
    player.setPlayingPlaylist(true);
    media.chdir(&file(1));
    // One request is for the song and one for the folder. Both hang before the test goes on to
    // show that nothing else waits for them.
    ASSERT_TRUE(waitUntil([&] { return server.web.count(FakeMediaServer::controlPath) == asked + 2; }));

    writeFile("/tmp/stick/a.mp3", "sound");
    media.chdirRoot();
    // Browsing a USB stick has to work while the two requests are still open, and the player must
    // not have given up yet.
    media.gotoShortcut("USB:///tmp/stick", "/tmp/stick", "stick");
    ASSERT_TRUE(listed.wait(patience.count()));
    EXPECT_EQ(file(0).name, "a.mp3");
    EXPECT_EQ(failed.size(), 0);

    client().localSettings()->setDlnaDiscover(true);
    // Turning discovery off ends the hanging request, which the player reports as no answer. It
    // also closes the DIAL port, hence status 0 below; turning it on again brings the server, the
    // renderer and the port back.
    client().localSettings()->setDlnaDiscover(false);
    ASSERT_TRUE(waitUntil([&] { return failed.size() == 1; }));
    EXPECT_EQ(player.errorCause(), MediaError::NoAnswer);
    EXPECT_EQ(askBox(12789, "GET /apps/YouTube").status, 0);

    client().localSettings()->setDlnaDiscover(true);
    EXPECT_TRUE(waitUntil([&] { return media.getDlna()->devices().size() == 1; }));
    EXPECT_TRUE(waitForTransportState("NO_MEDIA_PRESENT"));
    EXPECT_EQ(askBox(12789, "GET /apps/YouTube").status, 200);
}

TEST(Dial, AnswersForItsOneApplication)
{
    QSignalSpy launches(&client(), &Application::launchBrowserRequest);
    // The doubled slash is accepted, and the link in the answer repeats the path as it was asked.
    const HttpAnswer state = askBox(12789, "GET /apps//YouTube");
    EXPECT_THAT(state.head.data(), testing::HasSubstr("Content-Type: application/xml"));
    EXPECT_THAT(
        state.body.data(),
        testing::HasSubstr("<state>stopped</state>\r\n"
                           "<link rel=\"run\" href=\"http://198.51.100.10:12789/apps//YouTube/run\"/>\r\n"));
    for (const char *request : {"GET /apps/YouTube/run", "POST /apps/Other", "PUT /apps/YouTube"}) {
        const HttpAnswer answer = askBox(12789, request);
        EXPECT_EQ(answer.status, 404) << request;
        EXPECT_EQ(answer.body, "What are you looking for??");
    }
    EXPECT_EQ(askBox(12789, "DELETE /anything").status, 200);

    // The pairing code is passed on still encoded, so its %26 and %3D can't turn into a second
    // parameter "admin=1". The other field, v, is dropped.
    const HttpAnswer launch = askBox(12789, "POST /apps/YouTube", "v=1&pairingCode=12-34%26admin%3D1");
    EXPECT_EQ(launch.status, 201);
    EXPECT_THAT(launch.head.data(),
                testing::HasSubstr("Location: http://198.51.100.10:12789/apps/YouTube/run"));
    ASSERT_EQ(launches.size(), 1);
    EXPECT_EQ(launches[0][0].toString(), "https://www.youtube.com/tv?pairingCode=12-34%26admin%3D1");
}

TEST(Dial, ObeysAppsButNoWebPage)
{
    QSignalSpy launches(&client(), &Application::launchBrowserRequest);
    // An origin is accepted if it is the application's own site over HTTPS or an app package;
    // other web and file origins get 403. The host must be the box's address, with or without the
    // port, so a foreign name that leads to the box is refused.
    const struct {
        QByteArray header;
        bool isObeyed;
    } cases[] = {
        {"Origin: https://evil.example", false},
        {"Origin: http://www.youtube.com", false},
        {"Origin: null", false},
        {"Origin: file://", false},
        {"Origin: HTTP://evil.example", false},
        {"Host: evil.example:12789", false},
        {"Host: localhost:12789", false},
        {"Origin: https://www.youtube.com", true},
        {"Origin: package:com.google.android.youtube", true},
        {"Host: 198.51.100.10", true},
    };
    for (const auto &[header, isObeyed] : cases) {
        SCOPED_TRACE(header.data());
        launches.clear();
        EXPECT_EQ(askBox(12789, "POST /apps/YouTube", "pairingCode=1", {header}).status,
                  isObeyed ? 201 : 403);
        // The flag counts as 0 or 1 here: a refused request must not launch anything either.
        EXPECT_EQ(launches.size(), isObeyed);
        EXPECT_EQ(askBox(12789, "DELETE /apps/YouTube/run", {}, {header}).status, isObeyed ? 200 : 403);
    }
}

TEST(Dial, AnswersADeveloperOnTheSameMachine)
{
    client();
    const auto ask = [](const QByteArray &host) {
        QTcpSocket developer;
        developer.connectToHost("127.0.0.1", 12789);
        developer.write("GET /apps/YouTube HTTP/1.1\r\nHost: " + host + ":12789\r\n\r\n");
        EXPECT_TRUE(waitUntil([&] { return developer.canReadLine(); }));
        // "HTTP/1.1 " is nine characters long, so the three after it are the status.
        return developer.readLine().mid(9, 3);
    };
    EXPECT_EQ(ask("localhost"), "200");
    EXPECT_EQ(ask("127.0.0.1"), "200");
    EXPECT_EQ(ask("evil.example"), "403");
}

/// What anybody at home can reach: the phones' port, DIAL's and the renderer's.
const struct {
    int port;
    QByteArray request;
    // How many connections the port keeps open at once; beyond that, some are closed to make room.
    int maxConnections;
} doors[] = {
    {4715, R"({"jsonrpc":"2.0","id":1,"method":"version"})", 250},
    {12789, "GET /apps/YouTube HTTP/1.1\r\nHost: 198.51.100.10:12789\r\n\r\n", 50},
    {54321, "GET /description.xml HTTP/1.1\r\nHost: 198.51.100.10:54321\r\n\r\n", 50},
};

bool answers(int port, const QByteArray &request)
{
    QTcpSocket peer;
    peer.connectToHost(boxAddress, port);
    // Qt holds the request until the connection is up. The socket closes when this returns, so the
    // peer leaves as soon as the first bytes of an answer are there.
    peer.write(request);
    return waitUntil([&] { return peer.bytesAvailable() > 0; });
}

TEST(Doors, AnAnsweredClientThatLeavesKeepsNothingOpen)
{
    client();
    const auto openFiles = [] {
        // Open sockets appear here as links that lead to no file, and QDir leaves those out unless
        // System is given.
        return QDir("/proc/self/fd").entryList(QDir::AllEntries | QDir::System).size();
    };
    for (const auto &[port, request, maxConnections] : doors) {
        SCOPED_TRACE(port);
        // One visit before counting, so that whatever is opened once and kept does not look like a
        // leak.
        ASSERT_TRUE(answers(port, request));
        const int before = openFiles();
        for (int count = 0; count < 50; ++count)
            ASSERT_TRUE(answers(port, request));
        // If each of the 50 visits left a descriptor behind, the count would rise by 50. The
        // margin of 25 allows for others that come and go.
        EXPECT_TRUE(waitUntil([&] { return openFiles() < before + 25; })) << openFiles() - before;
    }
}

TEST(Doors, SilentHostsCannotShutThemAndAreSentAway)
{
    client();
    // A list, because sockets can't be moved and these must stay where they are while more are
    // added.
    std::list<QTcpSocket> silent;
    const auto connect = [&](int host, int port) {
        silent.emplace_back().bind(QHostAddress("127.0.0." + QString::number(host)));
        silent.back().connectToHost(boxAddress, port);
        return silent.back().waitForConnected();
    };
    const auto isConnected = [](const QTcpSocket &socket) {
        return socket.state() == QAbstractSocket::ConnectedState;
    };
    const auto connected = [&] { return std::count_if(silent.begin(), silent.end(), isConnected); };
    int allowed = 0;
    for (const auto &[port, request, maxConnections] : doors) {
        allowed += maxConnections;
        for (int count = 0; count < maxConnections + 30; ++count) {
            // All at once, some would wait in the kernel.
            ASSERT_TRUE(connect(2 + count % 8, port));
            runFor(1ms);
        }
        // The sum runs over the ports so far: 250 for the first, then 249 + 50 = 299, then 298 +
        // 50 = 348.
        ASSERT_TRUE(waitUntil([&] { return connected() == allowed; })) << connected();
        EXPECT_TRUE(answers(port, request));
        --allowed; // One had to make room for the question.
    }

    // Shortened after the counting above, since with limits of a second the silent sockets would
    // be sent away while they are counted.
    bdlna::HttpServer::longestVisit = 1s;
    JsonTcpBroker::longestSilence = 1s;
    for (const auto &[port, request, maxConnections] : doors) {
        // A new socket from an address not used before; it says nothing, and the port must close
        // it by time alone.
        ASSERT_TRUE(connect(200, port));
        EXPECT_TRUE(waitUntil([&] { return !isConnected(silent.back()); })) << port;
    }
}

} // namespace
} // namespace velmo::test
