/*
 * Checks the decisions about tuning an adapter without network or waiting, as the times are passed
 * in. request() notes the wanted channel, tick() gives the channel to send now or nothing, and
 * takeReply() turns the answer into a message and settles whether to try again. Until that reply
 * is in, tick() holds back further channels. Changes of the stream or its programme come in from
 * outside and may cause the last channel to be sent again.
 */
#include "livetv/adapter/adaptertuning.h"

#include <support/testing.h>

namespace velmo::test {
namespace {

using Time = AdapterTuning::Clock::time_point;
// The cases use just the distances from this point.
constexpr Time start{1h};

/// Has sent channel 7 at `start`, and got this status for it.
AdapterTuning answeredWith(int status)
{
    AdapterTuning tuning;
    tuning.request(7);
    // The request has to be handed out by tick() first, so that there is one for the reply to
    // answer.
    tuning.tick(start);
    tuning.takeReply({TuneReply::Answered, status}, start);
    return tuning;
}

TEST(AdapterTuning, EachReplyHasItsMessageAndEndsOrKeepsTheRetries)
{
    // What follows when this reply comes after a 503, which had started an alert. The text sent
    // along is shown for 201 and 203 but not for 503, and 203 is retried although it ends the
    // alert.
    const struct {
        TuneReply reply;
        QString message;
        bool alert;
        bool retries;
    } afterAnAlert[] = {
        {{TuneReply::Answered, 200, "OK"}, "", false, false},
        {{TuneReply::Answered, 201, "Not yours"}, "Not yours", false, false},
        {{TuneReply::Answered, 203, "No cable"}, "No cable", false, true},
        {{TuneReply::Answered, 503, "Alert"}, "", true, true},
        {{TuneReply::Answered, 601},
         "Requested channel missing, tuned to next available channel",
         false,
         false},
        {{TuneReply::Answered, 500}, "Failed to tune to requested channel", true, true},
        {{TuneReply::Answered, 404}, "Unknown (404) Tune Error", true, true},
        {{TuneReply::Failed}, "Tune Error", true, true},
    };
    for (const auto &each : afterAnAlert) {
        SCOPED_TRACE(each.reply.status);
        AdapterTuning tuning = answeredWith(503);
        // A retry is due once more than ten seconds have passed: not at 10 s but at 11 s, and
        // after the second reply not at 21 s but at 22 s.
        EXPECT_FALSE(tuning.tick(start + 10s));
        ASSERT_EQ(tuning.tick(start + 11s), 7);
        EXPECT_EQ(tuning.takeReply(each.reply, start + 11s), each.message);
        EXPECT_EQ(tuning.easInProgress(), each.alert);
        EXPECT_FALSE(tuning.tick(start + 21s));
        EXPECT_EQ(tuning.tick(start + 22s).has_value(), each.retries);
    }
}

TEST(AdapterTuning, TheNewestRequestWinsAndWaitsForTheReplyBefore)
{
    AdapterTuning tuning;
    tuning.request(2);
    // Replaces 2, which was never sent.
    tuning.request(3);
    EXPECT_EQ(tuning.tick(), 3);
    tuning.request(4);
    tuning.streamChanged(1);
    // 3 is still unanswered, so neither the newer request nor the new stream gets through. Any
    // reply ends that, also the one that there is no device.
    EXPECT_FALSE(tuning.tick());
    EXPECT_EQ(tuning.takeReply({TuneReply::NoDevice}), "EDTA device not registered");
    EXPECT_EQ(tuning.tick(), 4);
}

TEST(AdapterTuning, ANewStreamIsTunedToTheLastChannelAndNoStreamEndsAnAlert)
{
    AdapterTuning fresh;
    fresh.streamChanged(1);
    // Nothing was requested yet, so there is no channel to return to.
    EXPECT_FALSE(fresh.tick());

    AdapterTuning tuning = answeredWith(503);
    tuning.streamChanged(-1);
    EXPECT_FALSE(tuning.easInProgress());
    // Without a stream the retries of the 503 rest as well, however long ago it was; the next
    // stream gets channel 7 at once.
    EXPECT_FALSE(tuning.tick(start + 1min));
    tuning.streamChanged(2);
    EXPECT_EQ(tuning.tick(start + 1min), 7);
}

TEST(AdapterTuning, OnlyAProgrammeChangeThatNoTuneCausedIsLookedInto)
{
    AdapterTuning tuning = answeredWith(200);
    // 1.5 s after the reply the change still counts as the tune's own effect, 2.5 s after it no
    // longer does, and 7 is sent again.
    tuning.programChanged(start + 1500ms);
    EXPECT_FALSE(tuning.tick(start + 2s));
    tuning.programChanged(start + 2500ms);
    EXPECT_EQ(tuning.tick(start + 3s), 7);
    // Comes between sending and reply, so it is put down to that tune and leads to nothing.
    tuning.programChanged(start + 4s);
    tuning.takeReply({TuneReply::Answered, 200}, start + 5s);
    EXPECT_FALSE(tuning.tick(start + 1min));
}

} // namespace
} // namespace velmo::test
