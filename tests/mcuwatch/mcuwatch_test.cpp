/*
 * Runs mcuwatch against the server and feeds it micro-P interrupts through tv::command, then
 * judges it by what it leaves behind: its exit status, the cause in last_reboot and the calls
 * noted in /tmp/calls. Each test waits for the "Waiting" line before it sends an interrupt, since
 * only then is mcuwatch listening. The other cases take away the file, the running server or the
 * server altogether.
 */
#include <television.h>

#include <QDir>

namespace velmo::test {
namespace {

const QString CauseFile = "/.velmo/last_reboot";

// The number serves twice, as the interrupt that is sent and as the argument expected for
// bootmode, while the cause in the file is numbered differently: Recovery sends 2, expects
// "bootmode -u 2" and finds "6" in the file.
struct Button {
    const char *name;
    int nextBootState;
    QByteArray cause;
};

struct FrontPanel : testing::TestWithParam<Button> {};

TEST_P(FrontPanel, RecordsTheCauseStopsTheSystemAndReboots)
{
    // Old contents show that the cause replaces what was there and is not appended to it.
    writeFile(CauseFile, "an older cause");
    ASSERT_EQ(run({"server"}).status, 0);
    Program mcuwatch({"mcuwatch"});
    ASSERT_TRUE(mcuwatch.waitForOutput("Waiting for micro-P interrupt..."));
    EXPECT_TRUE(tv::waitForState("mcu.bootState", 1));

    // An interrupt that is no button is reported but must not end the program, or the next one
    // would find nobody waiting.
    tv::command("mcu interrupt 9 1");
    ASSERT_TRUE(mcuwatch.waitForOutput("GPIO4: value 1, interrupt status 1\n"));

    const QByteArray state = QByteArray::number(GetParam().nextBootState);
    tv::command("mcu interrupt " + state);
    EXPECT_EQ(mcuwatch.waitForExit(), 0);
    EXPECT_EQ(readFile(CauseFile), GetParam().cause);
    // The whole file is compared, so the boot mode must be set before the reboot and nothing else
    // may be called.
    EXPECT_EQ(readFile("/tmp/calls"), "bootmode -u " + state + "\nreboot -f\n");
    EXPECT_FALSE(QFile::exists("/.velmo/watchdog_hint")) << "server did not end in order";
}

INSTANTIATE_TEST_SUITE_P(Buttons, FrontPanel,
                         testing::Values(Button{"Reset", 0, "0"}, Button{"Recovery", 2, "6"},
                                         Button{"Rma", 3, "7"}),
                         [](const auto &info) { return info.param.name; });

TEST(Mcuwatch, RebootsEvenWhenTheCauseCannotBeWritten)
{
    // A folder in the file's place makes opening it for writing fail whatever the rights of the
    // user, so this works for root too.
    QDir().mkpath(CauseFile);
    ASSERT_EQ(run({"server"}).status, 0);
    Program mcuwatch({"mcuwatch"});
    ASSERT_TRUE(mcuwatch.waitForOutput("Waiting"));
    tv::command("mcu interrupt 2");
    EXPECT_EQ(mcuwatch.waitForExit(), 0);
    EXPECT_TRUE(mcuwatch.output().contains("failed opening /.velmo/last_reboot, reason: Is a directory\n"));
    EXPECT_TRUE(readFile("/tmp/calls").endsWith("reboot -f\n"));
}

TEST(Mcuwatch, OutlivesAKilledServerAndWatchesTheNext)
{
    // Held in an optional so that the test can end this server midway with reset() and start
    // another.
    std::optional<Server> server(std::in_place);
    Program mcuwatch({"mcuwatch"});
    ASSERT_TRUE(mcuwatch.waitForOutput("Waiting"));
    server.reset();
    ASSERT_EQ(run({"server"}).status, 0);
    ASSERT_TRUE(tv::waitForState("mcu.watched", true));
    // Losing the server is no reason to reboot, so no cause may have been noted before the button
    // is pressed.
    EXPECT_FALSE(QFile::exists(CauseFile));

    tv::command("mcu interrupt 3");
    EXPECT_EQ(mcuwatch.waitForExit(), 0);
    EXPECT_EQ(readFile(CauseFile), "7");
}

TEST(Mcuwatch, EndsAtOnceWithoutAServer)
{
    const Outcome outcome = run({"mcuwatch"});
    // An exit status has eight bits, so a program that returns -1 is seen to end with 255.
    EXPECT_EQ(outcome.status, 255);
    EXPECT_TRUE(outcome.output.contains("NEXUS_I2c_Open(3, ...) failed!\n"));
    EXPECT_FALSE(QFile::exists(CauseFile));
}

} // namespace
} // namespace velmo::test
