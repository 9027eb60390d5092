#include <support/program.h>

#include <csignal>

namespace velmo {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

struct Crash {
    explicit Crash(const QString &how)
    {
        test::Program faulter({"/opt/velmo/tests/faulter", how});
        pid = QString::number(faulter.pid());
        status = faulter.waitForExit();
        log = faulter.output();
        trace = test::readFile("/tmp/server_bt." + pid);
    }

    /// From 1; line 0 is the heading.
    std::string frame(int number) const { return trace.section('\n', number + 1, number + 1).toStdString(); }

    QString pid;
    int status;
    QString log;
    QString trace;
};

TEST(CrashHandler, NamesTheFaultingFunctionAndItsCallers)
{
    const Crash crash("null");
    EXPECT_EQ(crash.status, 128 + SIGSEGV);
    EXPECT_EQ(crash.frame(0), "Stack trace (faulting thread [" + crash.pid.toStdString() + "]):");
    EXPECT_THAT(crash.frame(1),
                ContainsRegex(R"(^ 1: 0x[0-9a-f]+ <writeToNull\(int\)\+0x[0-9a-f]+> \(.*/faulter\)$)"));
    EXPECT_THAT(crash.frame(2), HasSubstr("<main+"));
    EXPECT_EQ(crash.log, "\nSegmentation fault!!!\n\n" + crash.trace + '\n');
}

TEST(CrashHandler, ListsAtMost128Frames)
{
    EXPECT_EQ(Crash("deep").trace.count("writeToNull"), 128);
}

TEST(CrashHandler, FindsWhoCalledAWildAddress)
{
    const Crash crash("nowhere");
    EXPECT_THAT(crash.frame(1), HasSubstr("0x1230 <+>"));
    EXPECT_THAT(crash.frame(2), HasSubstr("callNowhere()"));
    EXPECT_THAT(crash.frame(3), HasSubstr("<main+"));
}

TEST(CrashHandler, ReportsAnExhaustedAndAnUnreadableStackToo)
{
    for (const auto &[how, place] : {std::pair("overflow", "writeToNull"), std::pair("lost", "mprotect")}) {
        const Crash crash(how);
        EXPECT_EQ(crash.status, 128 + SIGSEGV) << how;
        EXPECT_THAT(crash.frame(1), HasSubstr(place));
        EXPECT_EQ(crash.log, "\nSegmentation fault!!!\n\n" + crash.trace + '\n');
    }
}

TEST(CrashHandler, OtherFaultsAreReportedOnceAndEndTheProcessToo)
{
    for (const char *how : {"trap", "abort"}) {
        const Crash crash(how);
        EXPECT_THAT(crash.status - 128, testing::AnyOf(SIGILL, SIGABRT)) << how;
        EXPECT_EQ(crash.log.count("!!!"), 1) << how;
        EXPECT_TRUE(crash.trace.contains("<main+")) << how;
    }
}

TEST(CrashHandler, AReportThatHangsStillLeavesTheAddressesAndEnds)
{
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "the thread sanitizer blocks all signals inside a handler, the alarm too";
#endif
    const Crash crash("hang");
    EXPECT_EQ(crash.status, 128 + SIGALRM);
    EXPECT_THAT(crash.frame(1), HasSubstr("writeToNull"));
}

TEST(CrashHandler, DoesNotWriteThroughAPlantedLink)
{
    test::writeFile("/tmp/victim", "precious");
    EXPECT_THAT(Crash("planted").frame(1), HasSubstr("writeToNull"));
    EXPECT_EQ(test::readFile("/tmp/victim"), "precious");
}

} // namespace
} // namespace velmo
