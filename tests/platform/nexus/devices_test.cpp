/*
 * Drives the board's smaller devices through their client calls and compares what they report with
 * what was done to them. For HDMI and the microcontroller, tv commands play the outside world, an
 * Action counts the callbacks, and the status is read only once the expected count is reached. The
 * heap and DMA tests work without a Host and check bookkeeping and the state after closing.
 */
#include "television.h"

#include <nexus/dma.h>
#include <nexus/gpio.h>
#include <nexus/memory.h>
#include <nexus/microcontroller.h>
#include <nexus/platform.h>
#include <rig/action.h>
#include <rig/host.h>

#include <deque>

using namespace velmo::test;

namespace {

TEST(Hdmi, TheStatusFollowsTheSinkAndEachChangeIsAHotplug)
{
    // This has to be in the environment before the Host starts. With the sink off at first, the
    // later "hdmi on" is a real change and gives the first hotplug.
    qputenv("BOARD_SETUP", "hdmi modes 480p,720p; hdmi off");
    Action onHotplug;
    const Host host;
    const NEXUS_HdmiOutputSettings settings = {onHotplug};
    NEXUS_HdmiOutput_SetSettings(host.hdmi, &settings);

    NEXUS_HdmiOutputStatus status;
    int changes = 0;
    const auto statusAfter = [&](const char *command) {
        tv::command(command);
        // The capture raises changes once, when the lambda is made, and not at each poll. The
        // first command therefore waits for exactly 1 call, the second for 2, and an extra hotplug
        // makes the next wait fail.
        EXPECT_TRUE(waitUntil([&, wanted = ++changes] { return onHotplug.calls() == wanted; })) << command;
        return NEXUS_HdmiOutput_GetStatus(host.hdmi, &status);
    };

    statusAfter("hdmi on");
    EXPECT_TRUE(status.connected && status.rxPowered && status.hdmiDevice);
    EXPECT_TRUE(status.videoFormatSupported[NEXUS_VideoFormat_e720p]);
    EXPECT_FALSE(status.videoFormatSupported[NEXUS_VideoFormat_e1080p]);
    EXPECT_EQ(status.preferredVideoFormat, NEXUS_VideoFormat_e720p);
    statusAfter("hdmi 3d full,lr");
    EXPECT_EQ(status.hdmi3DFormatsSupported[NEXUS_VideoFormat_e720p], 0x108);
    statusAfter("hdmi audio dts");
    EXPECT_TRUE(status.audioCodecSupported[9]);
    statusAfter("hdmi standby");
    EXPECT_TRUE(status.connected && !status.rxPowered);
    statusAfter("hdmi dvi");
    EXPECT_TRUE(status.connected && !status.hdmiDevice);
    // A sink that cannot be read still causes a hotplug, which statusAfter waits for; it is the
    // status call that fails.
    EXPECT_NE(statusAfter("hdmi unreadable"), NEXUS_SUCCESS);
    EXPECT_EQ(statusAfter("hdmi off"), NEXUS_SUCCESS);
    // The 720p flag was true earlier in the same struct, so this also shows that a disconnected
    // sink's formats are cleared and not left over.
    EXPECT_FALSE(status.connected || status.videoFormatSupported[NEXUS_VideoFormat_e720p]);
}

TEST(MicroController, InterruptsWithTheKindOfRebootAndRebootsWithoutTheServer)
{
    Action onInterrupt;
    const Host host;
    EXPECT_EQ(NEXUS_I2c_Open(2, nullptr), nullptr);
    const auto i2c = NEXUS_I2c_Open(3, nullptr);
    const NEXUS_GpioSettings settings = {NEXUS_GpioMode_eInput, NEXUS_GpioInterrupt_eEdge, onInterrupt};
    const auto gpio = NEXUS_Gpio_OpenAux(0x40004, &settings);
    SetBootState(i2c, 1);
    EXPECT_EQ(tv::state("mcu.bootState").asInt(), 1);

    for (const int level : {0, 1}) {
        tv::command(QString("mcu interrupt 3 %1").arg(level));
        // Levels 0 and 1 arrive in turn, so the count is to be 1 and then 2: both directions of
        // the edge interrupt.
        ASSERT_TRUE(waitUntil([&] { return onInterrupt.calls() == level + 1; }));
        NEXUS_GpioStatus status;
        NEXUS_Gpio_GetStatus(gpio, &status);
        EXPECT_EQ(status.value, level);
        EXPECT_TRUE(status.interruptPending);
    }
    // The 3 is the number given in the interrupt command. It stays readable after the interrupts
    // until it is cleared.
    EXPECT_EQ(GetmicroPNBS(i2c), 3);
    ClearmicroPNBS(i2c);
    EXPECT_EQ(GetmicroPNBS(i2c), 0);

    NEXUS_Platform_StopServer();
    RebootHost(i2c);
    EXPECT_TRUE(readFile("/tmp/calls").contains("reboot -f"));
}

TEST(Memory, HeapsCountTheirBlocks)
{
    NEXUS_PlatformConfiguration configuration;
    NEXUS_Platform_GetConfiguration(&configuration);
    const NEXUS_MemoryAllocationSettings settings = {configuration.heap[7], 4096};
    NEXUS_MemoryStatus status;

    void *block = nullptr;
    ASSERT_EQ(NEXUS_Memory_Allocate(1000, &settings, &block), NEXUS_SUCCESS);
    EXPECT_EQ(uintptr_t(block) % 4096, 0U);
    NEXUS_Heap_GetStatus(settings.heap, &status);
    // The heap counts the 1000 bytes asked for, not the 4096 of the alignment. The sum works only
    // if nothing else is allocated from this heap.
    EXPECT_EQ(status.size - status.free, 1000U);

    // Starting from a valid pointer proves that the failed allocation itself writes null.
    void *tooMuch = block;
    EXPECT_EQ(NEXUS_Memory_Allocate(status.free + 1, &settings, &tooMuch), NEXUS_OUT_OF_MEMORY);
    EXPECT_EQ(tooMuch, nullptr);

    NEXUS_Memory_Free(block);
    // The second free of the same block must not count again, or free would end up 1000 above
    // size.
    NEXUS_Memory_Free(block);
    NEXUS_Heap_GetStatus(settings.heap, &status);
    EXPECT_EQ(status.free, status.size);
    EXPECT_EQ(status.numAllocs, 0U);
}

TEST(Dma, ClosingLetsEachQueuedJobCopyAndReportOnce)
{
    struct Copy {
        std::string source = std::string(100'000, 'x');
        std::string destination = std::string(100'000, ' ');
        NEXUS_DmaJobHandle job = nullptr;
        // The closure holds this, so a Copy must stay where it was built; the deque makes its 50
        // elements in place and is not changed afterwards. The callback destroys its own job, so
        // nothing after the loop may use job.
        Action onDone{[this] {
            NEXUS_DmaJobStatus status;
            NEXUS_DmaJob_GetStatus(job, &status);
            EXPECT_EQ(status.currentState, NEXUS_DmaJobState_eComplete);
            NEXUS_DmaJob_Destroy(job);
        }};
    };
    const auto dma = NEXUS_Dma_Open(0, nullptr);
    std::deque<Copy> copies(50);
    for (Copy &copy : copies) {
        const NEXUS_DmaJobSettings settings = {1, copy.onDone};
        const NEXUS_DmaJobBlockSettings block = {copy.source.data(), copy.destination.data(),
                                                 copy.source.size()};
        // The handle has to be stored before the job is queued, because the callback reads it and
        // may run at once.
        copy.job = NEXUS_DmaJob_Create(dma, &settings);
        EXPECT_EQ(NEXUS_DmaJob_ProcessBlocks(copy.job, &block, 1), NEXUS_DMA_QUEUED);
    }
    // This job is neither queued nor destroyed, so that closing the engine has to dispose of it.
    const auto forgotten = NEXUS_DmaJob_Create(dma, nullptr);
    // No waiting follows, so the close may return only after all 50 copies are made and reported.
    NEXUS_Dma_Close(dma);

    for (const Copy &copy : copies) {
        EXPECT_TRUE(copy.destination == copy.source);
        EXPECT_EQ(copy.onDone.calls(), 1);
    }
    NEXUS_DmaJobStatus status;
    EXPECT_NE(NEXUS_DmaJob_GetStatus(forgotten, &status), NEXUS_SUCCESS);
}

} // namespace
