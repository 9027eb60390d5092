// server, the board, Qt's platform plug-in and the keyboard driver together, with the test scene as `client`.

#include <deck.h>
#include <requests.h>
#include <scene.h>
#include <television.h>

#include <csignal>

namespace velmo::test {
namespace {

// Runs the test scene as a client of the server and judges both by screenshots, by the server's
// state and by what the scene prints. showsScene polls until three known places have the right
// colours, and pictureMoves then tells a live picture from a frozen one. The lamp is expected
// green until keys have come and red afterwards, so its colour also tells an old scene from a new
// one. Keys are pressed only once a scene is on the screen or holds the input.
const QString Green = "#00ff00", Red = "#ff0000", PanelOverBlack = "#000080";

/// Until the scene's lamp and panel are where they belong in this part of the screen.
testing::AssertionResult showsScene(const QRect &area = {0, 0, 1280, 720}, const QString &lamp = Green)
{
    QStringList seen;
    const bool came = waitUntil([&] {
        const QImage picture = tv::screenshot();
        seen.clear();
        for (const QPoint &place : {Scene::Lamp, Scene::Panel, Scene::Clear}) {
            // Scene places count in 1920x1080 and shrink into the area: in the right half {960, 0,
            // 960, 1080} a place at x 480 is looked for at 960 + 480 * 960 / 1920 = 1200.
            const QPoint at =
                area.topLeft() + QPoint(place.x() * area.width() / 1920, place.y() * area.height() / 1080);
            // Until a new mode has arrived the picture can be smaller than the area; "nothing"
            // equals no colour, so the wait goes on.
            seen << (picture.valid(at) ? picture.pixelColor(at).name() : "nothing");
        }
        return seen == QStringList{lamp, PanelOverBlack, "#000000"};
    });
    return testing::AssertionResult(came) << "the screen shows " << seen.join(", ").toStdString();
}

bool pictureMoves()
{
    // Any difference from this one screenshot counts, a late change of mode too, so callers wait
    // for the expected picture first.
    const QImage before = tv::screenshot();
    return waitUntil([&] { return tv::screenshot() != before; });
}

struct Television : testing::Test {
    void SetUp() override { ASSERT_TRUE(showsScene()); }

