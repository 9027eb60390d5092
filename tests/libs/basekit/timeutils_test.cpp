#include <basekit/timeutils.h>

#include <support/logcapture.h>
#include <support/testing.h>

#include <QFile>

namespace velmo::test {
namespace {

TEST(TimeUtils, Formats)
{
    const QDateTime evening({2026, 1, 2}, {21, 5});
    const std::pair<QString, QString> cases[] = {
        {TimeUtils::msToHMS(3723000), "01:02:03"},
        {TimeUtils::msToHMS(25 * 3600000 + 61000), "01:01:01"},
        {TimeUtils::msToHMSorMS(3599999), "59:59"},
        {TimeUtils::msToHMSorMS(3600000), "01:00:00"},
        {TimeUtils::msToHM(59999), "00:00"},
        {TimeUtils::timeFormat(evening, true, 20), "21:05"},
        {TimeUtils::timeFormat(evening, false, 20), R"(9:05<span style="font-size:20px">PM</span>)"},
        {TimeUtils::timeFormat({}, false, 20), ""},
    };
    for (const auto &[text, expected] : cases)
        EXPECT_EQ(text, expected);
}

TEST(TimeUtils, OnlyARealZoneReplacesTheOldOne)
{
    ASSERT_TRUE(TimeUtils::SetTimezone("Europe/Berlin"));
    const QString missing = "timezone file does not exist";
    const std::pair<QString, QString> cases[] = {
        {"  ", "Cannot set timezone to empty string"},
        {"../../../etc/passwd", missing},
        {"America", missing},
        {"zone.tab", missing},
        {" America/New_York", missing},
        {QString(5000, 'x'), missing},
    };
    for (const auto &[zone, message] : cases) {
        const LogCapture log;
        EXPECT_FALSE(TimeUtils::SetTimezone(zone));
        EXPECT_EQ(log.lines().size(), 1);
        EXPECT_TRUE(log.contains(message));
        EXPECT_EQ(QFile::symLinkTarget("/data/etc/localtime"), "/usr/share/zoneinfo/Europe/Berlin");
    }
}

} // namespace
} // namespace velmo::test
