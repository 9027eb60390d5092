// The television's window, on a desktop of the box's own.

#include <rig/canvas.h>
#include <television.h>

#include <csignal>

// Last, for its macros.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace velmo::test {
namespace {

// Opaque colours with the alpha in the top byte, the form into which shows() brings a pixel.
constexpr uint32_t green = 0xFF00FF00, black = 0xFF000000;

// Each test gets an X server of its own, then a connection to it, then the television. The members
// are destroyed in reverse order, so the television and the connection end before the display they
// use.
class Desktop : public testing::Test {
protected:
    void SetUp() override
    {
        // Xvfb writes its display number to standard output, as -displayfd 1 asks, once it takes
        // connections.
        ASSERT_TRUE(xvfb.waitForOutput("7\n"));
        display.reset(XOpenDisplay(":7"));
        ASSERT_TRUE(display);
        server.emplace(QStringList(), QStringList{"DISPLAY=:7"});
        // Two matching windows would print two numbers, which toULong() turns into 0, so the check
        // below also demands a single window.
        window = xdotool("search --sync --onlyvisible --name Velmo").toULong();
        ASSERT_NE(window, 0u);
    }

    static QString xdotool(const QString &words)
    {
        // The words are split at spaces, so no single argument can contain one.
        const Outcome outcome = run(("xdotool " + words).split(' '), {"DISPLAY=:7"});
        EXPECT_EQ(outcome.status, 0) << outcome.output.toStdString();
        return outcome.output;
    }

    bool shows(int x, int y, uint32_t colour) const
    {
        return waitUntil([&] {
            XImage *image = XGetImage(display.get(), window, x, y, 1, 1, AllPlanes, ZPixmap);
            // The top byte of a 24-bit pixel carries no colour, so it is set to full: 0x00FF00
            // becomes 0xFF00FF00.
            const uint32_t seen = XGetPixel(image, 0, 0) | black;
            XDestroyImage(image);
            return seen == colour;
        });
    }

    // What a window manager would do.
    void resize(int width, int height) const { XResizeWindow(display.get(), window, width, height); }
    void focus() const
    {
        XSetInputFocus(display.get(), window, RevertToParent, CurrentTime);
        // Waits until the X server has handled the focus change, since xdotool sends its keys over
        // another connection.
        XSync(display.get(), false);
    }
    void close() const
    {
        // The message asks the program to close its window, which leaves it the chance to act on
        // that first.
        XEvent event = {ClientMessage};
        event.xclient.window = window;
        event.xclient.message_type = XInternAtom(display.get(), "WM_PROTOCOLS", false);
        event.xclient.format = 32;
        event.xclient.data.l[0] = long(XInternAtom(display.get(), "WM_DELETE_WINDOW", false));
        XSendEvent(display.get(), window, false, NoEventMask, &event);
        XFlush(display.get());
    }

    Program xvfb{{"Xvfb", ":7", "-screen", "0", "1400x900x24", "-displayfd", "1", "-extension", "GLX"}};
    std::unique_ptr<Display, int (*)(Display *)> display{nullptr, XCloseDisplay};
    Window window = 0;
    std::optional<Server> server;
};

TEST_F(Desktop, TheWindowShowsThePictureTakesKeysAndPowersOffWhenClosed)
{
    const Canvas canvas(0);
    canvas.show({640, 360, 640, 360}, green);
    EXPECT_TRUE(shows(640, 360, green));
    EXPECT_TRUE(shows(639, 360, black));

    // Half the size, between two black bars.
    resize(640, 560);
    // The 1280x720 picture shrinks to 640x360, with bars of (560 - 360) / 2 = 100 above and below.
    // The green corner moves to (320, 280), and the picture ends at y = 460.
    EXPECT_TRUE(shows(325, 285, green));
    EXPECT_TRUE(shows(639, 465, black));

    focus();
    xdotool("key ctrl+Up x Return");
    EXPECT_TRUE(tv::waitForState("input.lastCodes.0.code", "0x800f0422"));

    close();
    EXPECT_TRUE(waitUntil([] { return readFile("/tmp/calls") == "poweroff\n"; }));
    server->signal(SIGTERM);
    EXPECT_EQ(server->waitForExit(), 0);
}

} // namespace
} // namespace velmo::test
