// The real skin on a guide that the test fills, with a clock that it sets.

#include "guidetest.h"

#include "livetv/livetv.h"
#include "recordings/recordingsmodel.h"
#include "settings/localsettings.h"
#include "view/declarativeview.h"

#include <onair.h>
#include <support/logcapture.h>

#include <QQmlComponent>
#include <QQuickItem>
#include <QSignalSpy>
#include <QTest>

namespace velmo::test {
namespace {

// Runs the client with its skin on the guide's test data: keys go in through press(), and shows()
// waits until the texts on the screen contain what is expected. The settings are made in the
// constructor, before switchOn() loads the skin. As screen() joins the texts with bars, an
// expected "|3.1|K3.1|" also fixes their order and that no other text lies between them.
class Screens : public GuideTest {
protected:
    Screens()
    {
        client().localSettings()->setFtuInitialState(LocalSettings::DONE);
        client().deviceSettings()->setTime24(false);
        client().deviceSettings()->setLiveTVModulation("8VSB");
        client().deviceSettings()->save();
        // Waits so that the save is over before the test begins.
        client().deviceSettings()->waitForSave();
    }

    // A message from QML fails the test even if the screen looks right. The log is a member of
    // this class, so it outlives this body.
    ~Screens() override { EXPECT_EQ(log.lines().filter(QRegExp(R"(\.qml:\d|QML )")).join('\n'), ""); }

    /// Starts on the home screen.
    void switchOn()
    {
        client().loadSkin("velmo");
        client().loadTranslation();
        ASSERT_TRUE(client().show("main.qml", false));
        // Keys go to the item in focus, so pressing waits until there is one.
        ASSERT_TRUE(waitUntil([] { return root()->hasActiveFocus(); }));
        press({Qt::Key_Home});
    }

    void openGuide()
    {
        switchOn();
        press({Qt::Key_Right, Qt::Key_Return});
    }

    static QQuickItem *root() { return client().declarativeView()->rootObject(); }

    static void press(const QList<Qt::Key> &keys)
    {
        for (const Qt::Key key : keys)
            QTest::keyClick(client().declarativeView(), key);
    }

    /// The texts on the screen, line by line: "|3.1|K3.1|News|".
    static QString screen()
    {
        // Sorted by line, then from left to right. Texts share a line if their centres fall into
        // the same band of 36 pixels: 40 and 70 both give 1.
        QMultiMap<std::pair<int, int>, QString> texts;
        // Takes inSight by value, so that a clip narrows the view for an item's children but not
        // for its siblings.
        const std::function<void(QQuickItem *, QRectF)> collect = [&](QQuickItem *item, QRectF inSight) {
            const QRectF place = item->mapRectToItem(root(), item->boundingRect());
            // Returns before the children are visited: an item's opacity does not include its
            // parent's, so a child of a transparent item would pass this test by itself.
            if (!item->isVisible() || item->opacity() == 0)
                return;
            if (item->clip())
                inSight &= place;
            if (item->inherits("QQuickText") && inSight.intersects(place))
                texts.insert({int(place.center().y()) / 36, int(place.x())},
                             item->property("text").toString());
            for (QQuickItem *child : item->childItems())
                collect(child, inSight);
        };
        collect(root(), root()->boundingRect());
        return "|" + QStringList(texts.values()).join('|') + "|";
    }

