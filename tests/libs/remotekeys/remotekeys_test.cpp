#include <remotekeys/brcminputdriver.h>
#include <remotekeys/keytable.h>
#include <remotekeys/repeatfilter.h>
#include <support/testing.h>

namespace velmo {
namespace {

constexpr quint32 Up = 0x800f041e, UpAgain = 0x800f841e, Unknown = 0x1234;

TEST(KeyTable, KnowsBothFamiliesInEachOfTheirForms)
{
    for (const quint32 code : {0x2590765cu, 0x2590f65cu, 0x2890765cu, 0x2890f65cu, 0x800f0422u, 0x800f8422u})
        EXPECT_EQ(keyForCode(code), Qt::Key_Return) << std::hex << code;
    EXPECT_EQ(keyForCode(0x2890f6ca), Qt::Key_F2);
    EXPECT_EQ(keyForCode(0x800f8418), Qt::Key_Pause);
}

TEST(KeyTable, HoldsExactly64Codes)
{
    int known = 0;
    for (const quint32 address : {0x0000u, 0x000fu, 0x2090u, 0x2590u, 0x2890u, 0x2d90u, 0x800fu, 0x8d0fu}) {
        for (quint32 command = 0; command <= 0xffff; ++command)
            known += keyForCode(address << 16 | command).has_value();
    }
    EXPECT_EQ(known, 64);
}

TEST(RepeatFilter, ThinsOutAHeldKey)
{
    struct Code {
        int ms;
        quint32 code;
    };
    const struct {
        const char *name;
        const char *options;
        std::vector<Code> codes;
        /// For each code: N a new press, R a repeat, - dropped.
        const char *verdicts;
    } cases[] = {
        {"the delay, then the rate",
         "",
         {{0, Up}, {249, Up}, {250, Up}, {399, Up}, {400, Up}, {550, Up}},
         "N-R-RR"},
        {"dropped codes move nothing", "BrcmInput", {{0, Up}, {110, Up}, {220, Up}, {330, Up}}, "N--R"},
        {"an hour later still a repeat", "", {{0, Up}, {3600000, Up}}, "NR"},
        {"the toggle bit makes a press", "", {{0, Up}, {1, UpAgain}, {2, Up}}, "NNN"},
        {"an unknown code in between", "", {{0, Up}, {1, Unknown}, {2, Up}}, "NNN"},
        {"a press waits the delay again", "", {{0, Up}, {250, Up}, {260, UpAgain}, {450, UpAgain}}, "NRN-"},
        {"the first code may be 0", "", {{0, 0}}, "N"},
        {"options ignore case", "BrcmInput::Repeat-Delay=400", {{0, Up}, {399, Up}, {400, Up}}, "N-R"},
        {"half a match is none", "repeat-rate=100ms:repeat-rate=", {{0, Up}, {250, Up}, {399, Up}}, "NR-"},
        {"the first option wins",
         "repeat-rate=80:repeat-rate=300",
         {{0, Up}, {250, Up}, {329, Up}, {330, Up}},
         "NR-R"},
        {"a rate of 0", "x:repeat-rate=0", {{0, Up}, {250, Up}, {250, Up}}, "NRR"},
    };
    for (const auto &each : cases) {
        RepeatFilter filter(each.options);
        std::string verdicts;
        for (const auto [ms, code] : each.codes)
            verdicts +=
                "-NR"[filter.filter(code, RepeatFilter::Clock::time_point(std::chrono::milliseconds(ms)))];
        EXPECT_EQ(verdicts, each.verdicts) << each.name;
    }
}

TEST(Driver, AnswersToItsNameInAnyCaseEvenWithoutAServer)
{
    QBrcmInputKbdDriver driver;
    EXPECT_TRUE(std::unique_ptr<QWSKeyboardHandler>(driver.create("brcmINPUT", {})));
    EXPECT_EQ(driver.create("TTY", {}), nullptr);
}

} // namespace
} // namespace velmo
