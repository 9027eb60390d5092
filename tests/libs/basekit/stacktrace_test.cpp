#include <support/program.h>

#include <QDir>

#include <csignal>

namespace velmo::test {
namespace {

using testing::ContainsRegex;

QStringList reports(const QString &pattern)
{
    return QDir("/tmp").entryList({pattern}).replaceInStrings(QRegExp("^"), "/tmp/");
}

struct Way {
    const char *name;
    const char *frame;
};

class Crash : public testing::TestWithParam<Way> {};

TEST_P(Crash, LeavesItsTraceAndEndsTheProcess)
{
    // One arena, so that a crash inside the allocator holds the lock that every thread needs.
    const Outcome outcome = run({"tests/crasher", GetParam().name}, {"MALLOC_ARENA_MAX=1"});
    EXPECT_EQ(outcome.status, 128 + SIGTERM);
    ASSERT_EQ(reports("bt.*").size(), 1);
    EXPECT_THAT(readFile(reports("bt.*").first()).toStdString(), ContainsRegex(GetParam().frame));
    EXPECT_TRUE(readFile(reports("maps.*").value(0)).contains("libbasekit"));
}

INSTANTIATE_TEST_SUITE_P(
    In, Crash,
    testing::Values(Way{"main", R"(faulting thread \[[0-9]+\]\):\s 1: 0x[0-9a-f]+ <followNull\(\)\+0x)"},
                    Way{"worker", R"(followNull.*Thread [0-9]+:.*<main\+)"},
                    Way{"callback", R"( 1: \(nil\) <\+> .* 2: 0x[0-9a-f]+ <callNobody\(\)\+0x.*<main\+)"},
                    Way{"data", R"( 1: 0x[0-9a-f]+ <\+> .* 2: 0x[0-9a-f]+ <callData\(\)\+0x.*<main\+)"},
                    Way{"malloc", "malloc.*breakTheHeap"}, Way{"logger", "followNull.*Logger::write"},
                    Way{"overflow", "recurse.* 100: .*recurse"}, Way{"abort", R"(<abort\+)"},
                    Way{"trap", "failLikeGlib"},
                    Way{"lost", R"(faulting thread \[[0-9]+\]\):\s 1: 0x[0-9a-f]+ <_*mprotect\+)"}),
    [](const auto &info) { return info.param.name; });

TEST(ThreadList, FiftyRequestsUnderLoadLeaveTheProcessAlive)
{
    Program program({"tests/crasher", "never"});
    ASSERT_TRUE(program.waitForOutput("running"));
    for (int request = 0; request < 50; ++request) {
        program.signal(SIGUSR2);
        runFor(10ms);
    }
    const auto isWhole = [](const QString &path) {
        const QByteArray text = readFile(path);
        return text.startsWith("\nStack trace for process") && text.count("\nThread ") == 2 &&
               text.contains("keepBusy()");
    };
    EXPECT_TRUE(waitUntil([&] {
        program.signal(SIGUSR2);
        const QStringList lists = reports("threadlist.*");
        return std::any_of(lists.begin(), lists.end(), isWhole);
    }));
    EXPECT_TRUE(program.isRunning());
}

TEST(CrashReport, GivesWayToNewerOnes)
{
    for (int crash = 0; crash < 8; ++crash)
        run({"tests/crasher", "main"});
    EXPECT_EQ(reports("bt.*").size(), 6);
    EXPECT_EQ(reports("maps.*").size(), 6);
}

TEST(CrashReport, IsNotWrittenThroughAPlantedLink)
{
    Program program({"tests/crasher", "never"});
    ASSERT_TRUE(program.waitForOutput("running"));
    const QString map = "/tmp/maps." + QString::number(program.pid());
    writeFile("/data/precious", "kept");
    QFile::link("/data/precious", map);

    program.signal(SIGQUIT);
    EXPECT_EQ(program.waitForExit(), 128 + SIGTERM);
    EXPECT_EQ(readFile("/data/precious"), "kept");
    EXPECT_FALSE(QFileInfo(map).permission(QFile::ReadOther));
}

} // namespace
} // namespace velmo::test
