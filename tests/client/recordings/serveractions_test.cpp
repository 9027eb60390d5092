/*
 * Drives live TV with the messages and replies a server would send, and checks the tuners and the
 * posts that result. Settings with three channels are written and loaded first, and the setup
 * waits until tuner 0 is on 4.1 and tuner 1 on 4.2. From there, socket messages tune, plan and
 * cancel, and a status reply restores the tuners. Tuning takes its time, so channels are waited
 * for, whereas recording requests are checked at once.
 */
#include "maker.h"

#include "livetv/livetv.h"
#include "livetv/livetvactions.h"
#include "livetv/tuner/tvtuner.h"
#include "maker/servercomm.h"
#include "maker/serverws.h"
#include "settings/devicesettings.h"

#include <basekit/wallclock.h>
#include <support/logcapture.h>
#include <television.h>

namespace velmo::test {
namespace {

/// A box on 4.1, the first of three channels. They have no names, which keeps the guide collector off
/// tuner 1.
class ServerActions : public testing::Test {
protected:
    ServerActions()
    {
        QVariantList channels;
        for (const int minor : {1, 2, 3}) {
            channels << QVariantMap{{"virtual_channel_id", "4." + QString::number(minor)},
                                    {"frequency", "189000000"},
                                    {"program_id", minor}};
        }
        const QVariantMap settings{{"livetv", QVariantMap{{"modulation", "8VSB"}}}, {"channels", channels}};
        writeFile("/.velmo/devicesettings.json", json::FastWriter().write(QVariant(settings)).toUtf8());
        client().deviceSettings()->loadFromLocalFile();
        // Without this wait the request below could be handed over before the client has settled
        // on its first channel.
        EXPECT_TRUE(waitUntil([this] { return tv.getPlayingTuner() && tv.getVirtualChannel(0) == "4.1"; }));

        // Older requests are carried out last, so those of the start must be out of the way.
        TuneRequest discarding{"4.2", 1};
        // Clearing the flag lets this request drop those still queued, which could otherwise
        // retune a tuner in the middle of a test.
        discarding.keepQueue = false;
        tv.pushTunerRequest(discarding);
        EXPECT_TRUE(tunersComeTo("4.1 4.2"));
    }

    // Both channels are compared as one text, tuner 0 first, so they have to be right at the same
    // moment.
    bool tunersComeTo(const QString &channels)
    {
        return waitUntil([&] { return tv.getVirtualChannel(0) + " " + tv.getVirtualChannel(1) == channels; });
    }