    static testing::AssertionResult shows(const QString &text)
    {
        if (waitUntil([&] { return screen().contains(text); }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << qPrintable(screen());
    }

    static void addAt(const QString &startUtc, int minutes, const QString &title)
    {
        const auto start = quint32(QDateTime::fromString(startUtc, Qt::ISODate).toSecsSinceEpoch());
        // Starts a second after the full minute, which the grid is expected to draw as the minute
        // itself.
        guide().addProgram("3.1", start + 1, minutes * 60, 1, title, "", "");
    }

    static void setUtc(const QString &time) { WallClock::replace(QDateTime::fromString(time, Qt::ISODate)); }

    LogCapture log{LOG_LEVEL_INFO};
};

TEST_F(Screens, TheBroadcastFillsTheGridHoweverOftenAScanInterruptsIt)
{
    const auto channel = [](const QString &number, const QString &title) {
        return onair::channel(number, "KAIR",
                              {{"program", programOf(number)},
                               {"shows", QJsonArray{onair::show(title, 180, "All about " + title)}}});
    };
    onair::broadcast({onair::station(57, {channel("3.1", "Football"), channel("23.1", "El Niño")})});
    WallClock::restore();
    openGuide();

    LiveTV *tv = client().liveTV();
    for (int round = 0; round < 50; ++round) {
        // Made before the scan so that no change of state is missed. Without it the wait below
        // could take a scan that has not begun for one that has ended.
        QSignalSpy states(tv, &LiveTV::scanStateChanged);
        tv->startScan();
        // The pauses here, 0 to 40 ms, repeat after 5 rounds and those below, 0 to 120 ms, after
        // 7, so a pair of them comes back only after 35 rounds.
        runFor(round % 5 * 10ms);
        tv->stopScan();
        ASSERT_TRUE(waitUntil([&] { return !states.isEmpty() && !tv->scanRunning(); }));
        runFor(round % 7 * 20ms);
    }
    EXPECT_TRUE(shows("|All about Football|"));
    EXPECT_TRUE(shows("|23.1|K23.1|El Niño|"));
}

TEST_F(Screens, TheGridFillsWhileItIsOpenAndFollowsTheClocksForm)
{
    openGuide();
    EXPECT_TRUE(shows("|Today|10:00 AM|10:30 AM|11:00 AM|11:30 AM|3.1|K3.1|No program information|7.1|"));

    add("3.1", "10:00", "11:00", "Football", 12);
    add("23.1", "10:00", "11:00", "<b>Cooking</b>", 1);
    announce();
    EXPECT_TRUE(shows("|3.1|K3.1|Football|No program information|7.1|K7.1|No program information|23.1|K23.1|"
                      "<b>Cooking</b>|"));
    // 11:00 less 43 minutes puts the clock at 10:17, within the half hour where the ruler begins.
    EXPECT_TRUE(shows("|10:00 AM – 11:00 AM  ·  43 min left|TV-G|About it|"));

    client().deviceSettings()->setTime24(true);
    client().deviceSettings()->setTimezone("America/Halifax");
    // TZ in the environment would outweigh the zone just set. Halifax is an hour ahead, so the
    // ruler's 10:00 AM turns into 11:00.
    qunsetenv("TZ");
    client().deviceSettings()->save();
    EXPECT_TRUE(shows("|Today|11:00|11:30|12:00|12:30|"));
}

TEST_F(Screens, TheRemoteWalksThroughTimeAndBackToNow)
{
    add("3.1", "10:00", "10:30", "A");
    add("3.1", "10:30", "13:30", "Long");
    add("3.1", "13:30", "14:00", "Last");
    add("7.1", "10:00", "13:00", "B");
    add("7.1", "13:00", "14:00", "C");
    openGuide();

    // Each step goes on from where the last has ended. Right on Long first moves the ruler by an
    // hour, since Long runs on past the edge to 1:30 PM; three more presses bring Last into focus.
    // The second Up leaves Long and Down returns to it. After the details, two Escapes lead back
    // to the programme that is on now, and another one leaves the guide.
    const std::tuple<QList<Qt::Key>, QString, QString> steps[] = {
        {{Qt::Key_Left}, "|A|10:00 AM – ", "Today|10:00 AM|"},
        {{Qt::Key_Right}, "|Long|Today  ·  10:30 AM – 1:30 PM  ·  3 h|", "Today|10:00 AM|"},
        {{Qt::Key_Right}, "|Long|Today", "Today|11:00 AM|"},
        {{Qt::Key_Right, Qt::Key_Right, Qt::Key_Right}, "|Last|Today", "Today|12:00 PM|"},
        {{Qt::Key_Down}, "|C|Today", "Today|12:00 PM|"},
        {{Qt::Key_Left, Qt::Key_Left}, "|B|10:00 AM – ", "Today|11:00 AM|"},
        {{Qt::Key_Up, Qt::Key_Up, Qt::Key_Down, Qt::Key_Return}, "|Close|", "|Long|"},
        {{Qt::Key_Escape, Qt::Key_Escape}, "|A|10:00 AM – ", "Today|10:00 AM|"},
        {{Qt::Key_Escape}, "|On now|", "|Settings|"},
    };
    for (const auto &[keys, inFocus, alsoShown] : steps) {
        press(keys);
        EXPECT_TRUE(shows(inFocus)) << qPrintable(inFocus);
        EXPECT_TRUE(shows(alsoShown)) << qPrintable(alsoShown);
    }
}

TEST_F(Screens, TheGridMovesOnAtMidnightAtTheChangesOfSummerTimeAndWithTheClock)
{
    // In spring 3:00 AM follows 1:30 AM on the ruler, as the hour from 2:00 is skipped; in autumn
    // the hour from 1:00 comes twice. The guide stays open throughout, and from the first case to
    // the second the clock goes back by months.
    const struct {
        QString before, change, rulerBefore, rulerAfter;
    } cases[] = {
        {"2031-07-10T03:59:58Z", "2031-07-10T04:00:00Z", "11:30 PM|12:00 AM|12:30 AM", "12:00 AM|12:30 AM"},
        {"2031-03-09T06:59:58Z", "2031-03-09T07:00:00Z", "1:30 AM|3:00 AM|3:30 AM", "3:00 AM|3:30 AM"},
        {"2031-11-02T05:59:58Z", "2031-11-02T06:00:00Z", "1:30 AM|1:00 AM|1:30 AM",
         "1:00 AM|1:30 AM|2:00 AM"},
    };
    openGuide();
    for (const auto &[before, change, rulerBefore, rulerAfter] : cases) {
        const QDateTime changeTime = QDateTime::fromString(change, Qt::ISODate);
        addAt(changeTime.addSecs(-3600).toString(Qt::ISODate), 60, "Before");
        addAt(change, 60, "After");
        // Ten minutes before the change, Before is still on. The clock is then set two seconds
        // short of it, and the grid has to move on by itself.
        WallClock::replace(changeTime.addSecs(-600));
        EXPECT_TRUE(shows("|Today|" + rulerBefore));
        EXPECT_TRUE(shows("|K3.1|Before|After|"));
        setUtc(before);
        EXPECT_TRUE(shows("|Today|" + rulerAfter));
        EXPECT_TRUE(shows("|K3.1|After|"));
        EXPECT_TRUE(shows("1 h left"));
    }
}

TEST_F(Screens, TheHomeScreenAndTheBannerChangeProgrammesByThemselves)
{
    add("3.1", "10:00", "11:00", "First");
    add("3.1", "11:00", "11:30:30", "Second");
    add("3.1", "11:30:30", "12:00", "Third");
    add("7.1", "11:00", "12:00", "Late");
    switchOn();
    EXPECT_TRUE(shows("|On now|3.1  K3.1|First|Live TV|"));
    setClock("10:59:58");
    EXPECT_TRUE(shows("|3.1  K3.1|7.1  K7.1|Second|Late|"));

    press({Qt::Key_Up, Qt::Key_Return});
    EXPECT_TRUE(shows("|Next: Third|"));
    // Second ends at 11:30:30, so the banner has to follow the programme's own end and not the
    // half hour.
    setClock("11:30:28");
    EXPECT_TRUE(shows("|Third|"));
    press({Qt::Key_Return, Qt::Key_Down});
    // This is Late, with 29 and a half minutes to go, shown as 30.
    EXPECT_TRUE(shows("|11:00 AM – 12:00 PM  ·  30 min left|"));
    press({Qt::Key_Home});
    setClock("10:30");
    EXPECT_TRUE(shows("|3.1  K3.1|First|Live TV|"));
}

TEST_F(Screens, RecordingsHaveATileOnlyWhileThereAreSome)
{
    switchOn();
    EXPECT_TRUE(shows("|Guide|Media|"));

    // The probe gets hold of the list that the skin itself shows, so that the test can fill it
    // directly.
    QQmlComponent probe(client().declarativeEngine());
    probe.setData(
        "import QtQml 2.15; import Velmo.State 1.0; QtObject { property var list: Recordings.recent }", {});
    const std::unique_ptr<QObject> holder(probe.create(client().declarativeView()->rootContext()));
    auto *recent = qobject_cast<RecordingsModel *>(holder->property("list").value<QObject *>());
    recent->storeRecordingsListing(QString(R"([{"id": "r", "start": %1, "end": %2, "recording_status": "ok",
        "program_data": {"title": "Harbor Street", "synopsis": "A storm"}}])")
                                       .arg(at("08:00"))
                                       .arg(at("08:30"))
                                       .toUtf8());
    EXPECT_TRUE(shows("|Guide|Recordings|Media|"));
    press({Qt::Key_Right, Qt::Key_Right, Qt::Key_Return});
    EXPECT_TRUE(shows("|Harbor Street|Today  8:00 AM|"));
    press({Qt::Key_Right, Qt::Key_Return});
    EXPECT_TRUE(shows("|A storm|"));

    press({Qt::Key_Escape});
    for (const auto &[status, row] : {std::pair("future_conflict", "|Soon|Clashes with another|"),
                                      std::pair("future_no_channel", "|Soon|Channel missing|")}) {
        recent->storeRecordingsListing(
            QString(R"([{"id": "r", "recording_status": "%1", "program_data": {"title": "Soon"}}])")
                .arg(status)
                .toUtf8());
        EXPECT_TRUE(shows(row));
    }
    // A recording without a single field still has to get a row and details that open.
    recent->storeRecordingsListing("[{}]");
    EXPECT_TRUE(shows("|No program information|"));
    press({Qt::Key_Return});
    EXPECT_TRUE(shows("|Close|"));
    EXPECT_FALSE(screen().contains(" – ")) << qPrintable(screen()); // It has no times.
    press({Qt::Key_Escape});
    // No key follows: the screen has to give way to the home screen by itself once the list is
    // empty.
    recent->storeRecordingsListing("[]");
    EXPECT_TRUE(shows("|Guide|Media|"));
}

} // namespace
} // namespace velmo::test
