/*
 * Downloads from a small web server in the test into a file, and checks the reported outcome
 * together with what is left on disk. start() builds a fresh download, records its percentages and
 * its completion, and sets it going; outcome() waits for that completion and gives its message,
 * which is empty on success. The parameter decides whether the download uses a thread of its own,
 * so each case runs twice. Cases that need a transfer in mid-flight use a server that stops after
 * half the body.
 */
#include "http/filedownload.h"

#include "clienttest.h"

#include <support/webserver.h>

#include <QFileInfo>

using namespace velmo;
using namespace velmo::test;
using testing::ElementsAre;

namespace {

constexpr char target[] = "/tmp/download";

/// Every case runs on the owner's thread and on one of the download's own.
class FileDownloadTest : public testing::TestWithParam<bool> {
protected:
    FileDownloadTest() { client(); }

    // May be called again within a case: what was recorded is cleared, and the download before is
    // destroyed when the new one takes its place. The signals are connected before the start, so
    // that an early one isn't missed.
    void start(const QString &url, const QString &destination = target, qint64 expectedSize = 0)
    {
        percents.clear();
        error.reset();
        download = std::make_unique<FileDownload>(*client().networkAccessManagerFactory(), url, destination,
                                                  false, expectedSize, GetParam());
        QObject::connect(download.get(), &FileDownload::downloadProgress,
                         [this](uint percent) { percents << percent; });
        // The address and the destination are captured as copies, as the caller's strings may be
        // temporaries that are gone when the completion arrives.
        QObject::connect(download.get(), &FileDownload::downloadComplete,
                         [=](const QString &from, const QString &to, const QString &errMsg) {
                             EXPECT_EQ(from, url);
                             EXPECT_EQ(to, destination);
                             // Finds a second completion of the same download.
                             EXPECT_FALSE(error);
                             error = errMsg;
                         });
        download->start();
    }
    QString outcome()
    {
        EXPECT_TRUE(waitUntil([&] { return error.has_value(); }));
        // On a time-out the text differs from the empty message of a success, so a missing
        // completion can't pass for one.
        return error.value_or("no completion");
    }
    /// The bytes as they are, then the end of the connection.
    void answerRaw(const QString &path, const QByteArray &bytes)
    {
        server.handle(path, [bytes](const HttpRequest &, QTcpSocket *socket) {
            socket->write(bytes);
            socket->disconnectFromHost();
        });
    }
    /// Starts a download and leaves it with half of its ten bytes stored.
    void startAndStall()
    {
        // Ten bytes are announced and five sent with the connection left open, which is where the
        // 50 percent come from.
        server.handle("/stalls", [](const HttpRequest &, QTcpSocket *socket) {
            socket->write(HttpResponse().head(10) + "12345");
        });
        start(server.url("/stalls"));
        // A failed ASSERT leaves this helper, not the case that called it.
        ASSERT_TRUE(waitUntil([&] { return percents.contains(50); }));
    }

