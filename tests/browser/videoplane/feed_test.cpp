/*
 * Plays the engine's side of a Feed: its callback receives requests and errors, and the tests
 * answer through needData() and write(), either inside the callback or later by hand. Readers on
 * the other side pull from the same 26 letters, so a letter tells the offset it came from.
 */
#include <videoplane/feed.h>

#include <browserengine/videobackend.h>
#include <support/testing.h>

#include <future>

using namespace velmo::videoplane;
using namespace velmo::test;

namespace {

const std::string stream = "abcdefghijklmnopqrstuvwxyz";

struct Feeding : testing::Test {
    /// As an engine that answers inside the request.
    void deliverAll(void *reader)
    {
        int64_t offset = 0;
        int32_t size = 0;
        // needData() sets the offset to go on from, so a later request resumes where the last one
        // stopped. Once write() clears more, the loop ends and no end of stream is reported yet.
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
    // With a window of 10 and reads of 3, the answers start at offsets 0, 10, 16 and 22: after 6
    // bytes read, 6 of 10 are free.
    EXPECT_EQ(requests, 4) << "It asks when more than half of its window is free";

    bfile_io_read *index = feed.loadIndex(20, 4);
    ASSERT_TRUE(index);
    EXPECT_EQ(index->read(index, bytes, 10), 4);
    EXPECT_EQ(std::string(bytes, 4), "uvwx");
    EXPECT_EQ(index->read(index, bytes, 10), 0);
    // The position counts from the start of the stream, so 3 lies outside the index, which covers
    // 20 to 23.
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
    // If the failure came before the read had asked, no read would be waiting for it.
    ASSERT_TRUE(waitUntil([&] { return requests == 1; }));
    EXPECT_EQ(feed.write(reader, nullptr, 0, 0, VIDEO_WRITE_FAILED, &more), -1);
    EXPECT_EQ(waiting.get(), -1);
    EXPECT_EQ(errors, 1);
}

} // namespace
