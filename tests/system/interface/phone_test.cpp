// The television, worked from a phone.

#include "viewer.h"

#include <media.h>
#include <phone/phone.h>
#include <streamserver.h>
#include <upnp.h>

namespace velmo::test {
namespace {

const char *const nothingPlays =
    R"({"album":"","artist":"","duration":"00:00:00","durationMS":0,"paused":false,)"
    R"("playing":false,"thumb":"","time":"00:00:00","timeMS":0,"title":"","url":""})";

// Gives each test a client on the home screen and a phone connected to it. Both are optionals
// because the settings file has to be written before the client starts, and because a test that
// restarts the client needs a new phone as well. The phone is declared last and so goes first,
// while the client it talks to still exists.
class FromAPhone : public testing::Test {
protected:
    void SetUp() override
    {
        Viewer::skipSetup();
        viewer.emplace();
        // There and back, so that keys are known to arrive and none is still on its way.
        ASSERT_TRUE(viewer->sees("home/HomePage"));
        ASSERT_TRUE(viewer->walks({{"Select", "livetv/ScanPage"}, {"Back", "home/HomePage"}}));
        phone.emplace();
    }

    /// The result as JSON text.
    QString call(const QString &method, const QString &params = {})
    {
        // Texts keep the comparisons short and strict: true, "true" and 1 would be easily confused
        // as variants, and a whole object is compared at once.
        return json::FastWriter().write(phone->call(method, params));
    }

    // Takes the names of the remote control's keys, parted by single blanks: "Up Right" calls
    // pressUpKey and then pressRightKey.
    void press(const QString &keys)
    {
        for (const QString &key : keys.split(' '))
            EXPECT_EQ(call("press" + key + "Key"), "true");
    }

    bool comesTo(const QString &method, const QString &member, const QVariant &value)
    {
        // An answer that is not an object, such as an error text, becomes an empty map. Its member
        // then equals none of the awaited values, and the waiting goes on.
        return waitUntil([&] { return phone->call(method).toMap()[member] == value; });
    }

