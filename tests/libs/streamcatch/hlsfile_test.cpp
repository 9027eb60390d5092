#include <streamcatch/hlsreader.h>

#include <streamserver.h>
#include <support/program.h>

#include <QFileInfo>
#include <QTimer>

#include <future>

using namespace velmo;
using namespace velmo::test;

namespace {

/// Segment N of a folder is "<folderN>", and lasts a second.
class Hls : public testing::Test {
protected:
    QByteArray playlist(const QString &folder, int first, int count, const QByteArray &end = "#EXT-X-ENDLIST")
    {
        QByteArray text =
            "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXT-X-MEDIA-SEQUENCE:" + QByteArray::number(first) + '\n';
        for (int number = first; number < first + count; ++number) {
            text += "#EXTINF:1,\n" + QByteArray::number(number) + '\n';
            server.serve(QString("/%1/%2").arg(folder).arg(number),
                         QString("<%1%2>").arg(folder).arg(number).toLatin1());
        }
        server.serve('/' + folder + "/list", text + end);
        return text + end;
    }

    /// The server works in this thread, so the library has to wait in another.
    bool open(const QString &path, HlsFile *other = nullptr)
    {
        const std::string url = (path.startsWith('/') ? server.url(path) : path).toStdString();
        auto opened = std::async(std::launch::async, [&] { return (other ? other : &file)->open(url); });
        EXPECT_TRUE(waitUntil([&] { return opened.wait_for(0s) == std::future_status::ready; }));
        return opened.get();
    }

    /// Up to the end, or until it has read that. A reset mark reads as "|".
    QByteArray read(const char *until = nullptr)
    {
        QByteArray text;
        const auto isDone = [&] { return file.isEOF() || (until && text.endsWith(until)); };
        EXPECT_TRUE(waitUntil(
            [&] {
                for (char bytes[3]; !isDone() && file.getAvailableRead() > 0;) {
                    const int count = file.read(bytes, sizeof bytes);
                    text += count > 0 ? QByteArray(bytes, count) : "|";
                }
                return isDone();
            },
            40s));
        return text;
    }

    StreamServer server;
    HlsFile file{[](HlsMsgLevel, const char *text) { puts(text); }};
};

QByteArray encrypted(const QByteArray &clear, const QString &iv)
{
    writeFile("/tmp/clear", clear);
    run({"openssl", "aes-128-cbc", "-K", QByteArray("0123456789abcdef").toHex(), "-iv",
         iv.rightJustified(32, '0'), "-in", "/tmp/clear", "-out", "/tmp/secret"});
    return readFile("/tmp/secret");
}

} // namespace

TEST_F(Hls, ReadsAheadSoFarAndSeeksAlsoAfterTheEnd)
{
    playlist("a", 0, 30);
    server.redirect("/start", "/a/list");
    file.m_userAgent = "Box/1";
    EXPECT_FALSE(file.seekToTime(1));
    ASSERT_TRUE(open("/start#preroll=2&start=1"));
    EXPECT_EQ(std::pair(file.getTotalTime(), file.canSeek()), std::pair(28, true));
    ASSERT_TRUE(waitUntil([&] { return server.count("/a/17") == 1; }));
    runFor(100ms);
    EXPECT_EQ(server.count("/a/18"), 0);
    EXPECT_EQ(read("<a4>"), "<a3><a4>");

    for (const int second : {26, 25}) {
        ASSERT_TRUE(file.seekToTime(second));
        EXPECT_EQ(file.startTime(), second);
        EXPECT_EQ(read(), second == 26 ? "|<a28><a29>" : "|<a27><a28><a29>");
    }
    EXPECT_EQ(file.failure(), StreamFailure::None);
    for (const HttpRequest &request : server.requests())
        EXPECT_TRUE(request.headers["user-agent"] == "Box/1" && !request.url.hasFragment());
}

TEST_F(Hls, DecryptsAndTakesRangesEvenFromAServerThatKnowsNone)
{
    const QByteArray text = QByteArray("0123456789").repeated(5);
    server.serve("/key", "0123456789abcdef");
    server.serve("/1", encrypted(text, "107"), Manner().cutAt(21).times(1));
    server.serve("/2", encrypted("<two>", "AB"));
    server.serve("/3", "..<three><four>..");
    server.serve("/4", "..<five>..", Manner().withoutRanges());
    server.serve(
        "/list",
        "#EXTM3U\n#EXT-X-MEDIA-SEQUENCE:263\n#EXT-X-KEY:METHOD=AES-128,URI=\"key\"\n#EXTINF:1\n1\n"
        "#EXT-X-KEY:METHOD=AES-128,IV=0xAB,URI=\"data:text/"
        "plain;base64,MDEyMzQ1Njc4OWFiY2RlZg==\"\n#EXTINF:1\n2\n"
        "#EXT-X-KEY:METHOD=NONE\n#EXT-X-BYTERANGE:7@2\n#EXTINF:1\n3\n#EXT-X-BYTERANGE:6\n#EXTINF:1\n3\n"
        "#EXT-X-DISCONTINUITY\n#EXT-X-BYTERANGE:6@2\n#EXTINF:1\n4\n#EXT-X-ENDLIST");
    ASSERT_TRUE(open("/list"));
    EXPECT_EQ(read(), text + "<two><three><four>|<five>");
}

