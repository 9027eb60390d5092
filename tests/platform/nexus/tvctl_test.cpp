/*
 * Runs the tvctl program against a board hosted in this process and compares what it prints, saves
 * and returns with what the tv helpers see. The cases are a screenshot with the state, a start
 * before there is a board, and wrong commands.
 */
#include "television.h"

#include <rig/canvas.h>
#include <rig/host.h>

using namespace velmo::test;

namespace {

TEST(Tvctl, SavesWhatTheTelevisionShows)
{
    const Host host;
    const Canvas canvas(0);
    canvas.show({10, 20, 30, 40}, 0xFF123456);
    ASSERT_TRUE(tv::waitForPixel(10, 20, QColor(0x12, 0x34, 0x56)));

    EXPECT_EQ(run({"tvctl", "screenshot", "/tmp/shot.png"}).status, 0);
    EXPECT_TRUE(QImage("/tmp/shot.png") == tv::screenshot());
    EXPECT_THAT(run({"tvctl", "state"}).output.toStdString(), testing::HasSubstr(R"("mode": "720p")"));
}

TEST(Tvctl, WaitsForATelevisionThatIsBeingSwitchedOn)
{
    Program early({"tvctl", "state"});
    // The program must be seen waiting before the host exists, or it might find a board at once
    // and the wait would go untested.
    ASSERT_TRUE(early.waitForOutput("waiting"));
    const Host host;
    EXPECT_EQ(early.waitForExit(), 0);
}

TEST(Tvctl, AWrongCommandSaysSoAndChangesNothing)
{
    const Host host;
    const velmo::json::Value before = tv::state();
    for (const char *command :
         {"dance", "key", "key Up Sideways", "hold Up", "hold Up soon", "ir 0x100000000", "ir 5 twice",
          "hdmi", "hdmi modes 720p,4k", "display refuse", "mcu interrupt 256", "mcu interrupt 2",
          "screenshot", "screenshot /nowhere/x.png"}) {
        const Outcome outcome = run(QStringList("tvctl") + QString(command).split(' '));
        EXPECT_EQ(outcome.status, 1) << command;
        EXPECT_TRUE(outcome.output.startsWith("tvctl: ")) << command;
    }
    // Compared with the state from before the first wrong command, so a lasting change by one of
    // them shows here.
    for (const char *part : {"hdmi", "input", "mcu"})
        EXPECT_TRUE(tv::state(part) == before.get(part)) << part;
}

} // namespace
