/*
 * Runs the board and its clients in separate processes and checks what survives when one of them
 * is killed, stopped or sends nonsense. A Peer starts the second program in a given role, and
 * signals end or freeze it while this process acts as host or client. The last tests go below the
 * client calls and talk to the board through its own connections. A host that has been killed must
 * have exited before another one is started.
 */
#include "core/sharedmemory.h"
#include "link/connection.h"
#include "link/protocol.h"
#include "television.h"

#include <nexus/inputclient.h>
#include <nexus/platform.h>
#include <rig/action.h>
#include <rig/canvas.h>
#include <rig/host.h>
#include <support/descriptorshortage.h>

#include <csignal>
#include <ctime>
#include <random>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>

using namespace velmo;
using namespace velmo::test;

namespace {

constexpr uint32_t green = 0xFF00FF00, blue = 0xFF0000FF;

struct Peer : Program {
    // The role prints "ready" only after its setup, so when the constructor returns the board is
    // up or the painter's plane has been handed over.
    explicit Peer(const QString &role) : Program({"/opt/velmo/tests/nexus_peer", role})
    {
        EXPECT_TRUE(waitForOutput("ready"));
    }
};

TEST(Processes, NothingCanBeJoinedWithoutABoard)
{
    EXPECT_NE(NEXUS_Platform_AuthenticatedJoin(nullptr), NEXUS_SUCCESS);
    EXPECT_EQ(NEXUS_SurfaceClient_Acquire(0), nullptr);
    EXPECT_EQ(NEXUS_InputClient_Acquire(0), nullptr);
    EXPECT_EQ(NEXUS_Display_Open(0, nullptr), nullptr);
    EXPECT_EQ(run({"tvctl", "state"}).status, 1);
}

TEST(Processes, OnlyOneHostsTheBoardUntilItDies)
{
    Peer first("host");
    EXPECT_NE(NEXUS_Platform_Init(nullptr), NEXUS_SUCCESS);
    EXPECT_EQ(NEXUS_Platform_AuthenticatedJoin(nullptr), NEXUS_SUCCESS);

    // SIGKILL gives the host no chance to clean up. The first start below must cope with what it
    // left behind, the second follows a Host that ended normally.
    first.signal(SIGKILL);
    first.waitForExit();
    for (int start = 0; start < 2; ++start) {
        const Host host;
        EXPECT_EQ(tv::state("mode").asQString(), "720p");
    }
}

TEST(Processes, TheBoardRestsWhileThereAreNoDescriptors)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs descriptors itself";
#endif
    const Host host;
    // The socket is created before the shortage, as none could be had afterwards. The connection
    // then waits for a board that has no descriptor left to accept it.
    const int early = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0);
    const DescriptorShortage shortage;
    const sockaddr_un board{AF_UNIX, "/run/nexus.socket"};
    ASSERT_EQ(connect(early, reinterpret_cast<const sockaddr *>(&board), sizeof board), 0);
    EXPECT_TRUE(waitUntil([] {
        const clock_t before = clock();
        std::this_thread::sleep_for(100ms);
        // clock() counts the processor time of the whole process, the board included. Less than 10
        // ms within 100 ms means that it rests; retrying without a pause would use up far more.
        return clock() - before < CLOCKS_PER_SEC / 100;
    }));
    close(early);
}

TEST(Processes, AKilledClientsPlaneGoesDarkAndIsFreeAgain)
{
    const Host host;
    const Canvas browser(1);
    browser.show({0, 0, 10, 10}, blue);
    for (int life = 0; life < 2; ++life) {
        Peer painter("painter");
        EXPECT_TRUE(tv::waitForPixel(20, 20, QColor(green)));
        // Plane 0 belongs to the painter as long as it lives. The second round then shows that its
        // death freed the plane.
        EXPECT_EQ(NEXUS_SurfaceClient_Acquire(0), nullptr);

        painter.signal(SIGKILL);
        EXPECT_TRUE(tv::waitForPixel(20, 20, Qt::black));
        EXPECT_EQ(tv::pixel(5, 5), QColor(blue));
    }
}

TEST(Processes, WhatIsReleasedCanBeAcquiredAtOnce)
{
    const Host host;
    for (int round = 0; round < 200; ++round) {
        const auto client = NEXUS_SurfaceClient_Acquire(0);
        // There is no pause between rounds, so a release must have taken full effect by the time
        // it returns.
        ASSERT_NE(client, nullptr);
        NEXUS_SurfaceClient_Clear(client);
        NEXUS_SurfaceClient_Release(client);
    }
    EXPECT_EQ(NEXUS_SurfaceClient_Acquire(2), nullptr);
}

TEST(Processes, AStoppedClientHoldsUpNobody)
{
    const Host host;
    Peer painter("painter");
    painter.signal(SIGSTOP);
    for (int change = 0; change < 600; ++change) // each is a notice, more than its socket holds
        host.changeCompositor([&](auto &settings) {
            // The setting alternates between rounds so that each one is a real change. The last
            // round, 599, leaves 3D off.
            settings.display[0].display3DSettings = {change % 2 == 0, NEXUS_VideoOrientation_e3D_OverUnder};
        });
    // The stopped painter still covers the screen with green, and its plane lies over the
    // browser's.
    host.changePlane(0, [](auto &settings) { settings.visible = false; });
    const Canvas browser(1);
    browser.show(browser.all, blue);
    EXPECT_TRUE(tv::waitForPixel(5, 5, QColor(blue)));
}