TEST_F(Hls, MendsWhatItCanLeavesOutALostSegmentAndGivesUpAfterThree)
{
    playlist("a", 0, 9);
    server.serve("/a/1", "<a1>", Manner().failWith(503).times(2));
    server.serve("/a/2", "<a2>", Manner().withoutRanges().cutAt(2).times(2));
    for (const char *path : {"/a/3", "/a/5", "/a/7"})
        server.answer(path, {404});
    server.redirect("/a/6", "file:///etc/passwd");
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(read(), "<a0><a1><a2>|<a4>");
    EXPECT_EQ(file.failure(), StreamFailure::NotFound);
}

TEST_F(Hls, AsksAnewWhereTheServerFallsSilent)
{
    const QByteArray list = playlist("a", 0, 3);
    server.serve("/a/list", list, Manner().neverAnswer().times(1));
    server.serve("/a/0", "<a0>", Manner().neverAnswer().times(1));
    server.serve("/a/1", "<a1>", Manner().stallAt(2).times(1));
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(read(), "<a0><a1><a2>");
}

TEST_F(Hls, LeavesOutWhereTheServerFallsSilentEachTime)
{
    playlist("a", 0, 3);
    server.serve("/a/1", "<a1>", Manner().withoutRanges().stallAt(2));
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(read(), "<a0><a|<a2>");
}

TEST_F(Hls, ReadsWhatComesPackedAndStopsWhereAnOverstatedLengthIsEmpty)
{
    const QByteArray list = playlist("a", 0, 5);
    server.serve("/a/list", qCompress(list).mid(4), Manner().header("Content-Encoding: deflate"));
    for (const char *name : {"0", "1", "2", "3"})
        server.serve(QString("/a/") + name, QByteArray("<a") + name + '>', Manner().doubleLength());
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(read(), "<a0><a1><a2><a3><a4>");
}

TEST_F(Hls, LoadsASegmentOnceWhoseEndTheServerDoesNotMark)
{
    playlist("a", 0, 3);
    server.handle("/a/1", [](const HttpRequest &request, QTcpSocket *socket) {
        if (request.headers.contains("range"))
            return HttpResponse{416, {}, {"Content-Range: bytes */4"}}.send(socket);
        socket->write("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\n<a1>\r\n");
        socket->disconnectFromHost();
    });
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(read(), "<a0><a1><a2>");
    EXPECT_EQ(server.count("/a/1"), 2);
}

TEST_F(Hls, KeepsAskingWhileItHasSomethingToRead)
{
    playlist("a", 0, 5);
    server.serve("/a/4", "<a4>", Manner().failWith(503).times(5));
    ASSERT_TRUE(open("/a/list"));
    ASSERT_TRUE(waitUntil([&] { return server.count("/a/4") == 6; }));
    EXPECT_EQ(read(), "<a0><a1><a2><a3><a4>");
}

TEST_F(Hls, JoinsALiveStreamNearItsEndAndFollowsIt)
{
    playlist("a", 10, 6, "");
    ASSERT_TRUE(open("/a/list"));
    EXPECT_EQ(std::pair(file.getTotalTime(), file.canSeek()), std::pair(0, false));
    EXPECT_EQ(read("<a15>"), "<a13><a14><a15>");
    playlist("a", 11, 6, "");
    EXPECT_EQ(read("<a16>"), "<a16>");
    playlist("a", 30, 4, "");
    EXPECT_EQ(read("<a33>"), "|<a31><a32><a33>") << "after falling behind";
    playlist("a", 0, 2, "");
    EXPECT_EQ(read("<a1>"), "|<a0><a1>") << "after the sender has started again";
    playlist("a", 0, 3);
    EXPECT_EQ(read(), "<a2>");
}

TEST_F(Hls, FollowsALiveStreamWhosePlaylistAnswersTooSlowly)
{
    playlist("a", 10, 3, "");
    ASSERT_TRUE(open("/a/list"));
    const HttpResponse grown{200, playlist("a", 10, 6, "")};
    server.handle("/a/list", [=](const HttpRequest &, QTcpSocket *socket) {
        QTimer::singleShot(1200ms, socket, [=] { grown.send(socket); });
    });
    EXPECT_EQ(read("<a15>"), "<a10><a11><a12><a13><a14><a15>");
}

