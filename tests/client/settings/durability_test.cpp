// Both settings files under a power cut, a full disk, a slow disk and a second thread.

#include "helpers.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"

#include <support/logcapture.h>
#include <support/program.h>

#include <QDir>
#include <QRandomGenerator>

#include <csignal>
#include <future>
#include <thread>

using namespace velmo;
using namespace velmo::test;

namespace {

struct Durability : testing::Test {
    Durability() { device.loadFromLocalFile(); }

    // Writes one text to both files, so that a single check can cover them. The saves may still be
    // under way on return.
    void changeAndSave(const QString &text)
    {
        local.setLastChannel(text);
        local.save();
        device.setDeviceName(text);
        device.save();
    }
    // Reads the files themselves, because the objects in memory already hold the new text before
    // it is stored.
    static bool filesHold(const QString &text)
    {
        return stored(localFile).get("lastChannel").asQString() == text &&
               stored(deviceFile).get("manual_name").asQString() == text;
    }

    LocalSettings local{"/.velmo"};
    DeviceSettings device{"/.velmo", {}};
};

} // namespace

TEST(PowerCut, LeavesTheOldOrTheNewState)
{
    for (int round = 0; round < 25; ++round) {
        Program churn({"/opt/velmo/tests/settingschurn"}, {"DISABLE_CONSOLE_LOG=1"});
        // At least one save must be confirmed before the kill, or there would be no number to
        // compare with.
        ASSERT_TRUE(churn.waitForOutput("saved "));
        // A random delay below 5 ms lets the kill hit a different point of a save in each round.
        std::this_thread::sleep_for(1us * QRandomGenerator::global()->bounded(5000));
        churn.signal(SIGKILL);
        ASSERT_EQ(churn.waitForExit(), 128 + SIGKILL);
        const int confirmed = churn.output().section("saved ", -1).toInt();
        // The program may have stored the next state without having had time to print it. After
        // "saved 41", both 41 and 42 are therefore right.
        const auto oldOrNew = testing::AnyOf(confirmed, confirmed + 1);

        for (const QString &path : {localFile, backupFile}) {
            const json::Value local = stored(path);
            ASSERT_THAT(local.get("service608CC").asInt(), oldOrNew);
            // Both keys must carry the same number, as a difference would mean that one file mixes
            // two states.
            ASSERT_EQ(local.get("lastChannel").asQString(), local.get("service608CC").asQString());
        }
        const json::Value device = stored(deviceFile);
        ASSERT_THAT(device.get("manual_name").asQString().toInt(), oldOrNew);
        ASSERT_EQ(device.get("location").get("postal_code"), device.get("manual_name"));
    }
    EXPECT_THAT(QDir("/.velmo").entryList({"*.bad*"}), testing::IsEmpty());
}

TEST_F(Durability, AFullDiskIsReportedAndLosesNothing)
{
    changeAndSave("old");
    // Waiting for the save to end as well keeps its signal out of the spies set up below.
    ASSERT_TRUE(waitUntil([&] { return filesHold("old") && !device.saving(); }));

    LogCapture log;
    QSignalSpy deviceSaved(&device, &DeviceSettings::settingsSaved);
    QSignalSpy announced(&device, &DeviceSettings::deviceNameChanged);
    {
        // The disk is full only while this object lives, so the end of the block frees it for the
        // second attempt.
        const auto full = fillDisk("/.velmo");
        changeAndSave("new");
        // Each of the two files has to report its own failure.
        ASSERT_TRUE(waitUntil([&] { return log.count("failed to save settings") == 2; }));
    }
    EXPECT_EQ(deviceSaved.value(0), QVariantList{false});
    EXPECT_TRUE(filesHold("old"));
    EXPECT_EQ(readFile(backupFile), readFile(localFile));
    // The new name is announced although it could not be stored.
    EXPECT_EQ(announced.size(), 1);

    // No setter is called again: the failed values are still held in memory, and a plain save must
    // write them.
    local.save();
    device.save();
    EXPECT_TRUE(waitUntil([] { return filesHold("new"); }));
}

TEST_F(Durability, SavingLeavesTheDiskToAWorkerAndTheLastSaveWins)
{
    // While this object exists the worker stands still, as if the disk did not answer.
    std::optional<Worker::Pause> slowDisk(std::in_place);

    changeAndSave("first");
    // Running the event loop gives both saves the chance to start. If one wrote on this thread,
    // its file would exist by the check below.
    runFor(150ms);
    changeAndSave("second");
    runFor(150ms);
    EXPECT_FALSE(QFile::exists(localFile) || QFile::exists(deviceFile));

    slowDisk.reset();
    EXPECT_TRUE(waitUntil([] { return filesHold("second"); }));
}

TEST_F(Durability, WaitingForTheSaveNeedsNoEventLoop)
{
    changeAndSave("first");
    changeAndSave("second");
    // Nothing runs the event loop between the saves and the check, so the waits themselves have to
    // bring the second text to the disk.
    local.waitForSave();
    device.waitForSave();
    EXPECT_TRUE(filesHold("second"));
}

TEST_F(Durability, TwoThreadsChangeAndSaveAtOnce)
{
    std::atomic<int> guiRounds{0};
    auto liveTv = std::async(std::launch::async, [&] {
        // Both conditions keep the threads overlapping: at least 300 rounds here, and more until
        // the main thread has done 20.
        for (int i = 0; i < 300 || guiRounds < 20; ++i) {
            device.set("channels",
                       QVariantList{QVariantMap{{"virtual_channel_id", "7.1"}, {"frequency", i}}});
            changeAndSave(local.serverHost() + device.timezone() + QString::number(i));
            std::this_thread::sleep_for(1ms);
        }
        // The main thread does not touch these two texts, so "last" must be what the files hold in
        // the end.
        changeAndSave("last");
    });
    ASSERT_TRUE(waitUntil([&] {
        local.setService608CC(++guiRounds);
        // Only three characters are taken over, because the other thread builds its next text from
        // this one, which would otherwise grow with each round.
        local.setServerHost(local.getLastChannel().right(3));
        local.save();
        device.setScreenSaverIdleTime(guiRounds);
        device.setVirtualChannelIsFiltered("7.1", true);
        // Loading in between must not bring back older values from the file. The last check
        // confirms this with the idle time of the final round.
        device.load(false);
        return liveTv.wait_for(0s) == std::future_status::ready;
    }));

    EXPECT_TRUE(waitUntil(
        [&] { return filesHold("last") && stored(localFile).get("service608CC").asInt() == guiRounds; }));
    EXPECT_EQ(device.screenSaverIdleTime(), guiRounds);
}
