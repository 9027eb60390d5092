/*
 * Runs a DLNA library against peers that speak real HTTP and SSDP: fake servers inside this
 * process, separate server processes, and raw sockets. Kit starts the library and gathers its
 * callbacks into one ordered list of events. Player browses servers on top of it, and Renderer is
 * driven by control calls; both destroy their handles before Kit shuts the library down. Peers
 * inside the process share the test's thread, so a blocking call goes to a second thread while the
 * first keeps waiting in waitUntil. The remaining tests use the HTTP server and the table of
 * announced names directly, without the fixtures.
 */
#include <upnp.h>

#include <bdlna/dmp.h>
#include <bdlna/dmr.h>
#include <bdlna/httpserver.h>
#include <player/announcednames.h>
#include <support/descriptorshortage.h>

#include <QDir>
#include <QNetworkDatagram>
#include <QPointer>
#include <QRegularExpression>
#include <QTextCodec>

#include <malloc.h>
#include <sys/resource.h>

#include <csignal>
#include <ctime>
#include <future>
#include <list>
#include <mutex>

namespace velmo::test {
namespace {

/// Runs what waits for a peer of this thread.
template <typename Work>
auto aside(Work work)
{
    // Work that blocked this thread would wait for a peer that then could not answer, so it gets a
    // thread of its own.
    auto result = std::async(std::launch::async, work);
    // A timeout is only noted as a failure here; the get() below still blocks until the work has
    // ended.
    EXPECT_TRUE(waitUntil([&] { return result.wait_for(0s) == std::future_status::ready; }));
    return result.get();
}

// The base of the fixtures. C++ runs the derived destructor first, so handles made by a fixture
// are gone before the library is uninitialized.
class Kit : public testing::Test {
protected:
    Kit()
    {
        BDlna_OpenSettings settings;
        settings.waitOnStop = true;
        EXPECT_EQ(BDlna_Initialize(&settings), 0);
        // A second initialization must be refused while the first holds, so the single call in the
        // destructor is enough.
        EXPECT_NE(BDlna_Initialize(&settings), 0);
        EXPECT_EQ(BDlna_Start(), 0);
    }

    ~Kit() override { BDlna_Uninitialize(); }

    void note(const QString &event)
    {
        // Callbacks may add events from one thread while a test reads them in another, so both
        // sides take this lock.
        const std::lock_guard lock(m_mutex);
        m_events << event;
    }

    QString events()
    {
        const std::lock_guard lock(m_mutex);
        return m_events.join(' ');
    }

    // Compares the whole history since the fixture was built, not just the latest event. After
    // "added removed", waiting for "removed" alone would time out, and so would any wait once an
    // unexpected event has slipped in.
    bool hears(const QString &wanted)
    {
        return waitUntil([&] { return events() == wanted; });
    }

private:
    std::mutex m_mutex;
    QStringList m_events;
};

class Player : public Kit {
protected:
    Player()
    {
        BDlna_DmpSettings settings;
        // The callbacks capture nothing; the context brings them back to the fixture whose events
        // they note.
        settings.context = this;
        settings.serverAdded = [](void *self, const char *) { static_cast<Player *>(self)->note("added"); };
        settings.serverRemoved = [](void *self, const char *) {
            static_cast<Player *>(self)->note("removed");
        };
        dmp = BDlna_Dmp_Create(&settings);
    }

    ~Player() override
    {
        BDlna_Dmp_Destroy(dmp);
        BDlna_Didl_Destroy(listing);
    }

    // Leaves the handle in device, where browse() picks it up. On a timeout device is null, so
    // tests assert the result before they go on.
    bool finds(const char *udn)
    {
        BDlna_Dmc_SearchDevices();
        return waitUntil([&] { return (device = BDlna_Dmp_CreateDevice(udn)) != nullptr; });
    }

    // Asks for as many entries as an unsigned can count, from index 0 on, and fills listing for
    // titles(). Tests that expect an error compare the result with a library error or a UPnP error
    // code.
    int browse(const char *id = "0")
    {
        unsigned total, updateId;
        // Reset first, so that titles() does not count entries of an earlier browse if this one
        // fails without setting it.
        returned = 0;
        return BDlna_Dmp_BrowseDirectChildren(dmp, device, id, 0, ~0u, &returned, &total, &updateId, listing);
    }

    // Reads as many entries of the listing as the last browse returned, so it has to be called
    // before the next browse.
    QStringList titles() const
    {
        QStringList all;
        for (unsigned index = 0; index < returned; ++index)
            all << BDlna_Didl_GetTitle(listing, index);
        return all;
    }