TEST_F(Hls, GivesTheProbeALimitedPartAndThePlayerAll)
{
    const QByteArray padding(20 << 20, '\0');
    server.serve("/padding", padding);
    server.serve("/list", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\npadding\n#EXT-X-ENDLIST\n");
    ASSERT_TRUE(open("/list"));
    HlsReader reader(file);
    const auto readAll = [&] {
        int sum = 0;
        EXPECT_TRUE(waitUntil([&] {
            std::optional<size_t> count;
            for (char bytes[64 << 10]; (count = reader.read(bytes, sizeof bytes)).value_or(0) > 0;)
                sum += int(*count);
            return count.has_value();
        }));
        return sum;
    };
    EXPECT_NEAR(readAll(), 16 << 20, 64 << 10);
    reader.rewind(true);
    EXPECT_EQ(readAll(), padding.size());
}

TEST_F(Hls, ChangesTheVariantWithTheConnectionAndPassesOverADeadOne)
{
    playlist("low", 0, 4);
    playlist("high", 100, 4);
    server.serve("/high/101", "<high101>", Manner().inBursts(1, 150ms));
    server.serve("/master",
                 "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\ndead\n#EXT-X-STREAM-INF:BANDWIDTH=2\nlow/list\n"
                 "#EXT-X-STREAM-INF:BANDWIDTH=60\nhigh/list\n");
    server.serve("/low/0", QByteArray(1000, '.'));
    ASSERT_TRUE(open("/master"));
    EXPECT_THAT(read().replace('.', "").toStdString(), testing::StartsWith("|<high101>|<low2>"));
}

TEST_F(Hls, ChangesTheVariantWhereNothingPlaysTwice)
{
    playlist("short", 0, 6);
    server.serve("/long/list", playlist("long", 0, 4).replace("#EXTINF:1,", "#EXTINF:1.5,"));
    server.serve("/master", "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nshort/list\n"
                            "#EXT-X-STREAM-INF:BANDWIDTH=2\nlong/list\n");
    ASSERT_TRUE(open("/master"));
    EXPECT_EQ(read(), "<short0><short1><short2>|<long2><long3>");
}

TEST_F(Hls, SaysWhyItDoesNotOpen)
{
    server.answer("/private", {403});
    server.answer("/broken", {500});
    server.redirect("/loop", "/loop");
    server.serve("/live", "#EXTM3U\n#EXTINF:1\n0\n");
    server.serve("/master", "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nmaster\n");
    const std::pair<const char *, StreamFailure> cases[] = {
        {"/missing", StreamFailure::NotFound},
        {"/private", StreamFailure::Refused},
        {"/broken", StreamFailure::ServerFault},
        {"/loop", StreamFailure::ServerFault},
        {"/live", StreamFailure::Damaged},
        {"/master", StreamFailure::Damaged},
        {"file:///etc/passwd", StreamFailure::BadAddress},
        {"http://127.0.0.1:1/", StreamFailure::NoAnswer},
    };
    for (const auto &[url, failure] : cases) {
        HlsFile other(nullptr);
        EXPECT_FALSE(open(url, &other)) << url;
        EXPECT_EQ(other.failure(), failure) << url;
    }
}

TEST_F(Hls, CloseEndsAnOpenThatHangs)
{
    server.handle("/list", [this](const HttpRequest &, QTcpSocket *) { file.close(); });
    EXPECT_FALSE(open("/list"));
    EXPECT_EQ(file.failure(), StreamFailure::None) << "it did not time out";
    EXPECT_TRUE(file.isEOF());
}

TEST_F(Hls, CookiesComeFromTheFileAndGoToTheJarButNotThroughALink)
{
    writeFile("/tmp/hls-velmo-cookies.dat", "127.0.0.1\tFALSE\t/\tFALSE\t0\told\t1\n");
    writeFile("/tmp/victim", "precious");
    ASSERT_TRUE(QFile::link("/tmp/victim", "/tmp/hls-velmo-cookies.jar"));
    server.serve("/a/list", playlist("a", 0, 1), Manner().header("Set-Cookie: new=2"));
    {
        HlsFile other(nullptr);
        ASSERT_TRUE(open("/a/list", &other));
        ASSERT_TRUE(waitUntil([&] { return server.count("/a/0") == 1; }));
    }
    EXPECT_EQ(server.requests().last().headers["cookie"], "new=2; old=1");
    EXPECT_EQ(readFile("/tmp/victim"), "precious");
    EXPECT_TRUE(readFile("/tmp/hls-velmo-cookies.jar").contains("new\t2"));
    EXPECT_FALSE(QFileInfo("/tmp/hls-velmo-cookies.jar").permission(QFile::ReadOther));
}
