/*
 * Checks the sandbox in which the other programs can be run like on the device, from inside with
 * shell scripts and from outside by looking at its files. A Box has a state folder that its
 * commands share, while statelessCommand begins afresh each time. Several tests keep a first
 * program running in the box and then join it with box.run or runOnPhone, so they wait for its
 * first output before they go on.
 */
#include <pc/box.h>

#include <csignal>

namespace velmo::test {
namespace {

TEST(Box, SystemProgramsOnlyNoteTheirCalls)
{
    // The calls are noted without their folders and in the order they came, and the script's own
    // exit status must come through.
    const Outcome outcome =
        run(Box::statelessCommand("reboot -f; /bin/bootmode -u 2; /sbin/ifconfig eth0 down; su - support -c "
                                  "/opt/local/bin/collect_logs;"
                                  "id -u; cat /sys/class/net/eth0/address /tmp/calls; exit 7"));
    EXPECT_EQ(outcome.output, "0\n02:00:5e:10:00:01\n"
                              "reboot -f\nbootmode -u 2\nifconfig eth0 down\ncollect_logs as support\n");
    EXPECT_EQ(outcome.status, 7);
}

TEST(Box, NeitherTheFirstCommandNorAJoinedOneCanTouchThePc)
{
    // A word is echoed only for an attempt that succeeds, so "tried" alone means that all failed.
    // %1 becomes the test's process number, which tries the way out through /proc.
    const QString attempts =
        "for attempt in 'touch /usr/x' 'touch /opt/velmo/x' 'mount -o remount,rw /usr' "
        "'ls /home' 'ls /proc/%1/root/home'; do $attempt 2>/dev/null && echo $attempt; done;"
        "echo tried;";
    const Box box;
    // The sleep keeps the first command alive, so that the run below joins a box in use.
    Program first(box.command(attempts.arg(getpid()) + "sleep 60"));
    ASSERT_TRUE(first.waitForOutput("tried"));
    EXPECT_EQ(first.output(), "tried\n");
    EXPECT_EQ(box.run(attempts.arg(getpid())).output, "tried\n");
}

TEST(Box, FilesSurviveOnlyWithAStateFolder)
{
    const Box box;
    const QString script = "echo x >>/.velmo/note; cat /.velmo/note";
    box.run(script);
    EXPECT_EQ(box.run(script).output, "x\nx\n");
    // The first run only leaves a note behind. If it survived, the second would print two lines.
    run(Box::statelessCommand(script));
    EXPECT_EQ(run(Box::statelessCommand(script)).output, "x\n");
}

TEST(Box, AFolderWithOtherFilesIsNotTakenForAState)
{
    const Box box;
    writeFile(box.path("/etc/passwd"), "mine");
    EXPECT_NE(box.run("true").status, 0);
    EXPECT_EQ(readFile(box.path("/etc/passwd")), "mine");
}

TEST(Box, APhoneReachesItOverTheNetworkOnly)
{
    const Box box;
    Program first(box.command("echo up; busybox nc -ll -p 4000 -e echo hello"));
    ASSERT_TRUE(first.waitForOutput("up"));
    // "up" is printed before nc listens, so the first attempts may be refused.
    EXPECT_TRUE(
        waitUntil([&] { return box.runOnPhone("busybox nc 198.51.100.10 4000").output == "hello\n"; }));
    // On the phone the loopback address means the phone itself and must not lead into the box.
    EXPECT_NE(box.runOnPhone("busybox nc 127.0.0.1 4000").status, 0);
}

TEST(Box, AllInItEndsWithTheCommandThatStartedIt)
{
    const Box box;
    // flock holds the lock for as long as its shell lives, so the lock shows from outside whether
    // anything is left.
    Program first(box.command("flock /tmp/alive sh -c 'echo up; sleep 60' & wait"));
    ASSERT_TRUE(first.waitForOutput("up"));
    first.signal(SIGKILL);
    // Gets the lock only when the holder has ended. The 20 s are shorter than the sleep of 60, so
    // waiting for the sleep to run out does not pass.
    EXPECT_EQ(run({"flock", "--timeout", "20", box.path("/tmp/alive"), "true"}).status, 0);
}

} // namespace
} // namespace velmo::test
