/*
 * Feeds the decoders of broadcast text and time with tables of raw input and compares the results,
 * each row being a call of its own that depends on no other.
 */
#include "livetv/collector/atsctext.h"
#include "livetv/collector/broadcasttime.h"

#include <support/testing.h>

namespace velmo::test {
namespace {

TEST(AtscText, Decodes)
{
    const struct {
        const char *name;
        QString (*decode)(const unsigned char *, uint, uint);
        uint table;
        const char *hex;
        // In the rows below the letter after \x01 has a literal of its own, since \x01e would be
        // read as one hexadecimal escape. From atsc_huffman1_to_string, text without its end code
        // comes back empty and not cut short.
        QString text;
    } cases[] = {
        {"an escaped accent and the literal after it", atsc_huffman1_to_string, 1, "8e2b736f16f280",
         "El Niño"},
        {"bytes after the end", atsc_huffman1_to_string, 1, "8e2b736f16f280ffff", "El Niño"},
        {"no end", atsc_huffman1_to_string, 1, "8e2b73", ""},
        {"no bytes", atsc_huffman1_to_string, 2, "", ""},
        {"no such table", atsc_huffman1_to_string, 3, "8e2b736f16f280", ""},
        {"blanks of three bits", atsc_huffman2_to_string, 1, "00", "  "},
        {"blanks of two bits", atsc_huffman2_to_string, 0, "00", "   "},
        {"the small book's short codes", atsc_huffman2_to_string, 1, "324a", "tea"},
        {"the small book's last code but one", atsc_huffman2_to_string, 1, "ffc4",
         "\x01"
         "e"},
        {"the large book's last code but one", atsc_huffman2_to_string, 2, "fff200",
         "\x01"
         "e  "},
    };
    for (const auto &[name, decode, table, hex, text] : cases) {
        const QByteArray bytes = QByteArray::fromHex(hex);
        EXPECT_EQ(decode(reinterpret_cast<const uchar *>(bytes.data()), bytes.size(), table), text) << name;
    }
}

TEST(GuideText, IsUtf8OnlyWhereItsBytesAre)
{
    // F3 and E9 would each open a longer UTF-8 sequence, but neither an "n" nor the end of the
    // text can continue it, so these two are read as one byte a letter.
    const std::pair<const char *, QString> cases[] = {
        {"Programaci\xF3n", "Programación"}, {"\xEB\x89\xB4\xEC\x8A\xA4", "뉴스"}, {"caf\xE9", "café"}};
    for (const auto &[bytes, text] : cases)
        EXPECT_EQ(guideText(bytes), text);
}

TEST(BroadcastTime, LeavesTheLeapSecondsOut)
{
    // GPS second 46828800 is itself a leap second and shares its result with the second before it:
    // 46828800 + 315964800 - 1 = 362793599. In the last row 16 have to come off.
    const std::pair<quint32, quint32> cases[] = {{0, 315964800},
                                                 {46828799, 362793599},
                                                 {46828800, 362793599},
                                                 {46828801, 362793600},
                                                 {1025136016, 1341100800}};
    for (const auto &[gps, utc] : cases)
        EXPECT_EQ(gpsToUtc(gps), utc) << gps;
    EXPECT_EQ(eventStartToUtc(1000000000, 255), 1315964786u);
}

} // namespace
} // namespace velmo::test
