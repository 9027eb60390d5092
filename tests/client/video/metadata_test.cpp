/*
 * Feeds hand-built bytes to the parsers of container metadata and language codes, malformed and
 * truncated ones included. Small helpers nest QuickTime boxes into reference descriptors, from
 * which the reader has to pick one movie's URL.
 */
#include "video/inputs/containermetadata.h"
#include "video/inputs/languagecodes.h"

#include <support/testing.h>

#include <QtEndian>

using namespace velmo;

namespace {

QByteArray number(quint32 value)
{
    QByteArray bytes(4, 0);
    qToBigEndian(value, bytes.data());
    return bytes;
}

QByteArray box(const char *type, const QByteArray &payload)
{
    // The size counts its own four bytes and the type's four, so an empty box has size 8.
    return number(payload.size() + 8) + type + payload;
}

QByteArray descriptor(const QByteArray &url, quint32 rate)
{
    // The URL's length includes the closing zero byte: 21 for a URL of 20 characters. The rmcs box
    // between address and rate is there to be passed over.
    return box("rmda", box("rdrf", number(0) + "url " + number(url.size() + 1) + url + '\0') +
                           box("rmcs", "skip") + box("rmdr", number(0) + number(rate)));
}

} // namespace

TEST(ContainerMetadata, DecodesId3Texts)
{
    // The first byte selects the encoding: 0 Latin-1, 1 UTF-16 with a byte order mark, 2
    // big-endian UTF-16, 3 UTF-8. Text ends at the first zero character, and other selectors give
    // an empty string.
    const std::pair<const char *, const char *> cases[] = {
        {"00 636166e9 00 78", "café"},
        {"01 fffe 6300 e900 0000", "cé"},
        {"01 feff 0063 00e9", "cé"},
        {"02 0063 00e9", "cé"},
        {"03 63 c3a9 00", "cé"},
        {"03", ""},
        {"04 63", ""},
        {"ff 63", ""},
        {"", ""},
    };
    for (const auto &[frame, text] : cases)
        EXPECT_EQ(decodeId3Text(QByteArray::fromHex(frame)), QString(text)) << frame;
}

TEST(ContainerMetadata, FindsTheBestReferencedMovie)
{
    const QByteArray slow = descriptor("http://host/slow.mov", 100);
    const QByteArray fast = descriptor("https://host/fast.mov", 300);
    const struct {
        const char *name;
        QByteArray rmra;
        const char *url;
    } cases[] = {
        {"highest rate", slow + fast + slow, "https://host/fast.mov"},
        {"first of equals", slow + descriptor("http://host/other.mov", 100), "http://host/slow.mov"},
        {"no rate", descriptor("http://host/a.mov", 0), ""},
        {"another box", fast + box("free", ""), ""},
        {"local file", descriptor("file:///etc/passwd", 100), ""},
        {"size 0", number(0) + "rmda", ""},
        {"child of size 0", box("rmda", number(0) + "rdrf"), ""},
        {"empty children", box("rmda", box("rdrf", "") + box("rmdr", "")), ""},
    };
    for (const auto &row : cases)
        EXPECT_EQ(referencedMovie(row.rmra).toString(), row.url) << row.name;
    // Each proper prefix of a valid descriptor must give no URL, even one that lacks just the last
    // byte of the rate.
    for (int length = 0; length < fast.size(); ++length)
        EXPECT_TRUE(referencedMovie(fast.left(length)).isEmpty()) << length;
}

TEST(LanguageCodes, ConvertsCodesAndNames)
{
    const struct {
        const char *code, *name, *twoLetters;
    } cases[] = {
        {"eng", "English", "en"},    {"spa", "Spanish", ""},   {"ger", "German", ""}, {"deu", "German", ""},
        {"engspa", "English", "en"}, {"scc", "Serbian", "sr"}, {"xxx", "", ""},       {"", "", ""},
    };
    for (const auto &row : cases) {
        EXPECT_EQ(iso639_2toLanguage(row.code), row.name);
        EXPECT_EQ(iso639_2toiso639_1(row.code), row.twoLetters) << row.code;
    }
    // 0x65, 0x6e and 0x67 are e, n and g; with only two bytes given, the highest of three is zero
    // and the result is empty.
    EXPECT_EQ(codeToString(0x656e67, 3), "eng");
    EXPECT_EQ(codeToString(0x656e, 3), "");
}
