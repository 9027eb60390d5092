/*
 * Feeds hand-made CEA-708 and CEA-608 data to the caption engine and compares the text it would
 * show. Screen wraps an engine set to one service or channel and cuts blocks into the three-byte
 * triplets that process takes. The last test leaves the engine out and checks the parser that
 * finds such triplets in a stream's user data.
 */
#include "engine.h"

#include <captions/userdata.h>
#include <support/testing.h>

namespace velmo::test {
namespace {

using namespace std::string_literals;

struct Screen {
    Screen(int service, B_Dcc_Type standard) { EXPECT_TRUE(engine.init(service, standard)); }

    void send(uint8_t type, char first, char second)
    {
        const uint8_t triplet[] = {type, uint8_t(first), uint8_t(second)};
        engine.process(triplet, 1);
    }

    /// One block of a service, in a packet of its own.
    void send708(int service, const std::string &block)
    {
        // The block header has five bits for the size, so a block may hold at most 31 bytes. The
        // space keeps room for the packet header, filled in once the padded length is known: 12
        // bytes of block make 14 in all, or 7 pairs.
        std::string packet = " "s + char(service << 5 | int(block.size())) + block;
        packet.resize((packet.size() + 1) / 2 * 2);
        packet[0] = char(packet.size() / 2);
        // Type 3 starts a packet and type 2 continues it.
        for (size_t at = 0; at < packet.size(); at += 2)
            send(at == 0 ? 3 : 2, packet[at], packet[at + 1]);
    }

    void send608(uint8_t field, const std::string &bytes)
    {
        // Sets the top bit where needed to make the number of ones odd: 0x14 has two and becomes
        // 0x94, while 'a' has three and stays.
        const auto withParity = [](char byte) { return char(byte | !__builtin_parity(byte) << 7); };
        for (size_t at = 0; at < bytes.size(); at += 2)
            send(field, withParity(bytes[at]), withParity(bytes[at + 1]));
    }

    captions::Engine engine{[](const captions::Windows &) {}};
};

/// Of two rows and ten columns.
const std::string visibleWindow = "\x98\x20\x40\x10\x01\x09\x00"s;
// Window 1 instead of 0, without the visible bit 0x20. The s suffix keeps the zero bytes, which
// would end a plain string.
const std::string hiddenWindow = "\x99\x00\x40\x10\x01\x09\x00"s;

TEST(Cea708, CommandsEditAndShowWindows)
{
    // Some literals are split because a b right after a hex escape would be read as part of it.
    const struct {
        const char *name;
        std::vector<std::string> blocks;
        const char *text;
    } cases[] = {
        {"pop-on waits", {hiddenWindow + "soon"}, ""},
        {"pop-on", {visibleWindow + "old", hiddenWindow + "new", "\x8B\x03"}, "new"},
        {"roll-up", {visibleWindow + "one\rtwo\rthree"}, "two\nthree"},
        {"pen location and backspace", {visibleWindow + "ab\x92\x01\x04xyq\bz"}, "ab\nxyz"},
        {"characters", {visibleWindow + "\x7F\xF1\x10\x25\x18\x04\x2F"}, "♪ñ…Я"},
        {"a row too long", {visibleWindow + "0123456789abc\x92\x0F\x3F!"}, "0123456789"},
        {"redefined smaller", {visibleWindow + "top\rbottom", "\x98\x20\x40\x10\x00\x01\x00x"s}, "to"},
        {"reserved commands", {visibleWindow + "a\x11X\x10\x08X\x10\x80XXXX\x19XXb"}, "ab"},
        {"a command cut off", {visibleWindow + "a\x92\x01", "b"}, "ab"},
        {"no window", {"lost\r\x92\x01\x01"}, ""},
        {"deleted", {visibleWindow + "gone\x8C\xFF", "still"}, ""},
        {"delayed",
         {visibleWindow + "a\x8D\xFF"
                          "b"},
         "a"},
        {"delay cancelled",
         {visibleWindow + "a\x8D\xFF"
                          "b",
          "\x8E"},
         "ab"},
        {"reset",
         {visibleWindow + "a\x8D\xFF"
                          "b\x8F"},
         ""},
    };
    for (const auto &[name, blocks, text] : cases) {
        Screen screen(2, B_Dcc_Type_e708);
        for (const std::string &block : blocks) {
            // The other service talks in between, and its text must never show up.
            screen.send708(1, visibleWindow + "other");
            screen.send708(2, block);
        }
        EXPECT_EQ(screen.engine.text(), text) << name;
    }
}

TEST(Cea708, ADelayEndsAndASilentServiceLeavesByTheClock)
{
    Screen screen(1, B_Dcc_Type_e708);
    const auto comesTo = [&](const char *text) {
        // Processing no data lets the engine act on the time that has passed.
        return waitUntil([&] { return screen.engine.process(nullptr, 0) && screen.engine.text() == text; });
    };
    screen.send708(1, visibleWindow + "a\x8D\x01"
                                      "b");
    EXPECT_TRUE(comesTo("ab"));
    // Shortened only now, as it could otherwise clear the text before the delay ends.
    screen.engine.settings.timeoutMs = 50;
    EXPECT_TRUE(comesTo(""));
}

TEST(Cea608, EachChannelShowsItsOwnText)
{
    const char *const texts[] = {"pop-on", "up\nand away", "third ♪", ""};
    for (int channel = 1; channel <= 4; ++channel) {
        Screen screen(channel, B_Dcc_Type_e608);
        // The text after the flip goes to the hidden memory and must stay unseen.
        screen.send608(0, "\x14\x70pop-on\x14\x2F\x14\x20hidden");
        // Control pairs are sent twice for safety, so the repeated note counts once.
        screen.send608(1, "\x15\x20\x14\x70third \x11\x37\x11\x37\x15\x2F");
        screen.send608(0, "\x1C\x25\x1C\x70roll\x1C\x2Dup\x1C\x2D"
                          "and away  ");
        EXPECT_EQ(screen.engine.text(), texts[channel - 1]) << channel;
    }
}

TEST(CaptionData, IsFoundAmongOtherUserDataWithoutPaddingOrOverreading)
{
    // The first block announces four triplets, but the third is padding and is skipped, which
    // leaves three. The second announces 31 and holds one.
    const std::string bytes = "DTG1xxGA94\x03\xC4\xFF\xFC"
                              "ab\xF9"
                              "cd\xFA\0\0\xFF"
                              "ef\xFFGA94\x03\xDF\xFF\xFC"
                              "gh"s;
    const BUDP_UserData data{reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size()};
    BUDP_DCCparse_ccdata pairs[BUDP_DCC_MAX_ENTRIES];
    size_t first = 0, second = 0;
    uint8_t count = 0;
    ASSERT_EQ(BUDP_DCCparse_isr(&data, 0, &first, &count, pairs), 0);
    ASSERT_EQ(count, 3);
    EXPECT_TRUE(pairs[0].analog && pairs[0].valid && pairs[0].polarity == 0 && pairs[0].data1 == 'a');
    EXPECT_TRUE(pairs[1].analog && !pairs[1].valid && pairs[1].polarity == 1);
    EXPECT_TRUE(!pairs[2].analog && pairs[2].ccType == 3 && pairs[2].data2 == 'f');

    EXPECT_NE(BUDP_DCCparse_isr(&data, first, &second, &count, pairs), 0);
    // Even the refused block is used up, exactly to the end of the data.
    EXPECT_EQ(first + second, bytes.size());
}

} // namespace
} // namespace velmo::test
