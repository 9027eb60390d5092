// Changes channels from the remote and from two phones at once. Meant for the sanitizers:
//
//   tools/build --tsan zapping_test && tools/box --tree build/tsan/velmo tests/zapping_test

#include <phone/phone.h>
#include <smallair.h>
#include <television.h>

#include <QElapsedTimer>

#include <csignal>
#include <future>
#include <random>
#include <thread>

namespace velmo::test {
namespace {

// For the remote and for the phones together, which makes the five hundred of the test's name.
constexpr int changesEach = 250;

std::chrono::milliseconds pause(std::mt19937 &random)
{
    // Gives 0 to 300 ms, both ends included, so some changes follow each other at once and others
    // leave time to start playing.
    return 1ms * (random() % 301);
}

/// Null until the settings have been written.
const smallair::Channel *lastChannel()
{
    json::Value settings;
    json::Reader().parse(QString(readFile("/.velmo/settings2.json")), settings);
    for (const smallair::Channel &channel : smallair::all) {
        // Settings without a lastChannel, such as those the test writes at its start, must match
        // no id and so give null.
        if (settings.get("lastChannel").toQVariant() == channel.id)
            return &channel;
    }
    return nullptr;
}

TEST(Zapping, FiveHundredChangesEndOnAChannelThatPlays)
{
    smallair::broadcast();
    smallair::storeChannels();
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    const Server server;
    Program client({"client", "--standalone"});
    ASSERT_TRUE(client.waitForOutput("showing livetv/LivePage", 2min));
    ASSERT_TRUE(smallair::plays(smallair::red));

    // The remote presses from its own thread with its own generator, since std::mt19937 must not
    // be shared without a lock. The fixed seeds repeat the choices in every run, but not how the
    // two threads interleave.
    auto remote = std::async(std::launch::async, [] {
        std::mt19937 random(1);
        for (int change = 0; change < changesEach; ++change) {
            std::this_thread::sleep_for(pause(random));
            // Two presses in three go up, so the changes drift through the channels instead of
            // cancelling out.
            tv::press(random() % 3 ? "Up" : "Down");
        }
    });

    // The GUI thread answers the phones, so their longest wait is the interface's.
    Phone phones[2];
    std::mt19937 random(2);
    qint64 longestWait = 0;
    for (int change = 0; change < changesEach; ++change) {
        runFor(pause(random));
        QElapsedTimer wait;
        wait.start();
        const QVariant answer = phones[change % 2].call(random() % 3 ? "pressUpKey" : "pressDownKey");
        ASSERT_FALSE(answer.toString().startsWith("error")) << change;
        longestWait = std::max(longestWait, wait.elapsed());
    }
    // Waits for the last press and rethrows what the thread may have thrown, so nothing changes
    // the channel any more when the result is judged.
    remote.get();

    // Leaves the last change time to reach both the settings and the player, which are compared
    // next.
    runFor(5s);
    ASSERT_TRUE(lastChannel());
    EXPECT_TRUE(smallair::plays(*lastChannel()));
    std::cout << "the player changed its programme " << client.output().count("Video pid")
              << " times; the longest wait for the interface was " << longestWait << " ms\n";

    client.signal(SIGINT);
    EXPECT_NE(client.waitForExit(1min), -1);
    // The reports of the sanitizers carry this word in their names, so one report anywhere in the
    // output fails the test.
    EXPECT_FALSE(client.output().contains("Sanitizer"));
}

} // namespace
} // namespace velmo::test
