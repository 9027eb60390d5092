/*
 * Plays films from the fixture's web server through PlayerInputHttp, first inside a whole player
 * and then by calling open() directly. The first test checks that the media time follows two
 * seeks. The second compares the result of open() with the content type and address that it leaves
 * in the MediaItem.
 */
#include "streamtest.h"

#include "video/inputs/network/playerinputhttp.h"
#include "video/nexus/playernexus.h"

#include <future>

using namespace velmo;
using namespace velmo::test;

namespace {

struct HttpInput : PlayerInputHttp {
    void stop(bool) override { PlayerInputHttp::stop(); }
};

class HttpPlayer : public PlayerNexus {
public:
    // The shutdown has to come here: once the base destructor runs, a virtual call would no longer
    // reach createPlayerInput() of this class.
    ~HttpPlayer() override { shutDown(); }

private:
    std::unique_ptr<PlayerInput> createPlayerInput(const MediaItem &) override
    {
        return std::make_unique<HttpInput>();
    }
};

using Progressive = StreamTest;

} // namespace

TEST_F(Progressive, PlaysAndSeeksInAFileLargerThanItsBuffer)
{
    const QByteArray bytes = film("mpeg2-pcm.mkv");
    ASSERT_GT(bytes.size(), 1'000'000);
    for (const QString &url :
         {web.serve("/large", bytes), web.serve("/index-at-end", film("h264-aac.mp4"))}) {
        HttpPlayer own;
        MediaItem item;
        item.setUrl(QUrl(url));
        item.setAutoPlay(false);
        own.setMediaItem(item);
        ASSERT_TRUE(media::waitForTime(0, 100));
        for (const int time : {11000, 1000}) {
            own.setPosition(time);
            EXPECT_TRUE(media::waitForTime(time - 100, time + 100));
        }
    }
}

TEST_F(Progressive, HandsBackWhatIsForAnotherInput)
{
    // A capital letter in Image/png still redirects but leaves the type empty. The query of the
    // first row comes back escaped, as part of the path.
    const struct {
        const char *path;
        const char *header;
        MediaOpenResult::OpenResult result;
        const char *type;
        const char *pathAfter;
    } cases[] = {
        {"/a?a=b", "Content-Type: application/x-mpegURL", MediaOpenResult::OpenRedirect,
         "application/x-mpegURL", "/a%3Fa%3Db"},
        {"/a", "Content-Type: image/png", MediaOpenResult::OpenRedirect, "image/png", "/a"},
        {"/a", "contentFeatures.dlna.org: x", MediaOpenResult::OpenRedirect, "application/x-velmo-dlna",
         "/a"},
        {"/a", "Content-Type: Image/png", MediaOpenResult::OpenRedirect, "", "/a"},
        {"/missing", "A: b", MediaOpenResult::OpenFailed, "", "/missing"},
        {"/hangs", "A: b", MediaOpenResult::OpenAborted, "", "/hangs"},
    };
    for (const auto &row : cases) {
        HttpInput input;
        web.serve("/a", "no film", Manner().header(row.header));
        // Cancelling from within the request means that open() is already waiting for the reply.
        // The handler refers to this row's input, so each row sets it anew.
        web.handle("/hangs", [&](const HttpRequest &, QTcpSocket *) { input.cancel(); });
        MediaItem item;
        item.setUrl(QUrl(web.url(row.path)));
        // open() blocks until it has a result, so it runs in a thread of its own while this one
        // goes on polling.
        auto opened = std::async(std::launch::async, [&] { return input.open(item); });
        ASSERT_TRUE(waitUntil([&] { return opened.wait_for(0s) == std::future_status::ready; }));
        EXPECT_EQ(opened.get(), row.result) << row.header;
        EXPECT_EQ(item.contentType(), row.type);
        EXPECT_EQ(item.url().toEncoded(), web.url(row.pathAfter).toLatin1());
    }
}
