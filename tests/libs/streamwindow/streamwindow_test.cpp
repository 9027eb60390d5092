#include <streamwindow/streamwindow.h>

#include <support/testing.h>

using velmo::StreamWindow;

namespace {

const std::string stream = "abcdefghijklmnopqrstuvwxyz";

std::string read(StreamWindow &window, size_t length)
{
    std::string bytes(length, '\0');
    bytes.resize(window.read(bytes.data(), length));
    return bytes;
}

TEST(StreamWindow, OverwritesOnlyWhatHasBeenRead)
{
    StreamWindow window(26, 10);
    EXPECT_EQ(window.write(stream.substr(0, 12)), 10u);
    EXPECT_EQ(read(window, 6), "abcdef");
    EXPECT_EQ(window.freeSpace(), 6u);
    EXPECT_EQ(window.write(stream.substr(10, 8)), 6u);
    EXPECT_EQ(read(window, 20), "ghijklmnop");
    EXPECT_TRUE(window.seek(6, SEEK_SET));
    EXPECT_EQ(read(window, 20), "ghijklmnop") << "It stays until new bytes need the room";
    EXPECT_EQ(window.write(std::string(20, '!')), 10u);
    EXPECT_EQ(read(window, 20).size(), 10u);
    EXPECT_EQ(window.write("past the end"), 0u);
}

TEST(StreamWindow, SeeksWithinItselfOrStartsAnew)
{
    const struct {
        int64_t totalSize, offset;
        int whence;
        int64_t position;
        const char *held;
    } cases[] = {
        {26, 2, SEEK_SET, 2, "cdefghij"}, {26, -1, SEEK_CUR, 3, "defghij"},
        {26, 10, SEEK_SET, 10, ""},       {26, 11, SEEK_SET, 11, ""},
        {26, 0, SEEK_END, 26, ""},        {26, 1, SEEK_END, 4, "efghij"},
        {26, -5, SEEK_CUR, 4, "efghij"},  {26, INT64_MAX, SEEK_CUR, 4, "efghij"},
        {0, 10, SEEK_SET, 10, ""},        {0, 11, SEEK_SET, 4, "efghij"},
    };
    for (const auto &[totalSize, offset, whence, position, held] : cases) {
        StreamWindow window(totalSize, 10);
        window.write(stream.substr(0, 10));
        read(window, 4);
        window.seek(offset, whence);
        EXPECT_EQ(window.position(), position) << offset;
        EXPECT_EQ(read(window, 10), held) << offset;
    }
}

} // namespace
