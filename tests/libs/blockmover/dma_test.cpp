#include <blockmover/dma.h>
#include <support/logcapture.h>
#include <support/testing.h>

#include <atomic>
#include <numeric>

namespace velmo {
namespace {

struct DmaCopy : testing::Test {
    DmaCopy() { std::iota(source.begin(), source.end(), 1); }

    DmaJob job(bool blocking, int part = 0, int parts = 1)
    {
        const size_t count = source.size() / parts;
        const auto add = [](void *sum, int value) { *static_cast<std::atomic<int> *>(sum) += value; };
        return {int(count * sizeof(int)),  blocking, add, &reported, 7, &source[part * count],
                &destination[part * count]};
    }

    std::vector<int> source = std::vector<int>(1 << 18);
    std::vector<int> destination = std::vector<int>(1 << 18);
    std::atomic<int> reported = 0;
    Dma dma;
};

TEST_F(DmaCopy, ABlockingOneIsDoneOnReturnAndReportsNothing)
{
    DmaJob whole = job(true);
    ASSERT_TRUE(dma.kick(&whole));
    EXPECT_TRUE(destination == source);
    dma.uninit();
    EXPECT_EQ(reported, 0);
}

TEST_F(DmaCopy, EachOtherOneReportsOnce)
{
    constexpr int Parts = 256;
    std::vector<DmaJob> jobs;
    for (int part = 0; part < Parts; ++part)
        jobs.push_back(job(false, part, Parts));
    jobs.front().callback = nullptr;

    for (DmaJob &each : jobs)
        ASSERT_TRUE(dma.kick(&each));
    dma.uninit();
    EXPECT_EQ(reported, 7 * (Parts - 1));
    EXPECT_TRUE(destination == source);
}

TEST_F(DmaCopy, WhatCannotWorkIsRefused)
{
    const test::LogCapture log;
    DmaJob noSource = job(true), noDestination = job(false), negative = job(true), sound = job(true);
    noSource.source = noDestination.destination = nullptr;
    negative.size = -1;
    EXPECT_FALSE(dma.kick(&noSource));
    EXPECT_FALSE(dma.kick(&noDestination));
    EXPECT_EQ(log.count("dma:69 invalid src/dest address"), 2);
    EXPECT_FALSE(dma.kick(&negative));

    dma.uninit();
    EXPECT_FALSE(dma.kick(&sound));
    EXPECT_EQ(destination.front(), 0);
    ASSERT_TRUE(dma.init());
    EXPECT_TRUE(dma.kick(&sound));
}

} // namespace
} // namespace velmo
