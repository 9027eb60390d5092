/*
 * Checks how the clocks of several stations are weighed against each other, with new StationClocks
 * for each row that hear up to five frequencies in turn and are then asked for the time.
 */
#include "livetv/collector/stationclocks.h"

#include <support/testing.h>

namespace velmo::test {
namespace {

TEST(StationClocks, TellTheTimeOnceTwoAgreeOrAllHaveBeenAsked)
{
    constexpr qint64 right = 1'800'000'000, wrong = right + 86400, worse = wrong + 86400;
    const struct {
        const char *name;
        // An empty optional is a station that was asked and gave no time; a row shorter than five
        // leaves the others unasked.
        std::vector<std::optional<qint64>> heard;
        qint64 time;
        bool hasToDecide = false;
    } cases[] = {
        {"nobody yet", {}, 0},
        {"the first is not believed", {wrong}, 0},
        {"two disagree", {wrong, right, {}, {}}, 0},
        {"two agree to the minute", {wrong, right, right + 50}, right},
        {"two agree on another day", {wrong, right, {}, wrong - 5}, wrong},
        {"more agree later", {wrong, wrong, right, right - 9, right + 9}, right},
        {"only one can be heard", {{}, {}, wrong, {}, {}}, wrong},
        {"one against one, and the guide is for today", {wrong, {}, {}, {}, right}, right},
        {"the same the other way round", {right, {}, {}, {}, wrong}, right},
        {"one against one, and no guide", {worse, {}, {}, {}, wrong}, 0},
        {"the same once this has to decide", {worse, {}, {}, {}, wrong}, worse, true},
        {"none can be heard", {{}, {}, {}, {}, {}}, 0},
    };
    const QVector<quint32> frequencies{57, 177, 183, 473, 479};
    // The guide has channels just for times before wrong - 3600, so right scores 7 and the two
    // later days 0, which settles a tie of one against one.
    const auto channelsOnAir = [](qint64 time) { return time < wrong - 3600 ? 7 : 0; };
    for (const auto &[name, heard, time, hasToDecide] : cases) {
        StationClocks clocks;
        // If this counted, the row with a single wrong clock would have two that agree.
        clocks.hear(999, wrong); // It has no channel any more.
        for (size_t i = 0; i < heard.size(); ++i)
            clocks.hear(frequencies[int(i)], heard[i]);
        EXPECT_NEAR(clocks.now(frequencies, channelsOnAir, hasToDecide).value_or(0), time, 60) << name;
    }
}

} // namespace
} // namespace velmo::test
