/*
 * Runs programs with the allocation watcher preloaded and reads the reports that they leave in
 * /tmp.
 */
#include <support/program.h>

#include <QDir>

namespace velmo::test {
namespace {

const QString preload = "LD_PRELOAD=/opt/velmo/lib/liballocwatch.so.1.0.0";

TEST(AllocWatch, ReportsLiveBlocksByCallStackLargestFirst)
{
    ASSERT_EQ(run({"tests/leaker"}, {preload}).status, 0);
    const std::string report = readFile("/tmp/first").toStdString();
    // 100 and 40 bytes from one place add up to 140; the larger 70000 has to come first.
    EXPECT_THAT(report, testing::ContainsRegex(R"(per hash 70000 bytes\s 1: 0x[0-9a-f]+ <leakGrown\(\).*)"
                                               R"(per hash 140 bytes\s 1: 0x[0-9a-f]+ <leakTwice\(\))"));
    EXPECT_THAT(report, testing::Not(testing::HasSubstr("leakNothing")));

    const QByteArray separator = '\n' + QByteArray(60, '-') + '\n';
    // The program has written two reports before this one, and what they listed isn't counted
    // again.
    EXPECT_EQ(readFile("/tmp/empty"),
              "Memory leak report begin " + separator + "Total leaks detected: 0 " + separator);
    EXPECT_TRUE(QDir("/tmp").entryList({"trace.*"}).isEmpty());
}

TEST(AllocWatch, ReportsByItselfButNotThroughAPlantedLink)
{
    const QString traced = " exec env LEAK_DETECTOR_TRACE_AUTO=1 " + preload + " ls /";
    ASSERT_EQ(run({"sh", "-c", traced}).status, 0);
    EXPECT_TRUE(readFile("/tmp/" + QDir("/tmp").entryList({"trace.*"}).value(0)).contains("Stack hash"));

    writeFile("/data/precious", "kept");
    // exec keeps the shell's process number, so $$ names the very file that the traced program
    // would write.
    run({"sh", "-c", "ln -s /data/precious /tmp/trace.$$;" + traced});
    EXPECT_EQ(readFile("/data/precious"), "kept");
}

} // namespace
} // namespace velmo::test
