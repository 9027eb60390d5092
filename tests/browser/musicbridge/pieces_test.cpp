// The plug-in's small tools.

#include "audio/buffer.h"
#include "base/base64.h"
#include "origins.h"

#include <support/testing.h>

#include <sstream>

namespace {

TEST(Base64, AgreesWithQtAndKeepsToItsRoom)
{
    // Lengths from 0 to 7 meet each kind of padding, with and without full groups before it.
    for (int length = 0; length < 8; ++length) {
        const QByteArray bytes("\xff\x00\x80\x7f\xfb\xef\xbe", length), expected = bytes.toBase64();
        std::vector<char> text(expected.size() + 1);
        // Room for the text without its closing zero is not enough, and the answer is 0.
        EXPECT_EQ(base64_encode(bytes.data(), length, text.data(), expected.size()), 0);
        ASSERT_EQ(base64_encode(bytes.data(), length, text.data(), text.size()), 1);
        EXPECT_EQ(text.data(), expected);
        std::vector<unsigned char> back(length);
        // Decoding answers 0 when it succeeds, where encoding answers 1.
        EXPECT_EQ(base64_decode(text.data(), expected.size(), back.data(), length), 0);
        EXPECT_EQ(back, std::vector<unsigned char>(bytes.begin(), bytes.end()));
    }
    unsigned char out[3];
    // In turn: an unfinished group, a foreign character, padding in the middle, and nothing but
    // padding.
    for (const std::string text : {"QUJ", "QU*D", "Q=JD", "===="})
        EXPECT_EQ(base64_decode(text.c_str(), text.size(), out, 3), -1) << text;
}

TEST(Buffer, KeepsToItsBounds)
{
    const auto buffer = BufferFactory::createBuffer(16);
    buffer->write("0123456789", 10);
    // Seven bytes don't fit into the remaining six, and none of them is written.
    buffer->write("too long", 7);
    EXPECT_EQ(buffer->getSpace(), 6u);
    EXPECT_TRUE(buffer->canRead(0, 9));
    EXPECT_FALSE(buffer->canRead(0, 10));
    // In 32 bits, 2 + 0xffffffff wraps round to 1, which would seem to be in range.
    EXPECT_FALSE(buffer->canRead(2, 0xffffffff));
    buffer->writeToFile("/tmp/bytes");
    EXPECT_EQ(velmo::test::readFile("/tmp/bytes"), "0123456789");
}

TEST(Origins, OnlyAnExactLineAllows)
{
    const auto allows = [](const char *text) {
        std::istringstream list(text);
        return listsOrigin(list, "https", "music.example", 443);
    };
    // Comments, blank lines, repeated spaces and a carriage return at the end do no harm.
    EXPECT_TRUE(allows("# Ours\n\nfile /app 0\nhttps  music.example 443\r\n"));
    // Each line misses in one respect; 4430 and the bare domain would pass if only a part were
    // compared.
    for (const char *list : {"", "http music.example 443", "https example 443", "https music.example 4430",
                             "https music.example", "https * 443", "# https music.example 443"})
        EXPECT_FALSE(allows(list)) << list;
}

} // namespace
