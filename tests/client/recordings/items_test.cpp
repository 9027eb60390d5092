/*
 * Checks how recordings and recorded shows are built from the server's JSON and what they then
 * report. Short JSON fragments are wrapped into a record, parsed and turned into an item, whose
 * numbered roles or named properties are compared with literal values. One test also replaces the
 * wall clock to lead a recording through its states, and counts the signals that its setters send.
 */
#include "recordings/recordingitem.h"
#include "recordings/recordingshowitem.h"

#include <basekit/wallclock.h>
#include <clienttest.h>
#include <kvtree/json.h>

#include <QSignalSpy>

namespace velmo::test {
namespace {

// A parse failure marks the test as failed and prints the text, but the value is still returned,
// because EXPECT does not end the function.
json::Value parsed(const QByteArray &text)
{
    json::Value value;
    EXPECT_TRUE(json::Reader().parse(text, value)) << text.data();
    return value;
}

// Puts the program's members inside "program_data" and the others beside it. The comma is added
// only when there are other members, since a trailing one would make the JSON invalid.
RecordingItem recording(const QByteArray &members, const QByteArray &program = {})
{
    return RecordingItem::fromJson(parsed(R"({"id": "r1", "program_data": {)" + program + "}" +
                                          (members.isEmpty() ? "" : ", ") + members + "}"));
}

TEST(Recording, EveryRoleComesFromItsKey)
{
    const RecordingItem item = recording(
        R"("duration": 1800, "start": 1900000000, "end": 1900001800, "actual_duration": 1790,
           "watched_duration": 60, "trickplay": "http://t/a%20b.vtt", "recording_status": "future_conflict",
           "channel_id": "7.1", "channel_major_name": "ABC", "in_conflict_with": "r2", "thumbs": ["t/a%20b"])",
        R"("show_id": "s1", "episode": "7", "season": "2", "ep_title": "Pilot", "program_id": "p1",
           "title": "Show", "synopsis": "About", "rating": "TV-G",
           "thumbs": [{"orientation": "vertical", "url": "t/v"}])");
    QStringList values;
    // The range goes one role too far at each end. Roles 233 to 259 hold values, while 232 and 260
    // give the empty texts at the start and end of the expected line.
    for (int role = 232; role <= 260; ++role) {
        const QVariant value = item.data(role);
        // Times are turned to UTC so that the result does not depend on the time zone of the
        // machine: 1900000000 is 17:46:40 there.
        values << (value.type() == QVariant::DateTime ? value.toDateTime().toUTC().toString("hh:mm")
                                                      : value.toString());
    }
    EXPECT_EQ(values.join('|'),
              "|r1|1800|1790|60|false|17:46|18:16|1900000000|1900001800|3|7.1|ABC|p1|s1|Show|"
              "About|2|7|Pilot|TV-G|http://t/a b|http://t/v|r2|false|false|false|"
              "http://t/a b.vtt|");
}

TEST(Recording, ReadsOddRecords)
{
    // The list is left without its closing bracket, so that a case can end it with "]" or first
    // append a broken entry.
    const QByteArray thumbs = R"("thumbs": [{"orientation": "horizontal", "url": ""},
        {"orientation": "horizontal", "url": "https://t/1"}, {"orientation": "horizontal", "url": "t/2"},
        {"orientation": "vertical", "url": "t/3"}, {"orientation": "vertical", "url": "http://t/4"})";
    // Watched means more than nine tenths of the actual length: of 6000 seconds, 5401 count and
    // 5400 do not, and without a length the duration decides nothing. Among thumbs of one
    // orientation an empty address is passed over and a full one beats a relative one, whether it
    // comes before or after it. A null entry empties the whole record, but a number does not.
    const std::tuple<QByteArray, QByteArray, const char *, QVariant> cases[] = {
        {R"("watched_duration": 5401, "actual_duration": 6000)", "", "isWatched", true},
        {R"("watched_duration": 5400, "actual_duration": 6000)", "", "isWatched", false},
        {R"("watched_duration": 5400)", "", "isWatched", false},
        {R"("watched": true)", "", "isWatched", true},
        {R"("recording_status": "OK")", "", "recordingStatus", int(RecordingStatus::NoData)},
        {"", R"("episode": "7")", "episode", 0},
        {"", thumbs + "]", "horizontalThumbPath", "https://t/1"},
        {"", thumbs + "]", "verticalThumbPath", "http://t/4"},
        {R"("thumbs": ["t/top"])", thumbs + "]", "horizontalThumbPath", "http://t/top"},
        {"", thumbs + ", null]", "recordingId", ""},
        {"", thumbs + ", 5]", "verticalThumbPath", "http://t/4"},
    };
    for (const auto &[members, program, property, value] : cases)
        EXPECT_EQ(recording(members, program).property(property), value) << property;
    // A "program_data" that is a list instead of an object also gives an empty record, although
    // the id itself is readable.
    EXPECT_EQ(RecordingItem::fromJson(parsed(R"({"id": "r1", "program_data": []})")).fields().recordingId,
              "");
}

TEST(Recording, RunsAndThenWaitsForTheServer)
{
    RecordingItem item =
        recording(R"("start": 1900000000, "end": 1900001800, "recording_status": "future_ok")");
    const auto stateAt = [&](qint64 now) {
        WallClock::replace(QDateTime::fromSecsSinceEpoch(now));
        return std::pair(item.isCurrentlyRecording(), item.isCurrentlyProcessing());
    };
    // The start belongs to the recording time, so the state changes at exactly 1900000000. One
    // second past the end the item counts as processing, because its status is still the planned
    // one.
    EXPECT_EQ(stateAt(1899999000), std::pair(false, false));
    EXPECT_EQ(stateAt(1900000000), std::pair(true, false));
    EXPECT_EQ(stateAt(1900001801), std::pair(false, true));

    const QSignalSpy changes(&item, &RecordingItem::recordingChanged);
    // The second pass sets the same values again and must stay silent, which leaves three signals
    // for six calls.
    for (int twice = 0; twice < 2; ++twice) {
        item.setRecordingStatus(RecordingStatus::Recorded);
        item.setWatchedDuration(5);
        item.setIsWatched(true);
    }
    EXPECT_EQ(changes.size(), 3);
    // The clock still stands after the end, so it is the new status alone that ends the
    // processing.
    EXPECT_FALSE(item.isCurrentlyProcessing());
}

TEST(RecordedShow, CountsItsSeasonsAndEpisodes)
{
    RecordingShowItem show = RecordingShowItem::fromJson(parsed(
        R"({"show_id": "s1", "title": "Show", "count": 4, "thumbs": [{"orientation": "vertical", "url": "t/v"}]})"));
    // Season 2 is added twice but listed and counted once. The list is sorted downwards as text,
    // which puts 2 before 10 and gives "2,10,1".
    for (const int season : {1, 2, 10, 2})
        show.addSeason(season);
    QStringList values;
    for (int role = 233; role <= 241; ++role)
        values << show.data(role).toString();
    EXPECT_EQ(values.join('|'), "s1|Show||3|4|2,10,1||http://t/v|");
    EXPECT_EQ(RecordingShowItem::fromJson(parsed(R"({"show_id": "s1", "thumbs": [1]})")).fields().showId, "");
}

} // namespace
} // namespace velmo::test