    Server server;
    Maker maker;
    LiveTV &tv = *client().liveTV();
    ServerWS &push = *client().serverWebSocket();
};

TEST_F(ServerActions, TheEndOfARecordingIsPosted)
{
    // With a time, the recording's own address gets the new end, its id encoded as one path
    // segment. With 0, the id goes into the body of a post to "delete" instead.
    emit tv.reportEndRecording("a/b", 1900000000);
    EXPECT_EQ(maker.nextReport(), R"(a%2Fb {"end":"now"})");
    const LogCapture log;
    emit tv.reportEndRecording("c", 0);
    EXPECT_EQ(maker.nextReport(), R"(delete {"recording_ids":"c"})");
    EXPECT_TRUE(waitUntil([&] { return log.contains("Error posting to server for url:"); }));
}

TEST_F(ServerActions, AMessageTunesATunerWithoutShowingIt)
{
    // The first two messages must do nothing: one is broken JSON, the other has an unknown action.
    // Had the second been obeyed, tuner 0 would be on 4.2 and the wait below would fail.
    emit push.livetvMessage("tune", "{");
    emit push.livetvMessage("other", R"({"tuner": "0", "virtual_channel_id": "4.2"})");
    emit push.livetvMessage("tune", R"({"tuner": "1", "virtual_channel_id": "4.3", "show_on_tv": true})");
    EXPECT_TRUE(tunersComeTo("4.1 4.3"));
    // Tuner 1 changes channel without becoming the one on screen, even though the message asks for
    // "show_on_tv".
    EXPECT_NE(tv.getPlayingTuner(), tv.getTuner(1));
}

TEST_F(ServerActions, OnlyARecordingThatCanBeMadeReachesItsTuner)
{
    const qint64 now = WallClock::secsSinceEpoch();
    // Gives the tuner whose request for this id ends in the future, or -1 if neither has one.
    const auto holder = [&](const QString &id) {
        for (const int tuner : {0, 1}) {
            if (tv.getTuner(tuner)->getRecordRequest(id).end > WallClock::secsSinceEpoch())
                return tuner;
        }
        return -1;
    };
    // Start and end are seconds from now. Refused are an end before the start, a time that is over
    // and a tuner number beyond 0 and 1. A recording that should have begun ten minutes ago is
    // still accepted.
    const struct {
        QString id;
        int tuner, start, end, holder;
    } cases[] = {
        {"backwards", 0, 900, 600, -1}, {"over", 0, -900, -600, -1}, {"adapter", 2, 600, 900, -1},
        {"future", 0, 600, 900, 0},     {"begun", 1, -600, 900, 1},
    };
    for (const auto &request : cases) {
        emit push.recordingMessage(
            "recordings:record",
            QString(
                R"({"recording_id": "%1", "tuner": "%2", "virtual_channel_id": "4.2", "start": "%3", "end": "%4"})")
                .arg(request.id)
                .arg(request.tuner)
                .arg(now + request.start)
                .arg(now + request.end));
        EXPECT_EQ(holder(request.id), request.holder) << qPrintable(request.id);
    }
    // A recording still to come is cancelled and one already running is stopped. Either way its
    // tuner must give up the request.
    emit push.recordingMessage("recordings:cancel", R"({"recording_id": "future"})");
    emit push.recordingMessage("recordings:stop", R"({"recording_id": "begun"})");
    EXPECT_EQ(holder("future"), -1);
    EXPECT_EQ(holder("begun"), -1);
}

TEST_F(ServerActions, TheTunersStatusRestoresTheTunersOrElseTheLastChannel)
{
    LiveTvActions actions(&tv);
    const auto receive = [&](const QByteArray &body) {
        maker.answer("/status", {200, body});
        maker.redirect("/", "/status");
        actions.awaitTunersStatus(client().serverCommAgent()->get(maker.url(), false));
    };
    // Each tuner gets its channel back, and tuner 1 goes on screen because its "watched_at" is the
    // later one.
    receive(
        R"({"0": {"watched_at": 1, "virtual_channel_id": "4.2"}, "1": {"watched_at": 2, "virtual_channel_id": "4.3"}})");
    EXPECT_TRUE(tunersComeTo("4.2 4.3"));
    EXPECT_TRUE(waitUntil([this] { return tv.getPlayingTuner() == tv.getTuner(1); }));

    // The client stores the last channel itself after the switch. Setting 4.1 before that has
    // happened would let 4.3 overwrite it.
    EXPECT_TRUE(waitUntil([] { return client().localSettings()->getLastChannel() == "4.3"; }));
    client().localSettings()->setLastChannel("4.1");
    // An empty status has no tuners to restore, so both fall back to the last channel, 4.1.
    receive("[]");
    EXPECT_TRUE(tunersComeTo("4.1 4.1"));

    // The entry 5 is no object and must not keep tuner 0 from getting its recording back. The end
    // lies above 2147483647, so a signed 32-bit number could not hold it.
    receive(
        R"({"0": {"virtual_channel_id": "4.2", "recording_id": "r", "should_be_until": 4000000000}, "1": 5})");
    EXPECT_TRUE(waitUntil([this] { return tv.getTuner(0)->getRecordRequest("r").end == 4000000000; }));
}

} // namespace
} // namespace velmo::test
