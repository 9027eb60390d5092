// What pages can't show of the music service's library; tests/browser/musicbridge has the rest.

#include "decoder.h"
#include "listchanges.h"

#include <support/testing.h>

#include <random>

using namespace velmo::music;

namespace {

TEST(ListChanges, ItsStepsLeadToTheNewList)
{
    // The default seed is fixed, so each run tries the same lists. Up to 8 items with only 6
    // different values make duplicates and empty lists common.
    std::minstd_rand dice;
    for (int round = 0; round < 2000; ++round) {
        std::vector<int> list(dice() % 9), wanted(dice() % 9);
        for (auto *numbers : {&list, &wanted})
            std::generate(numbers->begin(), numbers->end(), [&] { return dice() % 6; });

        const ListChanges changes(list, wanted);
        // The positions refer to the old list. Going from the back keeps the smaller ones valid:
        // with 1 and 3 removed, erasing 1 first would shift item 3 to place 2.
        for (auto last = changes.removed.rbegin(); last != changes.removed.rend(); ++last)
            list.erase(list.begin() + *last);
        // Each move counts in the list as the moves before it left it, and its target place counts
        // after the item has been taken out.
        for (const auto &move : changes.moves) {
            ASSERT_EQ(list[move.from], wanted[move.finalPosition]);
            list.erase(list.begin() + move.from);
            list.insert(list.begin() + move.to, wanted[move.finalPosition]);
        }
        // One position serves for both lists, which works as long as the runs are added from front
        // to back.
        for (const auto &[position, count] : changes.added)
            list.insert(list.begin() + position, &wanted[position], &wanted[position] + count);
        ASSERT_EQ(list, wanted);
    }
}

// Gives fewer samples only at the end of the song. What the last block holds beyond count is
// dropped, so seek before reading on.
std::vector<int16_t> read(Decoder &decoder, size_t count)
{
    std::vector<int16_t> samples, block;
    while (samples.size() < count && !(block = decoder.read()).empty())
        samples.insert(samples.end(), block.begin(), block.end());
    samples.resize(std::min(count, samples.size()));
    return samples;
}

TEST(Decoder, ASeekInACompressedSongHitsItsSample)
{
    const auto decoder = Decoder::open("/opt/velmo/music/songs/lemon-street.mp2");
    ASSERT_TRUE(decoder);
    // Two channels of 48 samples each make 96 values per millisecond at 48 kHz.
    constexpr size_t perMs = 2 * 48;
    const std::vector<int16_t> song = read(*decoder, SIZE_MAX);
    EXPECT_NEAR(song.size() / perMs, 60000, 30);
    // A frame of MP2 lasts 24 ms at 48 kHz, so 113 lies 17 ms into its fifth frame and the start
    // of that frame has to be skipped.
    for (const int place : {41007, 0, 113, 59900}) {
        decoder->seek(place);
        const std::vector<int16_t> samples = read(*decoder, 50 * perMs);
        ASSERT_EQ(samples.size(), 50 * perMs);
        // The decoder dithers.
        EXPECT_TRUE(std::equal(samples.begin(), samples.end(), song.begin() + place * perMs,
                               [](int a, int b) { return std::abs(a - b) < 4; }))
            << place;
    }
    decoder->seek(99000);
    EXPECT_TRUE(decoder->read().empty());
}

} // namespace