    // Optional, so that a test can end either one and start another; the scene, declared last,
    // goes before the server.
    std::optional<Server> server{std::in_place};
    std::optional<Scene> scene{std::in_place};
};

TEST_F(Television, NoTapIsLostFromTheRemoteOrFromAPhone)
{
    // F2 comes last, so its release means that the remote's taps are through before the phone's
    // begin. The doubled keys would show two taps merged into one.
    tv::press("Up Up Select F2");
    ASSERT_TRUE(scene->waitForOutput("released F2"));
    for (const QByteArray key : {"Back", "Back", "Info"})
        ASSERT_TRUE(tellServer("key_press", R"("key":")" + key + '"'));
    ASSERT_TRUE(scene->waitForOutput("released Tab"));

    QStringList expected;
    for (const QString key : {"Up", "Up", "Return", "F2", "Escape", "Escape", "Tab"})
        expected << "pressed " + key << "released " + key;
    EXPECT_EQ(scene->keys(), expected.join(", "));
    EXPECT_TRUE(showsScene({0, 0, 1280, 720}, Red));
}

TEST_F(Television, AHeldKeyRepeats)
{
    tv::hold("Down", 20s);
    ASSERT_TRUE(scene->waitForOutput("released Down again"));
    EXPECT_TRUE(
        scene->keys().startsWith("pressed Down, released Down, pressed Down again, released Down again"));
}

TEST_F(Television, AMovingPictureFollowsEveryMode)
{
    tv::press("PlayPause");
    // The order matters: both 3D modes split the 1080p picture of the first step, and 480p must
    // bring back one whole picture without a call that ends 3D.
    const struct {
        QByteArray action, members;
        QSize size;
        QList<QRect> halves;
    } steps[] = {
        {"set_resolution", R"("resolution":"1080p")", {1920, 1080}, {{0, 0, 1920, 1080}}},
        {"set_3d", R"("mode":"lr")", {1920, 1080}, {{0, 0, 960, 1080}, {960, 0, 960, 1080}}},
        {"set_3d", R"("mode":"ou")", {1920, 1080}, {{0, 0, 1920, 540}, {0, 540, 1920, 540}}},
        {"set_resolution", R"("resolution":"480p")", {720, 480}, {{0, 0, 720, 480}}},
        {"set_resolution", R"("resolution":"720p")", {1280, 720}, {{0, 0, 1280, 720}}},
    };
    for (const auto &step : steps) {
        SCOPED_TRACE(step.members.constData());
        ASSERT_TRUE(tellServer(step.action, step.members));
        EXPECT_TRUE(tv::waitForState("planes.0.surface.0", step.size.width()));
        EXPECT_TRUE(tv::waitForState("planes.0.surface.1", step.size.height()));
        for (const QRect &half : step.halves)
            EXPECT_TRUE(showsScene(half, Red));
        EXPECT_EQ(tv::screenshot().size(), step.size);
        EXPECT_TRUE(pictureMoves());
    }
}

TEST_F(Television, AMovingPictureComesBackWithTheCable)
{
    tv::press("PlayPause");
    tv::command("hdmi off");
    EXPECT_TRUE(tv::waitForPixel(160, 160, Qt::black));
    tv::command("hdmi on");
    EXPECT_TRUE(showsScene({0, 0, 1280, 720}, Red));
    EXPECT_TRUE(pictureMoves());

    tv::command("hdmi modes 1080p");
    EXPECT_TRUE(showsScene({0, 0, 1920, 1080}, Red));
    EXPECT_TRUE(pictureMoves());
}

TEST_F(Television, AFilmShowsWhereNothingIsDrawnAndThroughThePanel)
{
    Deck deck;
    ASSERT_TRUE(deck.play(media::path("silent.mp4")));
    // The film has colour bars at the top, a changing code in the middle, and is dark grey below.
    EXPECT_TRUE(tv::waitForPixel(1200, 60, Qt::white, 8));
    // Over black the panel is 0, 0, 128; over the film's grey of 24 its blue is added, which gives
    // 24, 24, 152.
    EXPECT_TRUE(tv::waitForPixel(130, 560, {24, 24, 24 + 128}, 8));
    EXPECT_EQ(tv::pixel(160, 160), Qt::green);
    EXPECT_TRUE(pictureMoves());
}

TEST_F(Television, NothingIsComposedOnceTheMovementEnds)
{
    tv::press("PlayPause");
    // Without a tick first, a scene that never moved would pass.
    ASSERT_TRUE(scene->waitForOutput("tick"));
    tv::press("PlayPause");
    EXPECT_TRUE(waitUntil([] {
        const auto before = tv::state("compositor.compositions").asInt();
        runFor(500ms);
        return tv::state("compositor.compositions").asInt() == before;
    }));
}

TEST_F(Television, AKilledProgramLeavesADarkPlaneAndCanJoinAgain)
{
    scene.reset();
    EXPECT_TRUE(tv::waitForPixel(160, 160, Qt::black));
    EXPECT_TRUE(tv::waitForState("input.clients.0.held", false));

    scene.emplace();
    EXPECT_TRUE(showsScene());
    tv::press("Left");
    EXPECT_TRUE(scene->waitForOutput("released Left"));
}

TEST_F(Television, AProgramOutlivesAKilledServerAndJoinsTheNext)
{
    tv::press("PlayPause");
    ASSERT_TRUE(scene->waitForOutput("released Play"));
    server.reset();
    // Counted after the server has gone, so two further ticks prove that the program runs on
    // without it.
    const int ticks = scene->output().count("tick");
    EXPECT_TRUE(waitUntil([&] { return scene->output().count("tick") >= ticks + 2; }));

    server.emplace(QStringList{"-res", "1", "-3d", "0"});
    // Red means the old scene with its state, now in the right half of a side-by-side picture.
    EXPECT_TRUE(showsScene({960, 0, 960, 1080}, Red));
    EXPECT_TRUE(pictureMoves());
    ASSERT_TRUE(tv::waitForState("input.clients.0.held", true));
    tv::press("Right");
    EXPECT_TRUE(scene->waitForOutput("released Right"));
}

TEST_F(Television, BothEndInGoodOrder)
{
    tv::press("PlayPause");
    ASSERT_TRUE(scene->waitForOutput("released Play"));
    scene->signal(SIGINT);
    EXPECT_EQ(scene->waitForExit(), 0);
    server->signal(SIGTERM);
    EXPECT_EQ(server->waitForExit(), 0);
}

TEST(TelevisionStart, AProgramThatComesBeforeTheServerWaitsForIt)
{
    Scene scene;
    // The scene begins with 720p on its own and must change to the server's 480p.
    ASSERT_TRUE(scene.waitForOutput("mode 720p"));
    const Server server({"-res", "2"});
    EXPECT_TRUE(showsScene({0, 0, 720, 480}));
    tv::press("Home");
    EXPECT_TRUE(scene.waitForOutput("released Home"));
}

} // namespace
} // namespace velmo::test