    std::optional<Viewer> viewer;
    std::optional<Phone> phone;
};

TEST_F(FromAPhone, EveryMethodChecksItsParametersAndAnswers)
{
    // One row serves the methods that share a result. A row without a parameter describes methods
    // that take none; the others take exactly one, whose value is written as JSON.
    const struct {
        QString methods;
        QString result;
        QString parameter = {};
        QString value = {};
    } rows[] = {
        {"pressUpKey pressDownKey pressLeftKey pressRightKey pressInfoKey pressPlayPauseKey pressSelectKey "
         "pressBackKey pressHomeKey play pause stop volumeUp volumeDown",
         "true"},
        {"volume toggleMute", "100.0"},
        {"version", "1.0"},
        {"getTimePercent", "0"},
        {"keyboardState", R"({"active":false,"hidden":false,"text":""})"},
        {"playerState", R"({"paused":false,"playing":false,"seekable":false,"stream":""})"},
        {"getTime", R"({"paused":false,"playing":false,"time":0,"total":0})"},
        {"getNowPlayingInfo", nothingPlays},
        {"setText", "false", "newText", R"("a")"},
        {"setVolume", "true", "newVolume", "30"},
        {"seek", "true", "miliSecs", "1000"},
        {"seekPercent", "true", "percent", "50"},
        {"playFile", "true", "fileName", R"("/media/absent.mp4")"},
        {"shutdown", "true", "retVal", "3"},
    };
    // The box's own list of methods is crossed off row by row. What is left at the end has no row,
    // so a new method fails the test until it gets one.
    QStringList described;
    for (const QVariant &procedure : phone->call("system.describe").toMap()["procs"].toList())
        described << procedure.toMap()["name"].toString();
    EXPECT_EQ(described.size(), 28);

    for (const auto &row : rows) {
        for (const QString &method : row.methods.split(' ')) {
            SCOPED_TRACE(method.toStdString());
            EXPECT_TRUE(described.removeOne(method));
            const auto named = [](const QString &name, const QString &value) {
                return "{\"" + name + "\":" + value + '}';
            };
            const bool takesOne = !row.parameter.isEmpty();
            // The wrong number for either kind: nothing where one is needed, and one too many
            // where none is taken.
            EXPECT_EQ(phone->call(method, takesOne ? "" : "[1]"), "error: Invalid num of args");
            EXPECT_EQ(phone->call(method, named("other", "1")),
                      takesOne ? "error: Missing param" : "error: Invalid num of args");
            if (takesOne) {
                EXPECT_EQ(phone->call(method, "[true]"), "error: Incorrect param type");
                EXPECT_EQ(phone->call(method, named(row.parameter, "[]")), "error: Incorrect param type");
            }
            // First with the parameter by name, further down by position. For a method without
            // parameters these become {} and [].
            EXPECT_EQ(call(method, takesOne ? named(row.parameter, row.value) : "{}"), row.result);
            // This call ends the client with the status it was given, here 3. The call by position
            // still has to come, so it needs a new client and a new phone. That second call ends
            // the client for good, which is why this row must stay the last one.
            if (method == "shutdown") {
                EXPECT_EQ(viewer->client().waitForExit(), 3);
                viewer->restartClient();
                phone.emplace();
            }
            EXPECT_EQ(call(method, '[' + row.value + ']'), row.result);
        }
    }
    EXPECT_EQ(described, QStringList());
    EXPECT_EQ(viewer->client().waitForExit(), 3);
}

TEST(StartingBox, AnswersThoseWhoAskWhileTheInterfaceIsBeingBuilt)
{
    Viewer::skipSetup();
    // No wait for the home screen, unlike in the fixture: the requests are meant to arrive while
    // the client is still starting.
    Viewer viewer;
    Phone phone;
    EXPECT_EQ(askBox(12789, "GET /apps/YouTube").status, 200);
    EXPECT_EQ(json::FastWriter().write(phone.call("getNowPlayingInfo")), nothingPlays);
    // The key is accepted before there may be a window for it, and must not be lost: it has to
    // open the page under the home screen's first focus.
    EXPECT_EQ(phone.call("pressSelectKey"), true);
    EXPECT_TRUE(viewer.sees("livetv/ScanPage"));
}

TEST_F(FromAPhone, KeysMoveTheFocusAndTextsFillTheField)
{
    ASSERT_TRUE(viewer->walks({{"[Settings] Select [About]", "settings/SettingsPage"}}));
    press("Up Right Select");
    ASSERT_TRUE(comesTo("keyboardState", "active", true));
    // Markup and an accent have to come back unchanged, and to be saved that way.
    EXPECT_EQ(call("setText", R"(["<b>Salón"])"), "true");
    EXPECT_EQ(call("keyboardState"), R"({"active":true,"hidden":false,"text":"<b>Salón"})");
    press("PlayPause");
    EXPECT_TRUE(waitForSetting("devicesettings.json", "manual_name", "<b>Salón"));
    EXPECT_TRUE(comesTo("keyboardState", "active", false));
}

TEST_F(FromAPhone, AHiddenTextIsNeitherAnsweredNorLogged)
{
    ASSERT_TRUE(viewer->walks({{"[Settings] Select [Parental control] Right Select", "Keyboard"}}));
    ASSERT_TRUE(comesTo("keyboardState", "hidden", true));
    EXPECT_EQ(call("setText", R"({"newText":"xyz"})"), "true");
    EXPECT_EQ(call("keyboardState"), R"({"active":true,"hidden":true,"text":""})");
    // The log line shows that the text has been dealt with. Looking for "xyz" earlier would prove
    // nothing.
    ASSERT_TRUE(viewer->client().waitForOutput("requested a text set"));
    EXPECT_FALSE(viewer->client().output().contains("xyz"));
}

TEST_F(FromAPhone, ThePinCannotBeGuessed)
{
    // The fixture's client is already running, so it has to be restarted to read this PIN, and the
    // phone has to connect anew.
    writeFile("/.velmo/devicesettings.json", R"({"parental": {"lock_code": "0007"}})");
    viewer->restartClient();
    phone.emplace();
    ASSERT_TRUE(viewer->walks({{"[Settings] Select [About] Right [Factory reset] Select", "Keyboard"}}));
    // Tries 0000 to 0019, each padded to four digits, so the eighth text is the right PIN, 0007.
    // If setting a text were enough to confirm it, the keyboard would be gone afterwards.
    for (int pin = 0; pin < 20; ++pin)
        call("setText", QString(R"(["%1"])").arg(pin, 4, 10, QChar('0')));
    EXPECT_THAT(call("keyboardState").toStdString(), testing::HasSubstr(R"("active":true)"));
}

TEST_F(FromAPhone, AFilmIsPlayedPausedSoughtAndStopped)
{
    StreamServer web;
    const QUrl film = web.serve("/film.mp4", readFile(media::path("h264-aac.mp4")));
    // The same address with a login and a token added. The film is played from this one, but the
    // information about it must show the plain address.
    QUrl secret = film;
    secret.setUserInfo("ann:secret");
    secret.setQuery("token=secret");
    call("playFile", "[\"" + secret.toString() + "\"]");
    ASSERT_TRUE(viewer->sees("player/PlayerPage"));
    ASSERT_TRUE(comesTo("playerState", "playing", true));
    call("pause");
    ASSERT_TRUE(comesTo("playerState", "paused", true));

    call("seek", "[5000]");
    EXPECT_TRUE(media::waitForTime(4950, 5050));
    // The film lasts 12 seconds, so 25 percent is 3000 ms, with 50 ms allowed to either side.
    call("seekPercent", "[25]");
    EXPECT_TRUE(media::waitForTime(2950, 3050));
    EXPECT_TRUE(waitUntil([&] { return qAbs(phone->call("getTimePercent").toInt() - 25) <= 1; }));
    const QVariantMap info = phone->call("getNowPlayingInfo").toMap();
    EXPECT_EQ(info["duration"], "00:00:12");
    EXPECT_EQ(info["type"], 1);
    EXPECT_EQ(info["url"], film.toString());

    // The film is paused at this point, so the same call sets it going again, and its tone is
    // heard.
    call("pause");
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    call("stop");
    EXPECT_TRUE(viewer->sees("home/HomePage"));
    EXPECT_TRUE(waitUntil([&] { return call("getNowPlayingInfo") == nothingPlays; }));
}

TEST_F(FromAPhone, EveryFormatShowsItsPictureAndPlaysItsSound)
{
    for (const char *name :
         {"mpeg2-ac3.ts", "h264-aac.ts", "h264-flac.mkv", "mpeg2-pcm.mkv", "h264-mp3.avi"}) {
        SCOPED_TRACE(name);
        call("playFile", "[\"" + media::path(name) + "\"]");
        EXPECT_TRUE(media::waitForTime(200, 11000));
        EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
        call("stop");
        // Without silence in between, the tone of the last file could be taken for that of the
        // next one.
        ASSERT_TRUE(media::waitForTone(0));
    }
}

} // namespace
} // namespace velmo::test
