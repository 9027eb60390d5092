/*
 * Follows key codes from the television's remote, or from the input router, to an input client.
 * The fixture's callback empties the client's queue into a list under a mutex, and tests wait in
 * codesUpTo for a final code before judging all that came. Since codes arrive in order, that last
 * code also proves that nothing unwanted came before it. One test leaves the client aside and
 * reads the infrared receiver directly.
 */
#include "television.h"

#include <nexus/inputclient.h>
#include <rig/action.h>
#include <rig/host.h>

#include <mutex>

using namespace velmo::test;
using testing::ElementsAre;

namespace {

/// A code and whether it is a repeat.
using Code = std::pair<uint32_t, bool>;

struct Input : testing::Test {
    void listen(uint32_t filterMask = 0xFFFFFFFF)
    {
        const NEXUS_InputClientSettings settings = {filterMask, onCode};
        NEXUS_InputClient_SetSettings(client, &settings);
    }

    // Runs as the callback and takes codes one at a time until the call fails or returns none,
    // because one callback may stand for several codes.
    void drain()
    {
        NEXUS_InputRouterCode code;
        for (unsigned count = 0; NEXUS_InputClient_GetCodes(client, &code, 1, &count) == 0 && count;) {
            const std::lock_guard lock(mutex);
            received.emplace_back(code.code, code.repeat);
        }
    }

    /// All that came, once this one has.
    std::vector<Code> codesUpTo(Code last)
    {
        // The list is copied under the lock at each poll. If the code does not come in time, a
        // failure is recorded and the caller still gets what there was, so callers must not count
        // on the code being in it.
        std::vector<Code> codes;
        EXPECT_TRUE(waitUntil([&] {
            const std::lock_guard lock(mutex);
            codes = received;
            return std::count(codes.begin(), codes.end(), last) > 0;
        }));
        return codes;
    }

    void send(uint32_t value, NEXUS_InputRouterDevice device, unsigned group)
    {
        const NEXUS_InputRouterCode code = {group, device, 0, value};
        NEXUS_InputRouter_SendCode(host.router, &code);
    }

    // Guards received, which the callback fills while a test reads it. The order of these members
    // matters: onCode and all it writes to precede host, so they are still there while the host is
    // taken down.
    std::mutex mutex;
    std::vector<Code> received;
    Action onCode{[this] { drain(); }};
    Host host;
    NEXUS_InputClientHandle client = NEXUS_InputClient_Acquire(0);
};

TEST_F(Input, EachPressFlipsTheToggleBit)
{
    listen();
    tv::press("Up up Select F1");
    tv::command("ir 0x1234 repeat");
    // The first three differ in 0x8000, which is clear, set and clear again: 0x041e, 0x841e,
    // 0x0422. The raw code passes unchanged.
    EXPECT_THAT(codesUpTo({0x1234, true}),
                ElementsAre(Code(0x800f041e, false), Code(0x800f841e, false), Code(0x800f0422, false),
                            Code(0x2590f6c9, false), Code(0x1234, true)));
    EXPECT_EQ(tv::state("input.codesSent").asInt(), 5);
    // Index 1 is the second code sent, so the list begins with the oldest.
    EXPECT_EQ(tv::state("input.lastCodes.1.code").asQString(), "0x800f841e");
}

TEST_F(Input, AHeldKeyRepeatsUntilItsTimeIsUpOrAnotherIsPressed)
{
    listen();
    tv::hold("Down", 60s);
    EXPECT_EQ(codesUpTo({0x800f041f, true}).front(), Code(0x800f041f, false));

    tv::hold("Left", 200ms);
    // Longer than the 200 ms hold, so repeats that failed to stop would exceed the three allowed
    // below.
    runFor(500ms);
    tv::command("ir 1");
    const std::vector<Code> codes = codesUpTo({1, false});
    const auto left = std::find(codes.begin(), codes.end(), Code(0x800f8420, false));
    ASSERT_NE(left, codes.end());
    // The range leaves out the first press of Left and the closing code 1. A late repeat of Down
    // in between would fail the test.
    EXPECT_THAT(std::vector<Code>(left + 1, codes.end() - 1),
                testing::AllOf(testing::Each(Code(0x800f8420, true)), testing::SizeIs(testing::Le(3))));
}

TEST_F(Input, CodesThatCameBeforeTheCallbackAreReported)
{
    tv::press("Home");
    ASSERT_TRUE(tv::waitForState("input.codesSent", 1));
    runFor(50ms);
    listen();
    EXPECT_THAT(codesUpTo({0x800f040d, false}), testing::SizeIs(1));
}

TEST_F(Input, GroupsAndDeviceTypesFilter)
{
    // The groups are a bit mask: 2 is 1 << 1 and admits group 1 only. Of the codes below, the
    // first has the wrong group, the second the wrong device, and the third passes both filters.
    const NEXUS_InputRouterClientSettings groupOne = {2};
    NEXUS_InputRouter_SetClientSettings(host.routerClient, &groupOne);
    listen(1 << NEXUS_InputRouterDevice_eIrInput);

    send(1, NEXUS_InputRouterDevice_eIrInput, 0);
    send(2, NEXUS_InputRouterDevice_eMouse, 1);
    send(3, NEXUS_InputRouterDevice_eIrInput, 1);
    EXPECT_THAT(codesUpTo({3, false}), testing::SizeIs(1));
    EXPECT_EQ(NEXUS_InputClient_Acquire(0), nullptr);
}

TEST_F(Input, TheReceiverReportsWhatItLost)
{
    NEXUS_StopCallbacks(host.infrared);
    tv::press(QString("Up ").repeated(300));

    NEXUS_IrInputEvent events[300];
    size_t count = 0;
    bool overflow = false;
    // There is room for all 300 events, so the limit of 256 is the receiver's own and 44 were
    // lost. Reading also resets the overflow flag, as the second call shows.
    NEXUS_IrInput_GetEvents(host.infrared, events, std::size(events), &count, &overflow);
    EXPECT_EQ(count, 256U);
    EXPECT_TRUE(overflow);
    NEXUS_IrInput_GetEvents(host.infrared, events, std::size(events), &count, &overflow);
    EXPECT_EQ(count, 0U);
    EXPECT_FALSE(overflow);
}

} // namespace
