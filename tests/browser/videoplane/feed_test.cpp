#include <videoplane/feed.h>

#include <browserengine/videobackend.h>
#include <support/testing.h>

#include <future>

using namespace velmo::videoplane;
using namespace velmo::test;

namespace {

const std::string stream = "abcdefghijklmnopqrstuvwxyz";

std::string read(StreamBuffer &buffer, int length)
{
    std::string bytes(length, '\0');
    bytes.resize(buffer.read(bytes.data(), length));
    return bytes;
}

TEST(StreamBuffer, OverwritesOnlyWhatHasBeenRead)
{
    StreamBuffer buffer(10, 26);
    EXPECT_EQ(buffer.write(stream.data(), 12), 10);
    EXPECT_EQ(read(buffer, 6), "abcdef");
    EXPECT_EQ(buffer.freeSpace(), 6);
    EXPECT_EQ(buffer.write(stream.data() + 10, 8), 6);
    EXPECT_EQ(buffer.windowStart(), 6);
    EXPECT_EQ(read(buffer, 20), "ghijklmnop");
    EXPECT_EQ(buffer.write(std::string(20, '!').data(), 20), 10);
    EXPECT_EQ(read(buffer, 20).size(), 10u);
    EXPECT_EQ(buffer.write("past the end", 12), 0);
}

TEST(StreamBuffer, SeeksWithinItsWindowOrStartsANewOne)
{
    const struct {
        int64_t offset;
        int whence;
        int64_t position;
        const char *held;
    } cases[] = {
        {2, SEEK_SET, 2, "cdefghij"}, {-1, SEEK_CUR, 3, "defghij"},
        {10, SEEK_SET, 10, ""},       {11, SEEK_SET, 11, ""},
        {0, SEEK_END, 26, ""},        {1, SEEK_END, 4, "efghij"},
        {-5, SEEK_CUR, 4, "efghij"},  {INT64_MAX, SEEK_CUR, 4, "efghij"},
    };
    for (const auto &[offset, whence, position, held] : cases) {
        StreamBuffer buffer(10, 26);
        buffer.write(stream.data(), 10);
        read(buffer, 4);
        EXPECT_EQ(buffer.seek(offset, whence), position) << offset;
        EXPECT_EQ(read(buffer, 10), held) << offset;
    }
}

struct Feeding : testing::Test {
    /// As an engine that answers inside the request.
    void deliverAll(void *reader)
    {
        int64_t offset = 0;
        int32_t size = 0;
        int more = feed.needData(reader, &offset, &size) == 0;
        for (; more && offset < 26; ++offset)
            feed.write(reader, &stream[offset], 1, offset, VIDEO_WRITE_DATA, &more);
        if (more)
            feed.write(reader, nullptr, 0, offset, VIDEO_WRITE_ENDED, &more);
    }

    std::atomic<int> requests = 0, errors = 0;
    bool answersAtOnce = false;
    Feed feed{26, [this](int state, void *reader) {
                  ++(state == VIDEO_STATE_WANTS_DATA ? requests : errors);
                  if (answersAtOnce)
                      deliverAll(reader);
              }};
    char bytes[32] = {};
    int more = 0;
};

TEST_F(Feeding, AnEngineThatAnswersInsideTheRequestIsNotMissed)
{
    answersAtOnce = true;
    bfile_io_read *reader = feed.playbackReader(10);
    std::string all;
    while (const ssize_t count = reader->read(reader, bytes, 3))
        all.append(bytes, count);
    EXPECT_EQ(all, stream);
    EXPECT_EQ(requests, 4) << "It asks when more than half of its window is free";

    bfile_io_read *index = feed.loadIndex(20, 4);
    ASSERT_TRUE(index);
    EXPECT_EQ(index->read(index, bytes, 10), 4);
    EXPECT_EQ(std::string(bytes, 4), "uvwx");
    EXPECT_EQ(index->read(index, bytes, 10), 0);
    index->seek(index, 3, SEEK_SET);
    EXPECT_EQ(index->read(index, bytes, 10), -1);
}

TEST_F(Feeding, BytesThatASeekHasOvertakenAreDroppedAndAskedForAnew)
{
    bfile_io_read *reader = feed.playbackReader(10);
    EXPECT_EQ(reader->read(reader, bytes, 4), BFILE_ERROR_NO_DATA);
    reader->seek(reader, 20, SEEK_SET);
    feed.write(reader, stream.data(), 4, 0, VIDEO_WRITE_DATA, &more);
    EXPECT_EQ(more, 0);
    answersAtOnce = true;
    EXPECT_EQ(reader->read(reader, bytes, 4), 4);
    EXPECT_STREQ(bytes, "uvwx");
}

TEST_F(Feeding, AFailedLoadEndsAWaitingRead)
{
    bfile_io_read *reader = feed.probeReader();
    auto waiting = std::async(std::launch::async, [&] { return reader->read(reader, bytes, 4); });
    ASSERT_TRUE(waitUntil([&] { return requests == 1; }));
    EXPECT_EQ(feed.write(reader, nullptr, 0, 0, VIDEO_WRITE_FAILED, &more), -1);
    EXPECT_EQ(waiting.get(), -1);
    EXPECT_EQ(errors, 1);
}

} // namespace