    WebServer server;
    std::unique_ptr<FileDownload> download;
    QList<uint> percents;
    // Unset until the completion has come, then its message; empty means success.
    std::optional<QString> error;
};

INSTANTIATE_TEST_SUITE_P(OwnThread, FileDownloadTest, testing::Bool());

TEST_P(FileDownloadTest, StoresOnlyTheLastBodyOfARedirectChain)
{
    // Rising numbers, about 4 MB of them, so that a lost, repeated or swapped piece changes the
    // content.
    QByteArray content;
    for (int i = 0; i < 700000; ++i)
        content += QByteArray::number(i);
    // Relative to /old/file this leads to /new/file.
    server.redirect("/old/file", "../new/file");
    server.answer("/new/file", {200, content});
    // Twice as long as the new content; a file that wasn't cut first would keep the old tail.
    writeFile(target, content + content);

    start(server.url("/old/file"));

    EXPECT_EQ(outcome(), "");
    EXPECT_TRUE(readFile(target) == content);
    ASSERT_GT(percents.size(), 1);
    // Looks for a neighbouring pair that doesn't rise, such as 10 and 10; finding none means each
    // percentage is reported once and in order.
    EXPECT_EQ(std::adjacent_find(percents.begin(), percents.end(), std::greater_equal()), percents.end());
    EXPECT_EQ(percents.last(), 100u);
    EXPECT_TRUE(server.requests().last().headers["user-agent"].contains("Velmo/"));
}

TEST_P(FileDownloadTest, WithoutALengthTheExpectedSizeGivesThePercentages)
{
    // No length is announced, so the closed connection marks the end of the six bytes. With no
    // expected size there is nothing to reckon with, with 12 they are 50 percent, and with 4 they
    // are too many and the file goes.
    answerRaw("/", HttpResponse().head({}) + "123456");

    start(server.url());
    EXPECT_EQ(outcome(), "");
    EXPECT_EQ(readFile(target), "123456");
    EXPECT_THAT(percents, ElementsAre());

    start(server.url(), target, 12);
    EXPECT_EQ(outcome(), "");
    // Unlike last(), value() gives 0 for an empty list and so fails the comparison without an
    // assertion in Qt.
    EXPECT_EQ(percents.value(percents.size() - 1), 50u);

    start(server.url(), target, 4);
    EXPECT_EQ(outcome(), "Larger than announced");
    EXPECT_FALSE(QFileInfo::exists(target));
}

TEST_P(FileDownloadTest, AFailureIsReportedAndLeavesNoFile)
{
    // Neither a redirect nor a direct address may lead to a local file.
    writeFile("/tmp/secret", "secret");
    server.answer("/large", {200, QByteArray(3 << 20, 'x')});
    server.redirect("/loop", "/loop");
    server.redirect("/local", "file:///tmp/secret");
    server.redirect("/lost", "/missing");
    // A redirect that doesn't say where to.
    server.answer("/nowhere", {302, "moved"});
    answerRaw("/cut", HttpResponse().head(10) + "12345");

    const std::pair<QString, const char *> cases[] = {
        {server.url("/missing"), target},
        {server.url("/lost"), target},
        {server.url("/loop"), target},
        {server.url("/local"), target},
        {server.url("/nowhere"), target},
        {server.url("/cut"), target},
        {"file:///tmp/secret", target},
        {"http://127.0.0.1:9/", target},
        {server.url("/large"), "/tmp/small/too-full"},
        {server.url("/large"), "/opt/velmo/read-only"},
    };
    for (const auto &[url, destination] : cases) {
        SCOPED_TRACE(url.toStdString() + " to " + destination);
        // Most cases fail before any content arrives, and even then the old file mustn't remain,
        // where it could be taken for the new one.
        writeFile(target, "from before");
        start(url, destination);
        EXPECT_NE(outcome(), "");
        EXPECT_FALSE(QFileInfo::exists(destination));
    }
}

TEST_P(FileDownloadTest, AServerThatFallsSilentIsGivenUp)
{
    startAndStall();
    // Nothing more comes from the server, so the download has to give up by itself within this
    // time.
    EXPECT_TRUE(waitUntil([&] { return error.has_value(); }, 80s));
    // An unset optional differs from an empty string too; that a completion came at all is shown
    // by the wait before.
    EXPECT_NE(error, "");
    EXPECT_FALSE(QFileInfo::exists(target));
}

TEST_P(FileDownloadTest, TheFileIsPrivateAndNoLinkIsFollowed)
{
    writeFile("/tmp/other", "kept");
    // The link is to be replaced by a file of its own: writing through it would change /tmp/other.
    // QFile::link fails where the name is taken, so the path has to be free.
    ASSERT_TRUE(QFile::link("/tmp/other", target));
    server.answer("/file", {200, "content"});
    start(server.url("/file"));
    EXPECT_EQ(outcome(), "");
    EXPECT_EQ(readFile(target), "content");
    EXPECT_EQ(readFile("/tmp/other"), "kept");
    EXPECT_FALSE(QFile::permissions(target) & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_P(FileDownloadTest, AbortRemovesTheFileAndNothingFollows)
{
    startAndStall();
    download->abort();
    download.reset();
    EXPECT_FALSE(QFileInfo::exists(target));

    // Here the completion is on its way already.
    start("file:///refused");
    // Aborting has to hold back even a completion that is already queued, so the event loop gets
    // time to deliver it.
    download->abort();
    runFor(200ms);
    EXPECT_FALSE(error);
}

TEST_P(FileDownloadTest, DeletingItEndsTheTransferAndKeepsThePartialFile)
{
    startAndStall();
    // Unlike abort(), destruction keeps the five bytes received so far, and it reports nothing
    // either.
    download.reset();
    EXPECT_EQ(readFile(target), "12345");
    EXPECT_FALSE(error);
}

} // namespace
