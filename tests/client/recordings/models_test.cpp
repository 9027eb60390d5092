/*
 * Runs the recording list models against a local web server and checks their rows, request
 * addresses and effect on the rest of the client. A test gives the server a response, hands the
 * model the pending reply and waits for its finish signal before it looks at the rows. Loaded
 * recordings can also be found through the shared server object, which announces new data, and
 * planned ones reach the items of the TV guide. Messages from the web socket are checked by the
 * log lines they cause.
 */
#include "livetv/guide/livetvprogramitemfactory.h"
#include "maker/servercomm.h"
#include "maker/serverws.h"
#include "recordings/recordingslists.h"
#include "recordings/recordingsservercomm.h"

#include <basekit/wallclock.h>
#include <clienttest.h>
#include <support/logcapture.h>
#include <support/webserver.h>

#include <QSignalSpy>

namespace velmo::test {
namespace {

/// Each has its name as id and title; a digit at its end is its season.
QByteArray listing(const QByteArrayList &names)
{
    // All records share one channel, start and show, so that tests can tell them apart only by
    // name and season. The 5 at the end is no record and must not become a row.
    QByteArrayList records;
    for (const QByteArray &name : names) {
        records << R"({"id": ")" + name + R"(", "channel_id": "7.1", "start": 1900000000,
            "recording_status": "ok", "program_data": {"show_id": "s", "title": ")" +
                       name + R"(", "season": ")" + name.right(1) + "\"}}";
    }
    return "[" + records.join(',') + ", 5]";
}

class RecordingLists : public testing::Test {
protected:
    // Returns the success flag that the model sends with its finish signal. The listing is reached
    // through a redirect from "/", so following redirects is tested along with it.
    bool load(RecordingsModel &model, const HttpResponse &response)
    {
        // The spy has to exist before the request starts, or it could miss the signal.
        QSignalSpy finished(&model, &RecordingsModel::loadDataFinish);
        maker.answer("/list", response);
        maker.redirect("/", "/list");
        model.awaitListing(client().serverCommAgent()->get(maker.url(), false));
        EXPECT_TRUE(finished.wait(patience.count()));
        EXPECT_FALSE(model.isLoading());
        // Asking with value() yields false if no signal came, where an index into the empty list
        // would be out of range.
        return finished.value(0).value(0).toBool();
    }

    static QString titles(const RecordingsModel &model)
    {
        QStringList texts;
        // The role number is looked up by its name, so the helper works for models with different
        // roles.
        for (int row = 0; row < model.count(); ++row)
            texts << model.data(model.index(row), model.roleNames().key("title")).toString();
        return texts.join(' ');
    }

    RecordingsServerComm &server = *client().recordingsServerComm();
    WebServer maker;
};

TEST_F(RecordingLists, AListingReplacesTheRowsAndNothingElseDoes)
{
    RecordingsFilteredModel model;
    const QSignalSpy allLoaded(&server, &RecordingsServerComm::newData);
    EXPECT_FALSE(model.get(0).isValid());
    EXPECT_TRUE(load(model, {200, listing({"A", "B", "C"})}));
    EXPECT_EQ(titles(model), "A B C");
    // A row past the end gives the last one: with three rows, 7 leads to "C". An empty model has
    // no last row and gives an invalid value, as checked above.
    EXPECT_EQ(model.get(7).toMap()["recordingId"], "C");
    EXPECT_EQ(allLoaded.size(), 1);

    // In turn an error status, an empty body, broken JSON, an object where a list belongs, and an
    // error object sent with status 200. Each must report failure and leave the old rows alone.
    const HttpResponse failures[] = {{500, "[]"},
                                     {200, ""},
                                     {200, "[{"},
                                     {200, "{}"},
                                     {200, R"({"error": {"code": 404, "message": "x"}})"}};
    for (const HttpResponse &failure : failures)
        EXPECT_FALSE(load(model, failure)) << failure.body.data();
    EXPECT_TRUE(model.obtainData());
    EXPECT_EQ(titles(model), "A B C");

    model.setDirection(RecordingsModel::RecordingsModelDirectionDesc);
    load(model, {200, listing({"D", "E"})});
    EXPECT_EQ(titles(model), "E D");
}

TEST_F(RecordingLists, AModelMayGoWhileItsListingsAreParsed)
{
    // Each model is destroyed with a request open and two listings just handed over, the first
    // with 100 records to keep the parser busy. The rounds repeat this because the outcome depends
    // on timing.
    for (int round = 0; round < 20; ++round) {
        RecordingsFilteredModel model;
        model.awaitListing(client().serverCommAgent()->get(maker.url(), false));
        model.storeRecordingsListing(listing(QVector<QByteArray>(100, "A").toList()));
        model.storeRecordingsListing("[]");
    }
    RecordingsFilteredModel model;
    const QSignalSpy allLoaded(&server, &RecordingsServerComm::newData);
    load(model, {200, "[]"});
    // The spy was set up after the rounds, so a second signal here would come from a listing whose
    // model is already gone.
    EXPECT_EQ(allLoaded.size(), 1);
}

TEST_F(RecordingLists, EachKindHasItsAddressAndItsView)
{
    RecordingsFilteredModel filtered;
    EXPECT_EQ(filtered.endpointSuffix(), "/movies?");
    filtered.setProperty("modelType", int(RecordingsModel::RecordingsModelRecent));
    EXPECT_EQ(filtered.endpointSuffix(), "?");

    RecordingsShowsModel shows;
    load(shows, {200, R"([{"show_id": "s", "title": "Show"}])"});
    EXPECT_EQ(titles(shows), "Show");

    RecordingsShowSeasonModel seasons;
    // The id is encoded as a single path segment. Without that, its slashes and question mark
    // would change which address is asked.
    seasons.setProperty("showId", "x/../y?z");
    EXPECT_EQ(seasons.endpointSuffix(), "/tv_show/x%2F..%2Fy%3Fz?");
    load(seasons, {200, listing({"A1", "B3", "C2", "D3"})});
    // Seasons are listed once each, the highest first, although two of the four recordings belong
    // to season 3.
    EXPECT_EQ(seasons.showSeasons(), "3,2,1");
    EXPECT_EQ(seasons.getEpisodesOfSeason(3).size(), 2);
    EXPECT_EQ(server.findByRecordingId("C2").fields().season, 2);
    // The caller owns the object returned here, hence the unique_ptr. "s" is the id of a show, not
    // of a recording, so the object has no recording id.
    EXPECT_EQ(std::unique_ptr<QObject>(server.findByRecordingId_NEW("s"))->property("recordingId"), "");
}

TEST_F(RecordingLists, ThePlannedOnesMarkTheGuide)
{
    WallClock::replace(QDateTime::fromSecsSinceEpoch(1900000000));
    RecordingsLiveTvModel planned;
    // The window runs from two hours before the clock to one day after it: 1900000000 - 7200 =
    // 1899992800 and 1900000000 + 86400 = 1900086400. The last two digits are left open.
    EXPECT_THAT(planned.endpointSuffix().toStdString(),
                testing::MatchesRegex(R"(\?from=18999928..&to=19000864..&status=future_ok,.*)"));

    LiveTvProgramInfo info;
    info.channelId = "7.1";
    info.startTime = 1900000000;
    // The guide item is taken before the listing arrives and kept, so the test sees that an
    // existing item is updated.
    const LiveTvProgramItemPtr program = LiveTvProgramItemFactory::get(info);
    load(planned, {200, listing({"A", "B"})});
    // Both recordings have the same channel and start as the program, and the later one in the
    // listing wins.
    EXPECT_EQ(program->property("recordingId"), "B");
}

TEST_F(RecordingLists, OnlyANewerVersionReloads)
{
    // The order matters, because each case builds on the version left by those before it: 3 is new
    // once, then known, and 5 is new again. Both kinds of message share that version. Broken JSON,
    // a missing version and an unknown action have no effect, the last even with the higher
    // version 9.
    const std::tuple<QString, QString, int> cases[] = {
        {"recordings:updated", R"({"recordings_version": 3})", 1},
        {"recordings:updated", R"({"recordings_version": 3})", 0},
        {"favorite_shows:updated", R"({"recordings_version": 5})", 1},
        {"favorite_shows:updated", "{}", 0},
        {"recordings:updated", "{", 0},
        {"recordings:other", R"({"recordings_version": 9})", 0},
    };
    for (const auto &[action, params, loads] : cases) {
        // A fresh capture for each case keeps the lines of earlier cases out of the count.
        const LogCapture log;
        emit client().serverWebSocket()->recordingMessage(action, params);
        EXPECT_EQ(log.count("no need to load data"), loads) << qPrintable(action + params);
    }
}

} // namespace
} // namespace velmo::test