TEST(Processes, ClientsOutliveAKilledHostAndJoinTheNext)
{
    Action onChange, onFrame, onCode;
    Peer first("host");
    const Canvas canvas(0);
    canvas.setSettings({{}, onChange, onFrame});
    const auto input = NEXUS_InputClient_Acquire(0);
    const NEXUS_InputClientSettings settings = {0xFFFFFFFF, onCode};
    NEXUS_InputClient_SetSettings(input, &settings);

    first.signal(SIGKILL);
    first.waitForExit();
    EXPECT_EQ(canvas.show(canvas.all, blue), NEXUS_NOT_AVAILABLE);

    Peer second("host");
    // Nothing is painted again after the failed show: the client has to join the new host by
    // itself and bring along the surface it already had.
    EXPECT_TRUE(tv::waitForPixel(5, 5, QColor(blue)));
    EXPECT_TRUE(waitUntil(
        [&, before = onFrame.calls()] { return onFrame.calls() > before + 1 && onChange.calls(); }));
    // A key pressed before the input client has rejoined might not reach it.
    ASSERT_TRUE(tv::waitForState("input.clients.0.held", true));
    tv::press("Up");
    EXPECT_TRUE(waitUntil([&] { return onCode.calls() == 1; }));

    second.signal(SIGKILL);
    second.waitForExit();
    // Released while no board is running, which must neither hang nor crash.
    NEXUS_InputClient_Release(input);
}

TEST(Processes, TheWatchdogEndsAHostThatStopsFeedingIt)
{
    // The peer feeds its timer for 110 rounds of 20 ms, at least 2.2 seconds, before it reports
    // ready. Getting past this line shows that feeding outlasts the 2 second limit; after that it
    // stops.
    Peer host("watchdog");
    EXPECT_EQ(host.waitForExit(), 70);
    EXPECT_THAT(host.output().toStdString(), testing::HasSubstr("watchdog ran out"));
}

TEST(Processes, TheBoardRefusesMemoryThatCouldFailIt)
{
    using namespace nexus;
    const Host host;
    const auto connection = Connection::open(surfaces::service, 0);
    const auto isTaken = [&](surfaces::SetSurface size, int descriptor) {
        return connection->call({size, descriptor}).value().as<surfaces::Taken>().has_value();
    };
    const auto sealed = SharedMemory::create("test", 100 * 100 * 4);
    // It has the right size but no seals, so its owner could shrink it later, and the board would
    // fault on reading pages that are gone.
    const FileDescriptor unsealed(memfd_create("test", 0));
    ASSERT_EQ(ftruncate(unsealed.get(), sealed->size()), 0);

    EXPECT_TRUE(isTaken({100, 100}, sealed->descriptor()));
    // One row more needs 100 * 101 * 4 = 40400 bytes, but the memory has 40000.
    EXPECT_FALSE(isTaken({100, 101}, sealed->descriptor()));
    // 65536 * 65536 is 2^32, which wraps to 0 in 32 bits; a size check done that way would let it
    // pass.
    EXPECT_FALSE(isTaken({65536, 65536}, sealed->descriptor()));
    EXPECT_FALSE(isTaken({100, 100}, unsealed.get()));
    EXPECT_FALSE(isTaken({100, 100}, -1));
}

TEST(Processes, TheBoardSurvivesRandomMessages)
{
    using namespace nexus;
    const Host host;
    std::mt19937 random(1);
    const auto noise = [&] {
        // The sizes of real messages are among these, so that some noise gets past a length check.
        // About a third of the bytes are zero, which makes small, plausible numbers more likely.
        const size_t sizes[] = {0, 1, 3, 4, 8, sizeof(Hello), sizeof(surfaces::Update)};
        std::string bytes(sizes[random() % std::size(sizes)], 0);
        for (char &byte : bytes)
            byte = char(random() % 3 ? random() : 0);
        return Message(random() % 4, bytes);
    };

    const auto memory = SharedMemory::create("test", 300 * 200 * 4);
    for (const char *service : {surfaces::service, input::service, console::service}) {
        const auto connection = Connection::open(service, 0);
        // A valid surface is offered first, so that random messages to the surface service can
        // also reach the code that works on one.
        connection->call({surfaces::SetSurface{300, 200}, memory->descriptor()});
        for (int i = 0; i < 300; ++i) {
            // A reply of some kind must come to each message, so noise may not cost an established
            // connection. The line after it sends noise as the very first message of a new
            // connection.
            ASSERT_TRUE(connection->call(noise())) << service;
            Socket::connectToBoard().send(noise());
        }
    }
    EXPECT_EQ(Connection::open("no such service", 0), nullptr);
    // An ordinary query at the end shows that the board still runs and that its mode is unchanged.
    EXPECT_EQ(tv::state("mode").asQString(), "720p");
}

} // namespace
