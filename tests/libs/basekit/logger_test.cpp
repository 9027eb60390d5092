#include <basekit/logger.h>
#include <basekit/qmlog.h>

#include <support/logcapture.h>
#include <support/testing.h>

#include <QFile>
#include <QUrl>

#include <sys/socket.h>
#include <sys/un.h>
#include <thread>

namespace velmo::test {
namespace {

TEST(Logger, LinesNameLevelThreadAndPlace)
{
    const LogCapture log;
    logAt(LOG_LEVEL_WARNING, "main.cpp", 43) << "loading" << QString(R"({"é":"%1"})") << 7 << true;
    QMLog().info("x");
    logInfo() << QUrl("https://me:secret@host/a?token=abc&xyz");
    std::thread([] { logError() << "far"; }).join();

    ASSERT_EQ(log.lines().size(), 4);
    EXPECT_EQ(log.lines()[0], R"(W [--MAIN--] main.cpp:43 loading "{"é":"%1"}" 7 true )");
    EXPECT_EQ(log.lines()[1], R"(I [--MAIN--] NA:-1 "x" )");
    EXPECT_THAT(log.lines()[2].toStdString(), testing::EndsWith(R"( "https://***@host/a?token=***&***" )"));
    EXPECT_THAT(log.lines()[3].toStdString(),
                testing::MatchesRegex(R"(E \[[0-9a-f]+\] logger_test.cpp:[0-9]+ far )"));
}

TEST(Logger, AStatementBelowTheLevelEvaluatesNothing)
{
    EXPECT_EQ(Logger::instance()->loggingLevel(), 100);
    const LogCapture log(LOG_LEVEL_INFO);
    int evaluated = 0;
    logDebug() << ++evaluated;
    logInfo() << ++evaluated;
    EXPECT_EQ(evaluated, 1);
    EXPECT_EQ(log.lines().size(), 1);
}

TEST(Logger, TheConsoleHidesCloudRecordingLinesUnlessAsked)
{
    const LogDestinationPtr console = LogDestinationFactory::MakeDebugOutputDestination();
    testing::internal::CaptureStdout();
    console->write("<ZUVADAR> hidden", LOG_LEVEL_ERROR);
    qputenv("ENABLE_ZUVADAR_CONSOLE_LOG", "");
    console->write("<ZUVADAR> shown", LOG_LEVEL_ERROR);
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                testing::MatchesRegex("[0-9]{2}-[0-9]{2} [0-9:]{8}\\.[0-9]{3} <ZUVADAR> shown\n"));
}

TEST(Logger, SyslogGetsAllLinesInOrderWithoutHoldingUpWhoLogs)
{
    const int daemon = socket(AF_UNIX, SOCK_DGRAM, 0);
    const sockaddr_un address{AF_UNIX, "/dev/log"};
    ASSERT_EQ(bind(daemon, reinterpret_cast<const sockaddr *>(&address), sizeof address), 0);
    const auto receive = [daemon](int flags) {
        char line[200];
        return std::string(line, std::max<ssize_t>(0, recv(daemon, line, sizeof line, flags)));
    };
    const LogDestinationPtr syslog = LogDestinationFactory::MakeSyslogDestination();

    // Far more than the socket holds while nobody reads. Even an error waits for a moment only.
    const auto isError = [](int number) { return number % 100 == 99; };
    for (int number = 0; number < 3000; ++number)
        syslog->write(QString::number(number), isError(number) ? LOG_LEVEL_ERROR : LOG_LEVEL_TRACE);
    for (int number = 0; number < 3000; ++number)
        EXPECT_THAT(receive(0), testing::MatchesRegex((isError(number) ? "<27>" : "<31>") +
                                                      (".* velmo-client.*: " + std::to_string(number))));

    syslog->write("last word", LOG_LEVEL_FATAL);
    EXPECT_THAT(receive(MSG_DONTWAIT), testing::MatchesRegex("<24>.*: last word"));
}

TEST(Logger, AFileRotatesAtItsCapAndAtItsEnd)
{
    writeFile("/tmp/log", "from an earlier run");
    LogDestinationPtr file = LogDestinationFactory::MakeFileDestination("/tmp/log", 100);
    for (const QString &line : {QString(89, 'a'), QString(101, 'b'), QString(20, 'c')})
        file->write(line, LOG_LEVEL_INFO);
    EXPECT_EQ(readFile("/tmp/log.old"), QByteArray(89, 'a') + '\n');

    file.reset();
    EXPECT_EQ(readFile("/tmp/log.old"), QByteArray(20, 'c') + '\n');
    EXPECT_FALSE(QFile::exists("/tmp/log"));
}

} // namespace
} // namespace velmo::test
