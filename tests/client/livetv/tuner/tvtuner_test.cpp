/*
 * Tests a tuner without hardware: how it behaves when its service fails or is the null one, how
 * services get default names, and how it steps through recordings. The recording tests set the
 * wall clock by hand and call the tuner's check themselves, so minutes pass at once and each
 * report belongs to a known second.
 */
#include <sections.h>
#include <tuners.h>

#include <basekit/wallclock.h>
#include <support/logcapture.h>
#include <support/testing.h>

using namespace velmo;
using namespace velmo::test;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST(Tuner, WhoseServiceFailsAnswersNothing)
{
    // After a failed init() each call must still return, with a value that means nothing: -1, 0 or
    // false.
    struct Broken : NotingService {
        bool init() override { return false; }
    };
    const FakeTunerHost host;
    TVTuner tuner(host, std::make_unique<Broken>());
    EXPECT_EQ(tuner.type(), TVTuner::TypeUnknown);
    EXPECT_EQ(tuner.getID(), -1);
    EXPECT_EQ(tuner.getParseband(), -1);
    EXPECT_FALSE(tuner.start());
    tuner.tune(57'000'000);
    EXPECT_EQ(tuner.frequency(), 0u);
    EXPECT_FALSE(tuner.waitForLock());
    EXPECT_FALSE(tuner.scan({}));
}

TEST(Tuner, OnTheNullServiceStartsButNeverLocks)
{
    const LogCapture log;
    const FakeTunerHost host;
    TVTuner tuner(host, std::make_unique<TVTunerServiceNull>(0));
    EXPECT_EQ(tuner.type(), TVTuner::TypeATSC);
    EXPECT_TRUE(tuner.start());
    // A start succeeds without any signal, but a scan needs a lock and is refused.
    EXPECT_FALSE(tuner.scan({}));
    EXPECT_TRUE(log.contains("tuner 0 is not locked"));
}

TEST(TunerService, TheNullOneHasProgrammesOfItsOwn)
{
    NotingService service;
    service.resetTransponder(605'000'000);
    EXPECT_TRUE(service.scan({}));
    service.removeService(0);
    QStringList ids;
    for (const Service &each : service.transponder().services)
        ids << each.virtualChannelId;
    // The order is part of the expectation: after the removal 47.3 stands before 47.2.
    EXPECT_THAT(ids, ElementsAre("47.3", "47.2"));
}

TEST(TunerService, DefaultNamesStartOverAfter4096)
{
    NotingService service;
    Service named;
    // Runs until initService() returns false, at which point the name is service-4096. The next
    // call begins at 0 again.
    while (service.initService(named)) {
    }
    EXPECT_EQ(named.name, "service-4096");
    service.initService(named);
    EXPECT_EQ(named.name, "service-0");
}

class Recordings : public testing::Test {
protected:
    // The tests give all times as seconds before or after this moment.
    static constexpr uint noon = 1'900'000'000;

    Recordings()
    {
        WallClock::replace(QDateTime::fromSecsSinceEpoch(noon));
        QObject::connect(&tuner, &TVTuner::recordStateChanged, [this](int, const QString &id, int state) {
            // Looks the request up while the signal is being delivered. The channel number in the
            // text thus shows that the tuner still knows the recording, even when it reports the
            // end.
            reports << QString("%1 %2 %3").arg(id, tuner.getRecordRequest(id).virtualChannelId).arg(state);
        });
    }

    void request(const QString &id, int start, int end, int tunerId = 0)
    {
        tuner.setRecordRequest({id, "7.1", tunerId, noon + start, noon + end});
    }

    /// What the tuner's check reports so many seconds after noon.
    QStringList checkAt(int seconds)
    {
        WallClock::replace(QDateTime::fromSecsSinceEpoch(noon + seconds));
        QMetaObject::invokeMethod(&tuner, "scanRecordings");
        // Hands over the reports and empties the list, so each check shows only its own.
        return std::exchange(reports, {});
    }

    // Declared before the tuner, which is constructed with it, and so destroyed after it.
    FakeTunerHost host;
    TVTuner tuner{host, std::make_unique<TVTunerServiceNull>(0)};
    QStringList reports;
};

TEST_F(Recordings, EachStepIsReportedOnce)
{
    // Lasts from 100 to 200. State 0 is reported by second 70, thirty before the start, but not
    // yet at 60. The check at 101 begins the recording and the next one reports state 1.
    request("news", 100, 200);
    EXPECT_THAT(checkAt(60), IsEmpty());
    EXPECT_THAT(checkAt(70), ElementsAre("news 7.1 0"));
    EXPECT_THAT(checkAt(80), IsEmpty());
    EXPECT_FALSE(tuner.recording());

    EXPECT_THAT(checkAt(101), IsEmpty());
    EXPECT_TRUE(tuner.recording());
    EXPECT_EQ(tuner.currentRequest().recordId, "news");
    EXPECT_EQ(tuner.futureRequest().recordId, "");
    EXPECT_THAT(checkAt(102), ElementsAre("news 7.1 1"));
    EXPECT_THAT(checkAt(150), IsEmpty());

    // While the host is scanning, the end is held back; state 2 follows at the first check after
    // that.
    host.scanning = true;
    EXPECT_THAT(checkAt(201), IsEmpty());
    host.scanning = false;
    EXPECT_THAT(checkAt(202), ElementsAre("news 7.1 2"));
    EXPECT_FALSE(tuner.recording());
    EXPECT_THAT(checkAt(203), IsEmpty());
}

TEST_F(Recordings, RefusedAndCancelledOnes)
{
    // One is meant for tuner 1 while this is tuner 0, the other ends at this very second; neither
    // may be taken.
    request("other tuner", 100, 200, 1);
    request("over", -100, 0);
    EXPECT_EQ(tuner.currentRequest().recordId + tuner.futureRequest().recordId, "");

    request("running", -1, 1000);
    request("later", 500, 1000);
    // Here the tuner has to run the check itself, without the call in checkAt().
    tuner.start();
    ASSERT_TRUE(waitUntil([&] { return reports == QStringList{"running 7.1 1"}; }));
    reports.clear();
    tuner.cancelRecording("running");
    tuner.cancelRecording("later");
    // The cancelled recording ends at the next check, long before second 1000. The one that had
    // not begun disappears without a report, even ten seconds before its start.
    EXPECT_THAT(checkAt(100), ElementsAre("running 7.1 2"));
    EXPECT_THAT(checkAt(490), IsEmpty());
    EXPECT_EQ(tuner.getRecordRequest("later").recordId, "");
}

} // namespace
