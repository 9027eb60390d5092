// Settings, fonts, the queue of actions and the load timer.

#include "notes.h"

#include <host/actionqueue.h>
#include <host/fonts.h>
#include <host/loadingtimer.h>
#include <host/settings.h>

namespace velmo::test {
namespace {

using namespace browser;
using testing::ElementsAre;

TEST(Settings, AScreenSizeThatDoesNotParseIsLeftToDirectFB)
{
    qputenv("OPERA_FB_SIZE", "1280x720");
    // The environment counts only when no geometry is given. One that cannot be parsed yields -1
    // for both sides and one line in the log, and does not fall back to 1280x720.
    const std::tuple<std::optional<std::string>, int, int> cases[] = {{std::nullopt, 1280, 720},
                                                                      {"800X600", 800, 600},
                                                                      {"800*600", -1, -1},
                                                                      {"x600", -1, -1},
                                                                      {"800x", -1, -1}};
    for (const auto &[geometry, width, height] : cases) {
        HostSettings settings;
        settings.fb_size = geometry;
        applyScreenSettings(settings);
        EXPECT_EQ(std::pair(settings.width, settings.height), std::pair(width, height));
        EXPECT_EQ(logLines().filter("Error parsing screen").size(), width < 0);
    }
}

TEST(Fonts, OnlyFontFilesOfTheFolderItselfAreAdded)
{
    // The ending matches in either case and must come last. The name ab is shorter than an ending,
    // and the file in the folder below is not looked for.
    for (const char *name : {"Arial.TTF", "b.otf", "font.ttf.bak", "ab", "below/c.ttf"})
        writeFile(QString("/tmp/fonts/") + name, "");
    scanFonts("/tmp/fonts/");
    EXPECT_THAT(engineCalls(),
                testing::UnorderedElementsAre("font /tmp/fonts/Arial.TTF", "font /tmp/fonts/b.otf"));
}

TEST(ActionQueue, RunsCopiesInOrderUpToItsCapacity)
{
    OperaActionQueue queue;
    QStringList heard;
    NotificationAction::Handler handler;
    const auto notify = [&](std::string text) {
        GogiOperaEventData data;
        // The pointer leads into a string that dies when this lambda returns, so the action must
        // have made its own copy by then.
        data.text = text.c_str();
        return queue.add(
            std::make_unique<NotificationAction>(handler, nullptr, GOGI_EVENT_STATUS_TEXT, data));
    };
    handler = [&](GOGI_OperaWindow *, int, const GogiOperaEventData &data) {
        heard << data.text;
        // Adding from inside a running action must work, and the new action waits behind those
        // already queued: effect comes after second.
        if (heard.last() == "cause")
            notify("effect");
    };

    notify("cause");
    notify("second");
    queue.executeAll();
    EXPECT_THAT(heard, ElementsAre("cause", "second", "effect"));

    // The queue holds 200 actions. The 201st is refused and logged, and the earlier ones stay.
    for (int i = 1; i <= 201; ++i)
        EXPECT_EQ(notify(std::to_string(i)), i <= 200);
    queue.executeAll();
    EXPECT_EQ(heard.last(), "200");
    EXPECT_THAT(logLines(), ElementsAre("Action queue full, dropping action NotificationAction: 13"));
}

TEST(LoadingTimer, ARedirectIsPartOfTheLoad)
{
    // Times are passed in, so the test needs no real waiting. At 2100 ms the load has been over
    // for 1900 ms and nothing may be logged yet. The start at that moment joins the same load, so
    // the time counts from the first start to the last finish, 3005 ms. Of the three later looks
    // only one writes the line.
    const Clock::time_point start;
    LoadingTimer timer;
    timer.loadingStarted(start);
    timer.loadingFinished(start + 200ms);
    timer.showResult(start + 2100ms);
    timer.loadingStarted(start + 2100ms);
    timer.loadingFinished(start + 3005ms);
    for (const auto time : {5000ms, 5300ms, 9000ms})
        timer.showResult(start + time);
    EXPECT_THAT(logLines(), ElementsAre("URL loaded in 3.005"));
}

} // namespace
} // namespace velmo::test