    BDlna_DmpHandle dmp;
    BUPnPRemoteDevice *device = nullptr;
    BDlna_Didl *listing = BDlna_Didl_Create();
    unsigned returned = 0;
};

/// The most memory that this process has had.
long peakMegabytes()
{
    // Linux counts ru_maxrss in kilobytes, so 204800 becomes 200. The peak never falls: a test
    // takes it before and after, and sees only growth beyond what the process had already reached.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss >> 10;
}

TEST_F(Player, ReadsAFolderOfManyPagesWhole)
{
    QStringList entries, names;
    for (int number = 0; number < 10'000; ++number) {
        names << QString::number(number);
        entries << QString(R"(<container id="%1" restricted="1"><dc:title>%1</dc:title></container>)")
                       .arg(number);
    }
    FakeMediaServer server;
    // At 700 entries a page, 10,000 entries take 15 answers: 14 full ones and a last one of 200.
    server.pages(entries, 700);
    ASSERT_TRUE(finds(FakeMediaServer::udn));

    ASSERT_EQ(aside([&] { return browse(); }), 0);
    // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both long lists on failure.
    EXPECT_TRUE(titles() == names);
}

TEST_F(Player, AServerThatDiesOrFreezesIsReportedAndSoIsItsReturn)
{
    writeFile("/tmp/served/folder/nothing", "");
    std::optional<MiniDlna> server("/tmp/served");
    ASSERT_TRUE(finds(MiniDlna::udn));
    // 701 is the UPnP code for an object that does not exist, so the server's own error has to
    // come through unchanged.
    EXPECT_EQ(browse("nothing"), 701);

    // A stopped process still has its connections accepted by the kernel, so the browse hangs
    // instead of being refused. The kill then closes the connection under a call that is already
    // waiting.
    server->signal(SIGSTOP);
    // This server is a process of its own and does not need this thread, so the plain get() below
    // may block.
    auto reading = std::async(std::launch::async, [&] { return browse(); });
    runFor(100ms);
    server->signal(SIGKILL);
    EXPECT_EQ(reading.get(), BDlna_Error_eUnreachable);
    ASSERT_TRUE(hears("added removed")) << qPrintable(events());

    // The browse after the return still uses the device handle from before the crash, which has to
    // work again.
    server.emplace("/tmp/served");
    ASSERT_TRUE(hears("added removed added")) << qPrintable(events());
    EXPECT_EQ(browse(), 0);

    // This time nothing is closed and no goodbye is sent; the player has to conclude from silence
    // that the server is gone.
    server->signal(SIGSTOP);
    EXPECT_TRUE(hears("added removed added removed")) << qPrintable(events());
    // SIGKILL ends even a stopped process, while most other signals would wait until it continued.
    server->signal(SIGKILL);
}

TEST_F(Player, TakesWhatCanBeMadeOutOfBadMetadata)
{
    const QString item =
        R"(<item id="1" restricted="1"><dc:title>%1</dc:title><upnp:class>c</upnp:class></item>)";
    // Each case gives the expected error and the number of entries that can still be read. In "cut
    // off", the last 33 characters of an item follow its title, so losing 30 leaves both titles
    // whole and both entries count. In the first case a server that repeats its page for every
    // index must yield one entry, not an endless list.
    const struct {
        const char *name;
        QString document;
        int error;
        int entries;
    } cases[] = {
        {"the same page for every index", didl(item.arg("a")), 0, 1},
        {"an empty folder", didl(""), 0, 0},
        {"a bare ampersand", didl(item.arg("Tom & Jerry")), 0, 1},
        {"cut off", didl(item.arg("a") + item.arg("b")).chopped(30), 0, 2},
        {"undeclared prefixes", "<DIDL-Lite>" + item.arg("a") + "</DIDL-Lite>", 0, 1},
        {"no XML", "Oops", BDlna_Error_eBadAnswer, 0},
        {"a long attribute", didl(item.arg("a").replace("<item ", "<item a='" + QString(9000, 'x') + "' ")),
         0, 1},
        {"a comment of dashes", didl("<!--" + QString(7'000'000, '-') + "-->" + item.arg("a")), 0, 1},
        {"entities", "<!DOCTYPE d [<!ENTITY a 'b'>]>" + didl(item.arg("&a;")), 0, 1},
    };
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    for (const auto &[name, document, error, entries] : cases) {
        SCOPED_TRACE(name);
        server.holds(document, false);
        EXPECT_EQ(aside([&] { return browse(); }), error);
        EXPECT_EQ(titles().size(), entries);
    }
    // Each tag gets a name of its own, a0 to a699999, so a parser that stores names finds none to
    // share.
    QByteArray names = "<html>";
    for (int number = 0; number < 700'000; ++number)
        names += '<' + QByteArray("a") + QByteArray::number(number) + "/>";
    for (const QByteArray &answer : {QByteArray("<html>"), names}) {
        server.web.answer(FakeMediaServer::controlPath, {200, answer});
        EXPECT_EQ(aside([&] { return browse(); }), BDlna_Error_eBadAnswer);
    }
    // A server that answers badly is still there, so no bad answer may have led to "removed".
    EXPECT_EQ(events(), "added");
}

TEST_F(Player, AnOddEntryHidesNoOther)
{
    QStringList entries;
    // An octal escape takes at most three digits, so "\001b" is a control character followed by b.
    // Control characters have to vanish, whether raw or written as a reference, and the rest of
    // the title has to stay.
    for (const char *title :
         {"Café", "a\001b", "c&#1;d", "e & f", "<![CDATA[g & h]]>", "I <3 U", "<!-- - -- <item> -->i<!---->j",
          "<![CDATA[k <!-- l]]>", "m <!-- n", "o<br>p", "last"})
        entries << QString(R"(<item id="%1" restricted="1"><dc:title>%2</dc:title></item>)")
                       .arg(entries.size())
                       .arg(title);
    // This entry closes the whole document early. The entries behind it on the same page lie after
    // the end of the XML and must be read all the same.
    entries.insert(3, R"(<item id="x"><dc:title>the end</dc:title></item></DIDL-Lite>)");
    FakeMediaServer server("Browse", "R&N:DGND3700");
    server.speaksLatin1 = true;
    server.pages(entries, 10);
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    BUPnPDeviceInfo info;
    BDlna_Dmp_GetDeviceInfo(dmp, device, &info);
    // A device name comes back as plain text, whereas the titles below come back with & and <
    // escaped.
    EXPECT_EQ(info.friendlyName, "R&N:DGND3700");

    EXPECT_EQ(aside([&] { return browse(); }), 0);
    // Twelve titles for eleven listed ones and the inserted entry: markup inside a title is
    // dropped while its text stays, so "o<br>p" becomes "op".
    EXPECT_EQ(titles().join('|'), "Café|ab|cd|the end|e &amp; f|g &amp; h|I &lt;3 U|ij|"
                                  "k &lt;!-- l|m &lt;!-- n|op|last");
}

TEST_F(Player, ReadsANameInTheEncodingOfItsDescription)
{
    FakeMediaServer server("Browse", "\u017Dofka");
    const QString document = server.description;
    const QTextCodec *codec = QTextCodec::codecForName("windows-1250");
    // In windows-1250 the first letter is the single byte 0x8E, which Latin-1 takes for a control
    // character and UTF-8 does not allow there. The name comes out right only if the declared
    // encoding is followed.
    server.web.answer("/",
                      {200, "<?xml version='1.0' encoding='windows-1250'?>" + codec->fromUnicode(document)});
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    BUPnPDeviceInfo info;
    BDlna_Dmp_GetDeviceInfo(dmp, device, &info);
    EXPECT_EQ(info.friendlyName, "\u017Dofka");
}

TEST_F(Player, ReadsAFolderWhosePagesAreTooLong)
{
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    // Two ways to be too long: 4000 blanks for each of 3000 entries make 12 million characters,
    // and 150 empty tags for each make 450,000 elements.
    for (const auto &[blanks, tags] : {std::pair(4000, 0), {0, 150}}) {
        QStringList entries, names;
        for (int number = 0; number < 3000; ++number) {
            names << QString::number(number);
            entries << QString(R"(<container restricted="1" id="%1">%2<dc:title>%1</dc:title></container>)")
                           .arg(names.last(), QString("<a/>").repeated(tags));
        }
        server.blanksPerEntry = blanks;
        // The page size equals the number of entries, so the server itself sets no smaller page.
        server.pages(entries, entries.size());
        EXPECT_EQ(aside([&] { return browse(); }), 0);
        // The number of tags, 0 or 150, tells which of the two rounds failed.
        EXPECT_TRUE(titles() == names) << tags;
    }
}

TEST_F(Player, WaitsForAnAnswerThatComesSlowly)
{
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    server.web.handle(FakeMediaServer::controlPath, [](const HttpRequest &, QTcpSocket *socket) {
        // Without a Content-Length the body lasts until the connection closes, so the client
        // cannot know how much is still to come.
        socket->write("HTTP/1.1 200 OK\r\n\r\n");
        // A child of the socket, so the timer is deleted along with it and cannot fire on a dead
        // socket.
        auto *pieces = new QTimer(socket);
        // Eleven ticks send a blank each; the twelfth sends a blank and then the answer. That
        // takes about 12 seconds with no pause longer than one, so a time limit may apply to
        // silence but not to the whole answer.
        QObject::connect(pieces, &QTimer::timeout, [socket, left = 12]() mutable {
            socket->write(" ");
            if (--left > 0)
                return;
            socket->write(R"(<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/"><s:Body>)"
                          "<BrowseResponse/></s:Body></s:Envelope>");
            socket->disconnectFromHost();
        });
        pieces->start(1000);
    });
    // A response without a result still counts as success, with no entries.
    EXPECT_EQ(aside([&] { return browse(); }), 0);
}

TEST_F(Player, KeepsAServerThatNamesTwoAddresses)
{
    FakeMediaServer server;
    server.hasTwoAddresses = true;
    ASSERT_TRUE(finds(FakeMediaServer::udn));

    // Turns null when the socket is deleted, so a request that the player gave up makes the wait
    // below fail.
    QPointer<QTcpSocket> waiting;
    server.web.handle(FakeMediaServer::controlPath,
                      [&](const HttpRequest &, QTcpSocket *socket) { waiting = socket; });
    auto reading = std::async(std::launch::async, [&] { return browse(); });
    const int described = server.web.count("/");
    // While the browse hangs, the description has to be fetched more than ten further times. This
    // shows that the player keeps checking the server without breaking off the call.
    ASSERT_TRUE(waitUntil([&] { return waiting && server.web.count("/") > described + 10; }));
    HttpResponse{200, "late"}.send(waiting);
    // "late" is no XML, so a bad answer proves that the reply arrived. A browse cut short by the
    // changing address would report the server as unreachable.
    EXPECT_EQ(aside([&] { return reading.get(); }), BDlna_Error_eBadAnswer);
    EXPECT_EQ(events(), "added");
}

TEST_F(Player, HangsUpOnAServerThatNeverStopsTalking)
{
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    // 200 MB, the point where the fake server gives up by itself, so that a client which never
    // hangs up fails the test instead of stalling it.
    constexpr int plenty = 200 << 20;
    int sent = 0;
    server.web.handle(FakeMediaServer::controlPath, [&](const HttpRequest &, QTcpSocket *socket) {
        socket->write("HTTP/1.1 200 OK\r\n\r\n");
        // Another megabyte is written only when the last has left the buffer, so sent runs at most
        // about 1 MB ahead of what the system has taken.
        QObject::connect(socket, &QTcpSocket::bytesWritten, [&sent, socket] {
            if (sent >= plenty)
                socket->disconnectFromHost();
            else if (socket->bytesToWrite() == 0)
                sent += socket->write(QByteArray(1 << 20, 'x'));
        });
    });
    EXPECT_NE(aside([&] { return browse(); }), 0);
    EXPECT_LT(sent, plenty);
}

TEST_F(Player, ALongDescriptionCostsLittleAndHidesNoOtherServer)
{
    const auto before = peakMegabytes();
    FakeMediaServer talker;
    // Two million tags in 8 MB, with a root that is never closed. The limit of 150 MB below allows
    // about 78 bytes a tag, which includes the text that this process holds as the server.
    talker.web.answer("/", {200, "<root>" + QByteArray("<a/>").repeated(2'000'000)});
    // The long description must have been requested before the other server starts, or it could
    // not get in that server's way.
    ASSERT_TRUE(waitUntil([&] { return talker.web.count("/") > 0; }));
    const MiniDlna other("/tmp");
    ASSERT_TRUE(finds(MiniDlna::udn));
    EXPECT_LT(peakMegabytes(), before + 150);
}

TEST_F(Player, AnAnswerOfNothingButTagsTakesLittleMemory)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer keeps what has been freed";
#endif
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    const auto before = peakMegabytes();
    // Each part is repeated to about 8 MB of tags that are never closed: 2,666,666 of "<a>",
    // 2,000,000 of "<a>b" and 380,952 of the one with attributes. The peak is checked once, for
    // the three together.
    for (const QByteArray part : {"<a>", "<a>b", "<a b='c' d='e' f='g'>"}) {
        server.web.answer(FakeMediaServer::controlPath, {200, part.repeated(8'000'000 / part.size())});
        EXPECT_EQ(aside([&] { return browse(); }), BDlna_Error_eBadAnswer);
    }
    EXPECT_LT(peakMegabytes(), before + 300);
}

TEST_F(Player, EndTagsOfNothingTakeLittleTime)
{
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    // 31 open tags with names of 120,000 characters, then a million end tags that match none.
    // Copying the open name once for each end tag would move 120 GB.
    const QByteArray start = '<' + QByteArray(120'000, 'a') + '>';
    server.web.answer(FakeMediaServer::controlPath,
                      {200, start.repeated(31) + QByteArray("</b>").repeated(1'000'000)});
    const auto browseOften = [&] {
        for (int time = 0; time < 5; ++time)
            EXPECT_EQ(browse(), BDlna_Error_eBadAnswer);
        return true;
    };
    // Time is checked only through aside, which fails when the five browses outlast its wait.
    EXPECT_TRUE(aside(browseOften));
}

TEST_F(Player, KeepsNothingOfADescriptionThatNeverEnds)
{
    // Declared before the talker, so the handler's reference stays valid while the talker is
    // destroyed.
    bool hungUp = false;
    FakeMediaServer talker;
    talker.web.handle("/", [&](const HttpRequest &, QTcpSocket *socket) {
        QObject::connect(socket, &QTcpSocket::disconnected, [&] { hungUp = true; });
        // The description itself is complete, but 16 MB of blanks follow and the answer is not
        // closed from this side. Any disconnect is therefore the player's doing.
        socket->write("HTTP/1.1 200 OK\r\n\r\n" + talker.description + QByteArray(16 << 20, ' '));
    });
    ASSERT_TRUE(waitUntil([&] { return hungUp; }));
    const MiniDlna other("/tmp");
    ASSERT_TRUE(finds(MiniDlna::udn));
    // Exactly one "added": the other server counts, the talker must not, though its description
    // could be read.
    EXPECT_TRUE(hears("added")) << events().toStdString();
}

TEST_F(Player, AGoodbyeOrTheEndOfThePlayerReleasesWhoeverWaits)
{
    FakeMediaServer server;
    server.web.hang(FakeMediaServer::controlPath);
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    BDlna_Dmc_RemoveAllDevices();
    // The server is still running, so once forgotten it has to be found and reported anew.
    ASSERT_TRUE(hears("added removed added"));

    auto reading = std::async(std::launch::async, [&] { return browse(); });
    // The goodbye may only be sent once the request is waiting at the server; otherwise the test
    // would not show that a pending call is released.
    ASSERT_TRUE(waitUntil([&] { return server.web.count(FakeMediaServer::controlPath) == 1; }));
    server.sayGoodbye();
    EXPECT_EQ(reading.get(), BDlna_Error_eUnreachable);
    EXPECT_TRUE(hears("added removed added removed"));

    // The variable keeps its value, so the browse below passes a handle that no longer exists and
    // must get an error back.
    BDlna_Dmp_Destroy(dmp);
    EXPECT_EQ(browse(), BDlna_Error_eInvalidHandle);
}

TEST_F(Player, ASlowServerStaysWhenItLeavesASecondQuestionOpen)
{
    FakeMediaServer server;
    const QString path = "/ContentDirectory.xml";
    QPointer<QTcpSocket> first;
    // The first request is held until a second arrives, and that second one gets no answer. The
    // server thus becomes usable while one of the player's questions stays open.
    server.web.handle(path, [&](const HttpRequest &, QTcpSocket *socket) {
        if (first)
            HttpResponse{200, "<scpd><actionList><action><name>Browse</name></action></actionList></scpd>"}
                .send(first);
        else
            first = socket;
    });
    ASSERT_TRUE(hears("added"));
    const int knocks = server.web.count("/");
    // Two more fetches of the description show that the player has gone on checking since the
    // server was reported, and still has not dropped it.
    EXPECT_TRUE(waitUntil([&] { return server.web.count("/") >= knocks + 2; }));
    EXPECT_EQ(events(), "added");
}

TEST_F(Player, FindsAServerThatAnnouncesItselfBeforeItAnswers)
{
    FakeMediaServer server;
    int asked = 0;
    server.web.handle("/", [&](const HttpRequest &, QTcpSocket *socket) {
        // The first connection is broken off and later ones are answered, so a single failed fetch
        // must not make the player forget the announcement.
        if (++asked > 1)
            HttpResponse{200, server.description}.send(socket);
        else
            socket->abort();
    });
    EXPECT_TRUE(hears("added"));
}

TEST_F(Player, OutlivesAnAnnouncementUnderAnOddName)
{
    QUdpSocket neighbour;
    neighbour.bind(QHostAddress(boxAddress));
    // The name has neither the "uuid:" prefix nor the "::" part that an announced device normally
    // carries, and it goes through the paths for arriving, updating and leaving.
    for (const char *kind : {"alive", "update", "byebye"}) {
        neighbour.writeDatagram(
            QByteArray("NOTIFY * HTTP/1.1\r\nLOCATION: http://198.51.100.20/\r\nNTS: ssdp:") + kind +
                "\r\nNT: urn:schemas-upnp-org:device:MediaServer:1\r\nUSN: odd\r\n\r\n",
            QHostAddress("239.255.255.250"), 1900);
    }
    FakeMediaServer server;
    EXPECT_TRUE(finds(FakeMediaServer::udn));
}

TEST_F(Player, ACrowdOfServersIsNotAskedForItsDescriptions)
{
    const WebServer web(QUrl("http://" + boxAddress));
    QUdpSocket neighbour;
    neighbour.bind(QHostAddress(boxAddress));
    // Sends 200 announcements with distinct names but one host. The number fills both the path and
    // the name, so every server would have a description of its own to fetch.
    const auto announce = [&](const QString &kind) {
        for (int number = 0; number < 200; ++number)
            neighbour.writeDatagram(
                QString("NOTIFY * HTTP/1.1\r\nLOCATION: %1%2\r\nNTS: ssdp:%3\r\nNT: %4\r\n"
                        "USN: uuid:%2::%4\r\n\r\n")
                    .arg(web.url())
                    .arg(number)
                    .arg(kind, "urn:schemas-upnp-org:device:MediaServer:1")
                    .toUtf8(),
                QHostAddress("239.255.255.250"), 1900);
    };
    announce("alive");
    ASSERT_TRUE(waitUntil([&] { return web.requests().size() >= 60; }));
    // Takes back the whole crowd, so that the real server can be found afterwards.
    announce("byebye");
    FakeMediaServer server;
    ASSERT_TRUE(finds(FakeMediaServer::udn));
    // Counted at the end: of 200 announced descriptions at most 64 may have been requested,
    // including any asked for after the goodbyes.
    EXPECT_LE(web.requests().size(), 64);
}

TEST_F(Player, DeadServersMakeRoomForANewOne)
{
    QUdpSocket neighbour;
    neighbour.bind(QHostAddress(boxAddress));
    // A hundred names whose address points at port 1, each announced for 365 days. No goodbye
    // follows and none can expire during the test, so a new server gets in only if the dead ones
    // give way.
    for (int number = 0; number < 100; ++number)
        neighbour.writeDatagram(
            QString("NOTIFY * HTTP/1.1\r\nLOCATION: http://%1:1/\r\nNTS: ssdp:alive\r\n"
                    "CACHE-CONTROL: max-age=31536000\r\nNT: %2\r\nUSN: uuid:%3::%2\r\n\r\n")
                .arg(boxAddress, "urn:schemas-upnp-org:device:MediaServer:1")
                .arg(number)
                .toUtf8(),
            QHostAddress("239.255.255.250"), 1900);
    FakeMediaServer server;
    EXPECT_TRUE(finds(FakeMediaServer::udn));
}

TEST(AnnouncedNames, GiveWayByTheirAddressAndAge)
{
    using bdlna::AnnouncedNames;
    // A fixed start instead of the clock, so the ages below are exact.
    const AnnouncedNames::Time start{};
    AnnouncedNames names;
    // Fills every place: names 0 to 2 belong to "small" and the rest to "crowd", all of the same
    // age.
    for (size_t number = 0; number < AnnouncedNames::places; ++number)
        names.add(std::to_string(number), number < 3 ? "small" : "crowd", start);
    EXPECT_FALSE(names.hasPlaceFor("new"));
    // A full table still has a place for a name it already holds.
    EXPECT_TRUE(names.hasPlaceFor("0"));

    // The predicate holds for names from answering upwards, and a name for which it holds is not
    // given away. With 3, only 0, 1 and 2 can go; with 0, none can.
    const auto given = [&](const char *address, auto age, int answering) {
        return names.dispensable(address, start + age,
                                 [=](const std::string &name) { return std::stoi(name) >= answering; });
    };
    EXPECT_EQ(given("crowd", 1s, 64), "");
    // The larger group gives way first. Its candidates are 3 to 63, and compared as strings "10"
    // comes before "3".
    EXPECT_EQ(given("new", 1s, 64), "10");
    EXPECT_EQ(given("new", 1s, 3), "0");
    EXPECT_EQ(given("small", 1s, 3), "");
    // After ten seconds age is enough: the crowd gets the place of "0", although "small" has only
    // three.
    EXPECT_EQ(given("crowd", 10s, 3), "0");
    EXPECT_EQ(given("new", 10s, 0), "");
}

/// The address sanitizer sees what goes wrong here.
TEST_F(Player, OutlivesAnAddressOfAnotherScheme)
{
    QString services;
    for (const QString url : {"http://1", "x://2", "http://3"})
        services += QString("<service><serviceType>urn:schemas-upnp-org:service:%1:1</serviceType>"
                            "<SCPDURL>%2%3/</SCPDURL></service>")
                        .arg(url.right(1), url.chopped(1), boxAddress);
    FakeMediaServer server;
    server.web.answer("/", {200, "<root><device><deviceType>urn:schemas-upnp-org:device:MediaServer:1"
                                 "</deviceType><UDN>uuid:fake</UDN><serviceList>" +
                                     services.toUtf8() + "</serviceList></device></root>"});
    // Each round waits for at least two more fetches of the description and then drops the
    // devices, so what was built from it is freed and built again ten times.
    for (int round = 0; round < 10; ++round) {
        const int described = server.web.count("/");
        ASSERT_TRUE(waitUntil([&] { return server.web.count("/") > described + 1; }));
        BDlna_Dmc_RemoveAllDevices();
    }
}

TEST_F(Player, AServerThatCannotBeBrowsedIsNotReported)
{
    FakeMediaServer server("Search");
    ASSERT_TRUE(waitUntil([&] { return server.web.count("/ContentDirectory.xml") > 0; }));
    // Nothing marks the moment when a server is passed over, so the test allows time for a wrong
    // report to arrive.
    runFor(300ms);
    EXPECT_EQ(events(), "");
}

class Renderer : public Kit {
protected:
    Renderer()
    {
        BDlna_MmiSettings callbacks;
        callbacks.context = this;
        callbacks.stateChanged = [](BDlna_Mmi *mmi, void *self, BDlna_MediaState state) {
            static_cast<Renderer *>(self)->note(QString::number(state));
            // Reports playing from inside the callback that announced the transition, so the
            // library has to bear being called back here. No test has to report the start of
            // playback itself.
            if (state == BDlna_MediaState_eTransitioning)
                BDlna_Mmi_UpdateState(mmi, BDlna_MediaState_ePlaying);
        };
        callbacks.playbackOps.seek = [](void *self, int seconds) {
            static_cast<Renderer *>(self)->note(QString("seek%1").arg(seconds));
        };
        callbacks.playbackOps.status = [](void *, BDlna_MediaStatus *status) {
            // In milliseconds: 1 hour, 2 minutes and 3.9 seconds of a total of 2 hours.
            status->position = 3'723'900;
            status->duration = 7'200'000;
        };

        writeFile("/tmp/icon.jpg", "picture");
        BDlna_DmrSettings settings;
        // The renderer's settings refer to this object, so it is made first and destroyed last.
        settings.mmi = mmi = BDlna_Mmi_Create(&callbacks);
        settings.deviceInfo.udn = "uuid:box";
        // The brackets are there to show that the name is escaped when it is put into the
        // description.
        settings.deviceInfo.friendlyName = "<Box>";
        settings.deviceInfo.icons = {{1, 1, 24, "/tmp/icon.jpg", "image/jpeg"}};
        settings.deviceInfo.dialServiceUrl = "/apps/";
        settings.deviceInfo.dialServicePort = 12789;
        settings.dial = true;
        dmr = BDlna_Dmr_Create(&settings);
    }

    ~Renderer() override
    {
        BDlna_Dmr_Destroy(dmr);
        BDlna_Mmi_Destroy(mmi);
    }

    BDlna_Mmi *mmi;
    BDlna_DmrHandle dmr;
};

/// Calls Play with a body of any kind. Gives the status of the answer; 0 when none came.
int callPlay(const QByteArray &body)
{
    return askBox(54321, "POST /AVTransport/control", body,
                  {"SOAPAction: \"urn:schemas-upnp-org:service:AVTransport:1#Play\""})
        .status;
}

TEST_F(Renderer, FollowsTheCommandsThatItsStateAllows)
{
    EXPECT_EQ(control("Play"), "701");
    EXPECT_EQ(control("Record"), "401");
    EXPECT_EQ(control("Stop", {{"InstanceID", "1"}}), "718");

    const QString item = "<item id=\"1\"><dc:title>" + QString(2000, 'x') + "</dc:title></item>";
    EXPECT_EQ(
        control("SetAVTransportURI", {{"CurrentURI", "http://a/b"}, {"CurrentURIMetaData", didl(item)}}), "");
    // The item is kept without the DIDL-Lite element around it.
    EXPECT_EQ(BDlna_Mmi_GetMetadata(mmi), item.toStdString());
    EXPECT_EQ(control("Pause"), "701");
    EXPECT_EQ(control("Play", {{"Speed", "2"}}), "717");
    EXPECT_EQ(control("Play", {{"Speed", "1"}}), "");
    // One target lies before the start, the other beyond the two hours that the status callback
    // reports.
    for (const char *target : {"0:-1:00", "99:00:00"})
        EXPECT_EQ(control("Seek", {{"Unit", "REL_TIME"}, {"Target", target}}), "711");
    EXPECT_EQ(control("Seek", {{"Unit", "REL_TIME"}, {"Target", "00:01:30.5"}}), "");
    // 3,723,900 ms is cut to whole seconds, not rounded up to 1:02:04.
    EXPECT_EQ(control("GetPositionInfo", {}, "RelTime"), "1:02:03");
    for (const char *action : {"Pause", "Play", "Play", "Stop", "Stop"})
        EXPECT_EQ(control(action), "");
    // Setting the address gives 1, Play 4 and then 2 from the callback, and the seek drops its
    // half second. Pause gives 3, and resuming goes straight to 2. The repeated Play and Stop
    // succeed but change nothing, so they add no event.
    EXPECT_EQ(events(), "1 4 2 seek90 3 2 1");
}

TEST_F(Renderer, KeepsNoMoreThanACommandNeeds)
{
    // A body of 2 MB is refused for its size, before its content matters.
    EXPECT_EQ(callPlay(QByteArray(2 << 20, 'x')), 413);
    const QString item = "<item id=\"1\"><dc:title>" + QString(100'000, 'x') + "</dc:title></item>";
    EXPECT_EQ(
        control("SetAVTransportURI", {{"CurrentURI", "http://a/b"}, {"CurrentURIMetaData", didl(item)}}), "");
    EXPECT_EQ(BDlna_Mmi_GetUri(mmi), "http://a/b");
    // Metadata this long is left out while the command succeeds and the address is kept. The 2000
    // characters in the test above are still stored.
    EXPECT_EQ(BDlna_Mmi_GetMetadata(mmi), "");
}

TEST_F(Renderer, TellsAPhotoByItsFormatThenItsClassThenItsAddress)
{
    // A real format decides alone, so image/png wins over a video class. With "*" or no format the
    // class decides, so a music track at b.png is no image. Only a class as vague as object.item
    // leaves it to the address, where case and query do not count: b.PNG?c is an image.
    const struct {
        const char *format, *kind, *address;
        bool isImage;
    } cases[] = {
        {"image/png", "object.item.videoItem", "http://a/b.mp4", true},
        {"video/mp4", "object.item.imageItem", "http://a/b.png", false},
        {"*", "object.item.imageItem.photo", "http://a/b", true},
        {"", "object.item.audioItem.musicTrack", "http://a/b.png", false},
        {"*", "object.item", "http://a/b.PNG?c", true},
        {"*", "", "http://a/b", false},
    };
    for (const auto &[format, kind, address, isImage] : cases) {
        SCOPED_TRACE(std::string(format) + ' ' + kind);
        const QString item =
            QString("<item><upnp:class>%1</upnp:class><res protocolInfo='http-get:*:%2:*'>%3</res></item>")
                .arg(kind, format, address);
        EXPECT_EQ(control("SetAVTransportURI", {{"CurrentURI", address}, {"CurrentURIMetaData", didl(item)}}),
                  "");
        EXPECT_EQ(BDlna_Mmi_ItemIsImage(mmi), isImage);
    }
}

TEST_F(Renderer, AnswersWithNothingFromBehindACutCharacter)
{
    // The byte 0xFD does not occur in UTF-8, but older decoders take it for the start of a
    // six-byte character and would read on past the end of the text. It has to come back as the
    // Latin-1 letter.
    const QByteArray body = "<Envelope><Body><SetAVTransportURI><InstanceID>0</InstanceID>"
                            "<CurrentURI>http://a/\xFD</CurrentURI></SetAVTransportURI></Body></Envelope>";
    EXPECT_EQ(askBox(54321, "POST /AVTransport/control", body,
                     {"SOAPAction: \"urn:schemas-upnp-org:service:AVTransport:1#SetAVTransportURI\""})
                  .status,
              200);
    EXPECT_EQ(control("GetMediaInfo", {}, "CurrentURI"), "http://a/\u00FD");
    EXPECT_EQ(control("GetMediaInfo", {}, "PlayMedium"), "NETWORK");
}

TEST_F(Renderer, ForgetsACallWithoutItsAction)
{
    const QByteArray body = "<Envelope><Body>" + QByteArray("<a/>").repeated(200'000) + "</Body></Envelope>";
    EXPECT_EQ(callPlay(body), 412);
    // Measured after a first call, so that allocations made only once do not count. Ten megabytes
    // are about 52 bytes for each of the 200,000 tags, so a second call that kept its tree would
    // show.
    const size_t before = mallinfo2().uordblks;
    EXPECT_EQ(callPlay(body), 412);
    EXPECT_LT(mallinfo2().uordblks, before + (10 << 20));
}

TEST_F(Renderer, AnswersSoonWhateverItIsSent)
{
    QByteArray attributes;
    // Each value holds a ">", so a search for the end of the tag cannot stop at the first one and
    // has to follow the quotes 50,000 times.
    for (int number = 0; number < 50'000; ++number)
        attributes += 'a' + QByteArray::number(number) + "='>' ";
    const QByteArray dashes(900'000, '-');
    // Eight bodies meant to make a careless scan start over again and again. Speed shows only in
    // the status, as callPlay gives 0 when no answer came. In "what is dropped", removing the
    // control character and its reference is what brings the start of a comment into being.
    const struct {
        const char *name;
        QByteArray body;
        int status;
    } cases[] = {
        {"a tag without end", "<Envelope><Body><Play it='isn>t' " + attributes + "/></Body></Envelope>", 500},
        {"a comment", "<!--" + dashes + "--><Envelope/>", 412},
        {"a comment without end", "<Envelope><!--" + dashes, 412},
        {"a comment that looks like a section", "<a b='<![CDATA['><!--" + dashes + "]]>--></a>", 412},
        {"a comment in UTF-7", "<?xml version='1.0' encoding='UTF-7'?><a><!--" + dashes, 412},
        {"a comment made by what is dropped", "<a><\001!<&#1;!--" + dashes, 412},
        {"ampersands", "<a>" + QByteArray(900'000, '&'), 412},
        {"identities", "<a>" + QByteArray("<a xml:id='a'/>").repeated(60'000), 412},
    };
    testing::internal::CaptureStderr();
    for (const auto &[name, body, status] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(callPlay(body), status);
    }
    // Complaints printed for all the bodies together must stay under 10,000 bytes, however many
    // errors they hold.
    EXPECT_LT(testing::internal::GetCapturedStderr().size(), 10'000);
}

TEST_F(Renderer, TellsItsSubscribers)
{
    WebServer controller(QUrl("http://" + boxAddress));
    controller.answer("/", {});
    const auto lastEvent = [&] {
        return controller.requests().isEmpty() ? "" : controller.requests().last().body;
    };
    // GUPnP learns which variables to tell from the description, a moment after the start.
    ASSERT_TRUE(waitUntil([&] {
        // Subscribes anew in every round and gives each attempt a second to bring the first event,
        // so earlier subscriptions may still be in place.
        askBox(54321, "SUBSCRIBE /AVTransport/events", {},
               {"NT: upnp:event", "Callback: <" + controller.url().toUtf8() + '>'});
        return waitUntil([&] { return lastEvent().contains("NO_MEDIA_PRESENT"); }, 1s);
    }));
    control("SetAVTransportURI", {{"CurrentURI", "http://a/b.JPG?c"}});
    control("Play");
    EXPECT_TRUE(waitUntil([&] { return lastEvent().contains("PLAYING"); }));
    // No metadata was sent, so the address alone tells that this is a photo. That is why only Stop
    // is offered next and Pause is refused.
    EXPECT_TRUE(BDlna_Mmi_ItemIsImage(mmi));
    EXPECT_EQ(control("GetCurrentTransportActions", {}, "Actions"), "Stop");
    EXPECT_EQ(control("Pause"), "701");
}

TEST_F(Renderer, TellsItsSubscribersThoughOthersNeverAnswer)
{
    const auto subscribe = [](WebServer &subscriber, const QString &from) {
        return askBox(54321, "SUBSCRIBE /AVTransport/events", {},
                      {"NT: upnp:event", "Callback: <" + subscriber.url().toUtf8() + '>'}, from)
            .status;
    };
    const QUrl address("http://" + boxAddress);
    // A list leaves its elements where they are as it grows, so servers already listening are not
    // moved.
    std::list<WebServer> silent;
    for (int number = 2; number < 14; ++number) {
        silent.emplace_back(address).hang("/");
        // Each silent subscriber comes from an address of its own, so the limit for one host does
        // not stop the twelve.
        ASSERT_EQ(subscribe(silent.back(), "127.0.0." + QString::number(number)), 200);
    }
    WebServer controller(address);
    controller.answer("/", {});
    ASSERT_EQ(subscribe(controller, {}), 200);
    control("SetAVTransportURI", {{"CurrentURI", "http://a/b.JPG?c"}});
    control("Play");
    EXPECT_TRUE(waitUntil([&] {
        return !controller.requests().isEmpty() && controller.requests().last().body.contains("PLAYING");
    }));
}

TEST_F(Renderer, BoundsTheSubscriptionsOfOneHost)
{
    const auto ask = [](const QByteArray &method, const QByteArrayList &headers, const QString &from = {}) {
        return askBox(54321, method + " /AVTransport/events", {}, headers, from);
    };
    const QByteArrayList anew{"NT: upnp:event", "Timeout: Second-infinite",
                              "Callback: <http://" + boxAddress.toUtf8() + ":9/>"};
    HttpAnswer last = ask("SUBSCRIBE", anew);
    // Matches the whole header line, name included, so it can be sent back as it stands to renew
    // or cancel the subscription.
    const auto sid = QRegularExpression("SID: [^\r]+", QRegularExpression::CaseInsensitiveOption);
    const QByteArrayList first{sid.match(last.head).captured().toUtf8()};
    // Stops at the first refusal. Without a limit it would end after 100 more with status 200, and
    // the check below would fail.
    for (int count = 0; count < 100 && last.status == 200; ++count)
        last = ask("SUBSCRIBE", anew);
    EXPECT_EQ(last.status, 503);
    EXPECT_EQ(ask("SUBSCRIBE", anew, "127.0.0.2").status, 200);

    // A renewal takes no new place, so it has to succeed while the host is at its limit.
    EXPECT_EQ(ask("SUBSCRIBE", first).status, 200);
    EXPECT_EQ(ask("UNSUBSCRIBE", first).status, 200);
    // Cancelling frees exactly one place: one new subscription fits and the next is refused.
    EXPECT_EQ(ask("SUBSCRIBE", anew).status, 200);
    EXPECT_EQ(ask("SUBSCRIBE", anew).status, 503);
}

TEST_F(Renderer, IsFoundByDialClientsAndServesNoOtherFiles)
{
    QUdpSocket phone;
    phone.bind(QHostAddress(boxAddress));
    phone.writeDatagram(
        "M-SEARCH * HTTP/1.1\r\nHOST: 239.255.255.250:1900\r\nMAN: \"ssdp:discover\"\r\nMX: 1\r\n"
        "ST: urn:dial-multiscreen-org:service:dial:1\r\n\r\n",
        QHostAddress("239.255.255.250"), 1900);
    ASSERT_TRUE(waitUntil([&] { return phone.hasPendingDatagrams(); }));
    const QString found = phone.receiveDatagram().data();
    // Takes the text behind the Location header up to the end of its line, whatever the case of
    // the header's name.
    const QUrl location(
        found.section("Location: ", 1, 1, QString::SectionCaseInsensitiveSeps).section('\r', 0, 0));

    const HttpAnswer description = askBox(location.port(), "GET " + location.path().toUtf8());
    EXPECT_THAT(description.head.data(),
                testing::HasSubstr("Application-URL: http://198.51.100.10:12789/apps/"));
    EXPECT_THAT(description.body.data(), testing::HasSubstr("<friendlyName>&lt;Box&gt;<"));

    writeFile("/tmp/secret", "secret");
    EXPECT_EQ(askBox(54321, "GET /tmp/icon.jpg").body, "picture");
    // The same file is asked for directly, through parent folders, with dots or slashes
    // percent-encoded, and by way of the icon's permitted path. Status 0 would fail the check too,
    // so a real refusal has to come.
    for (const QByteArray path : {"/tmp/secret", "/../secret", "/%2e%2e/secret", "/..%2fsecret",
                                  "/tmp/icon.jpg/../secret", "/tmp/icon.jpg/..%2fsecret"})
        EXPECT_GE(askBox(54321, "GET " + path).status, 400) << path.data();
}

TEST(KitHttpServer, BoundsABodyAndOutlivesClientsThatLeave)
{
    using Server = bdlna::HttpServer;
    std::promise<Server::Reply> held;
    // Optional, so that the server can be destroyed before the held reply is used.
    std::optional<Server> server(std::in_place,
                                 [&](const Server::Request &request, const Server::Reply &reply) {
                                     if (request.path == "/late")
                                         held.set_value(reply);
                                     else
                                         reply({200, {}, request.body});
                                 });
    ASSERT_TRUE(server->listen(8000));
    EXPECT_EQ(askBox(8000, "POST /", QByteArray(4096, 'x')).body.size(), 4096);
    EXPECT_EQ(askBox(8000, "POST /", QByteArray(1 << 20, 'x')).status, 413);

    QTcpSocket endless;
    endless.connectToHost(boxAddress, 8000);
    // Chunks announce no total, so the limit has to be applied as they arrive. These are 100,000
    // chunks of one byte each, without the closing one, and the server has to hang up by itself.
    endless.write("POST / HTTP/1.1\r\nHost: box\r\nTransfer-Encoding: chunked\r\n\r\n" +
                  QByteArray("1\r\nx\r\n").repeated(100'000));
    EXPECT_TRUE(waitUntil([&] { return endless.state() == QTcpSocket::UnconnectedState; }));

    QTcpSocket leaving;
    leaving.connectToHost(boxAddress, 8000);
    leaving.write("GET /late HTTP/1.0\r\n\r\n");
    const Server::Reply reply = aside([&] { return held.get_future().get(); });
    leaving.abort();
    EXPECT_EQ(askBox(8000, "POST /", "next").body, "next");
    server.reset();
    // The client and then the server are gone, so a late reply must have no effect.
    reply({});
    EXPECT_EQ(askBox(8000, "GET /").status, 0);
}

TEST(KitHttpServer, RestsWhileThereAreNoDescriptors)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs descriptors itself";
#endif
    bdlna::HttpServer server([](const auto &, const auto &reply) { reply({200, {}, {}}); });
    ASSERT_TRUE(server.listen(8000));
    QTcpSocket early;
    // Binding creates the socket now, so connecting during the shortage needs no further
    // descriptor on this side.
    early.bind(QHostAddress(boxAddress));
    {
        const DescriptorShortage shortage;
        early.connectToHost(boxAddress, 8000);
        early.write("GET / HTTP/1.0\r\n\r\n");
        EXPECT_TRUE(waitUntil([] {
            // clock() counts processor time, not time passed: 100 ms of waiting may cost less than
            // 10 ms of work. The kernel keeps the connection pending, and a server that retried
            // accepting it without a pause would use far more.
            const clock_t before = clock();
            runFor(100ms);
            return clock() - before < CLOCKS_PER_SEC / 100;
        }));
    }
    // With descriptors available again, the connection that was left waiting has to be answered
    // without a new attempt by the client.
    EXPECT_TRUE(waitUntil([&] { return early.bytesAvailable() > 0; }));
}

} // namespace
} // namespace velmo::test
