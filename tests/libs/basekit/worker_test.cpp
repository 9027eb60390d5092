#include <basekit/wallclock.h>
#include <basekit/worker.h>
#include <support/testing.h>

#include <QCoreApplication>

#include <future>

namespace velmo::test {
namespace {

using namespace std::chrono_literals;

TEST(Worker, ResultsComeBackInOrderOnTheOwnersThread)
{
    const auto owner = std::this_thread::get_id();
    std::vector<int> results;
    Worker worker;
    for (int i = 0; i < 3; ++i) {
        worker.run([=] { return std::this_thread::get_id() == owner ? -1 : i; },
                   [&](int result) { results.push_back(std::this_thread::get_id() == owner ? result : -2); });
    }
    ASSERT_TRUE(waitUntil([&] { return results.size() == 3; }));
    EXPECT_EQ(results, (std::vector{0, 1, 2}));
}

TEST(Worker, NewerWorkTakesThePlaceOfWhatWaitsUnderItsName)
{
    std::promise<void> gate;
    std::string done;
    Worker worker;
    worker.run([&] { gate.get_future().wait(); });
    worker.runNewest("a", [&] { done += '1'; });
    worker.runNewest("b", [&] { done += '2'; });
    worker.runNewest("a", [&] { done += '3'; });
    EXPECT_FALSE(Worker::waitUntilAllIdle(10ms));
    gate.set_value();
    worker.waitUntilIdle();
    EXPECT_EQ(done, "23");
}

TEST(Worker, ItsEndFinishesTheWorkAndDropsTheResults)
{
    int worked = 0;
    {
        Worker worker;
        for (int i = 0; i < 100; ++i)
            worker.run([&] { return ++worked; }, [](int) { FAIL(); });
    }
    QCoreApplication::processEvents();
    EXPECT_EQ(worked, 100);
}

TEST(WallClock, AReplacementRunsOnAndCanBeSetButNotByAStationAfterAServer)
{
    int jumps = 0;
    QObject listener;
    QObject::connect(WallClock::instance(), &WallClock::jumped, &listener, [&] { ++jumps; });

    WallClock::replace(QDateTime::fromSecsSinceEpoch(1000));
    EXPECT_TRUE(waitUntil([] { return WallClock::msecsSinceEpoch() > 1000'020; }));
    EXPECT_LT(WallClock::secsSinceEpoch(), 1100);
    const std::tuple<WallClock::Source, int, int> settings[] = {{WallClock::Source::Station, 5000, 5000},
                                                                {WallClock::Source::Station, 6000, 6000},
                                                                {WallClock::Source::Server, 7000, 7000},
                                                                {WallClock::Source::Station, 8000, 7000},
                                                                {WallClock::Source::Server, 9000, 9000}};
    for (const auto &[source, time, inForce] : settings) {
        EXPECT_EQ(WallClock::set(QDateTime::fromSecsSinceEpoch(time), source), time == inForce);
        EXPECT_NEAR(WallClock::secsSinceEpoch(), inForce, 100);
    }
    WallClock::restore();
    EXPECT_NEAR(WallClock::secsSinceEpoch(), QDateTime::currentSecsSinceEpoch(), 100);
    EXPECT_EQ(jumps, 6);
}

} // namespace
} // namespace velmo::test
