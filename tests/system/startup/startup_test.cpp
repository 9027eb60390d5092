// The box from power on to power off, as ./run has it.

#include <phone/phone.h>
#include <television.h>

#include <QFile>

#include <csignal>
#include <syslog.h>

namespace velmo::test {
namespace {

// Boots the whole box through init or its start script and checks which programs run, what they
// log and which files stay behind. A phone that is told the version shows that the client is up,
// so process ids are mostly read after that. A program counts as restarted when pidof gives an id
// that is neither empty nor the old one. Commands the box runs are looked up in /tmp/calls.
class StartUp : public testing::Test {
protected:
    static QString pidOf(const QString &program) { return run({"pidof", program}).output.trimmed(); }
    static bool called(const char *line)
    {
        return waitUntil([=] { return readFile("/tmp/calls").contains(line); });
    }
    static bool runsAnew(const QString &program, const QString &oldPid = {})
    {
        return waitUntil([&] { return !QStringList{"", oldPid}.contains(pidOf(program)); });
    }
};

TEST_F(StartUp, BringsTheClientBackAndEndsEverythingAtPowerOff)
{
    Program init({"init"});
    Phone phone;
    const QString first = pidOf("client");
    EXPECT_EQ(phone.call("shutdown", "[0]"), true);
    ASSERT_TRUE(runsAnew("client", first));
    // A new phone, because the first was connected to the client that has ended.
    EXPECT_EQ(Phone().call("version"), 1.0);

    run({"poweroff"});
    EXPECT_EQ(init.waitForExit(), 0);
    EXPECT_EQ(run({"pidof", "client", "server", "mcuwatch", "maker"}).output, "");
}

TEST_F(StartUp, EverythingStartsAgainWhenTheServerDies)
{
    for (const char *start : {"/etc/init.d/rcS", "init"}) {
        SCOPED_TRACE(start);
        const Program system({start});
        EXPECT_EQ(Phone().call("version"), 1.0);
        const QString server = pidOf("server"), client = pidOf("client");
        ::kill(server.toInt(), SIGKILL);

        // Only the server was killed, yet the client must get a new id too.
        ASSERT_TRUE(runsAnew("server", server) && runsAnew("client", client));
        EXPECT_TRUE(waitUntil([] { return tv::pixel(600, 130).value() > 0; }));
        run({"/etc/init.d/rcS", "K"});
        EXPECT_EQ(run({"pidof", "client", "server", "mcuwatch", "maker"}).output, "");
    }
}

TEST_F(StartUp, TheLogGoesOnOnceItsDiskHasRoomAgain)
{
    const Program init({"init"});
    EXPECT_EQ(Phone().call("version"), 1.0);
    // 1500 lines of 900 bytes are 1350000 bytes on top of the ballast. Every syslog call has to
    // return although the disk is full.
    const QByteArray line(900, 'x');
    writeFile("/var/log/ballast", QByteArray(3'500'000, 'x'));
    // The rest of the disk, and more than all pipes on the way to it can hold.
    for (int i = 0; i < 1500; ++i)
        syslog(LOG_INFO, "%s", line.constData());
    QFile::remove("/var/log/ballast");
    EXPECT_TRUE(waitUntil([] {
        // Logged anew at each poll, since a line sent while the disk was full may be lost.
        syslog(LOG_INFO, "there is room again");
        return readFile("/var/log/messages").contains("there is room again");
    }));
}

TEST_F(StartUp, WhatTheClientPrintsGoesToTheLogThatIsCut)
{
    const Program init({"init"});
    EXPECT_EQ(Phone().call("version"), 1.0);
    // Writes to the client's standard error from outside, as a library inside it would.
    writeFile("/proc/" + pidOf("client") + "/fd/2", "a library's complaint\n");
    EXPECT_TRUE(waitUntil([] { return readFile("/var/log/messages").contains("a library's complaint"); }));
}

TEST_F(StartUp, AStoredAccountLeadsToOneFactoryReset)
{
    writeFile("/.velmo/settings2.json", R"({"userName": "somebody"})");
    writeFile("/.persistent/apps/opera/cookies", "old");
    Program init({"init"});
    EXPECT_EQ(Phone().call("version"), 1.0);
    // Exactly one: the account must not set off another reset at the next start.
    EXPECT_EQ(readFile("/tmp/calls").count("factoryrestore"), 1);
    EXPECT_FALSE(QFile::exists("/.persistent/apps/opera"));
}

TEST_F(StartUp, TheResetButtonRebootsAndAWaitingUpgradeIsTaken)
{
    Program init({"init"});
    // The interrupt is sent only once the server has reported this state.
    ASSERT_TRUE(tv::waitForState("mcu.cleared", true));
    const QString first = pidOf("server");
    writeFile("/data/.upgrade", "");
    tv::command("mcu interrupt 2");

    ASSERT_TRUE(called("upgrade /data/upgrade/velmo.iso"));
    EXPECT_TRUE(runsAnew("server", first));
    EXPECT_EQ(Phone().call("version"), 1.0);
    EXPECT_EQ(readFile("/.velmo/last_reboot"), "6");
    // If the marker stayed, the next start would find an upgrade waiting again.
    EXPECT_FALSE(QFile::exists("/data/.upgrade"));
}

} // namespace
} // namespace velmo::test
