/*
 * Checks how wrong PINs are counted in a file under the folder, so that a new PinGuard goes on
 * with the same wait.
 */
#include "settings/pinguard.h"

#include <support/testing.h>

namespace velmo::test {
namespace {

TEST(PinGuard, AfterFiveWrongTriesEvenTheRightPinWaitsAlsoAcrossARestart)
{
    PinGuard guard("/.velmo");
    for (int round = 0; round < 2; ++round) {
        for (int i = 0; i < 4; ++i)
            EXPECT_FALSE(guard.admits("0000", "1234"));
        // The right PIN resets the count; otherwise the second round would reach eight.
        EXPECT_TRUE(guard.admits("1234", "1234"));
    }
    for (int i = 0; i < 1000; ++i)
        guard.admits("0000", "1234");
    EXPECT_FALSE(guard.admits("1234", "1234"));
    EXPECT_FALSE(PinGuard("/.velmo").admits("1234", "1234"));
    // The tries during the wait didn't count.
    EXPECT_EQ(PinGuard("/.velmo").secondsToWait(), 15);
}

TEST(PinGuard, EachFurtherTryWaitsLonger)
{
    // The fifth wrong try costs 15 seconds and each further one doubles it: the ninth gives 15 *
    // 16 = 240. The wait is capped at 900.
    const std::pair<QByteArray, int> cases[] = {{"4", 0}, {"6", 30}, {"9", 240}, {"9999", 900}, {"-3", 0}};
    for (const auto &[wrongTries, seconds] : cases) {
        writeFile("/.velmo/wrong_pins", wrongTries);
        EXPECT_EQ(PinGuard("/.velmo").secondsToWait(), seconds);
    }
}

} // namespace
} // namespace velmo::test
