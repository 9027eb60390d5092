/*
 * Starts the browser on a framebuffer, lays out its windows and passes input on to them. configure
 * reads the arguments and then the environment, and createWindows turns those settings into
 * windows. It also creates the dialogs and the input, which inputDescriptors, serveInput and
 * afterSlices use without a check, so it has to run before them. afterSlices also hides the status
 * window once its time has come.
 */
#include "standalonehost.h"

#include <crash/stacktrace.h>
#include <host/log.h>

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace velmo::browser {

namespace {

constexpr int navigationHeight = 34;
constexpr int statusHeight = 40;
constexpr int fallbackBorderWidth = 40;
constexpr int navigationRenderingMode = 6;

// Unset gives 0 and text without a leading number gives the fallback of 40. A number followed by
// other text counts, so "12px" is 12.
int readBorderWidth()
{
    const char *text = verbose_getenv("OPERA_FB_BORDERWIDTH", "get width of bleed margins on framebuffer");
    if (!text)
        return 0;
    char *end = nullptr;
    const long width = std::strtol(text, &end, 10);
    // strtol leaves end at the start when it finds no digits. The clamp keeps the later sums with
    // the screen size small: 100000 becomes 32767.
    if (end != text)
        return int(std::clamp<long>(width, SHRT_MIN, SHRT_MAX));
    LOG_ERROR(
        "Error parsing border width in OPERA_FB_BORDERWIDTH, \"%s\" is not a number. Please set it to the "
        "desired width of the border, in pixels.",
        text);
    return fallbackBorderWidth;
}

// Puts off hiding a window until the action queue runs it. The window isn't owned and must still
// exist by then.
class HideWindowAction : public OperaAction {
public:
    explicit HideWindowAction(GOGI_OperaWindow *window) : m_window(window) {}
    void execute() override { op_hide_window(m_window); }
    std::string Type() const override { return "HideWindowAction"; }

private:
    GOGI_OperaWindow *const m_window;
};

} // namespace

void StandaloneHost::configure(int argc, char **argv)
{
    StackTrace::installCrashHandler();
    parse_arguments(m_settings, argc, argv, "hu:p:td:", stderr);
    // The control path comes from m_settings, so the arguments have to be parsed before this.
    if (!m_fifo.initialize_ipc(m_settings.controlPath))
        FAIL_START(1, "Error initializing IPC; aborting.");
    apply_environment_settings();
}

void StandaloneHost::apply_environment_settings()
{
    applyScreenSettings(m_settings);
    m_borderWidth = readBorderWidth();
    m_furnishing.show_nav_window &=
        !environmentSays("OPERA_SHOW_NAVIGATIONWINDOW", "NO", "decide if we should show the navigation bar");
    applyMainWindowSetting(m_settings);
    m_furnishing.show_status_window &=
        !environmentSays("OPERA_SHOW_STATUSWINDOW", "NO", "decide if we should show loading status messages");
    m_furnishing.enable_mousepointer &= !environmentSays("OPERA_SHOW_MOUSEPOINTER", "NO");
    verbose_getenv("OPERA_MULTITAP", "");
    m_viewportZoom = environmentSays("OPERA_VIEWPORTZOOM", "YES");
    m_inputCalibration = parseCalibration(verbose_getenv("OPERA_INPUT_CALIBRATION", ""));
}

void StandaloneHost::createWindows()
{
    // The border is taken off on both sides: a 1280x720 screen with a border of 40 leaves 1200x640
    // at (40, 40). With the navigation bar the page gets 1200x606 at (40, 74).
    GOGI_Rect room = {m_borderWidth, m_borderWidth, m_screen->width - 2 * m_borderWidth,
                      m_screen->height - 2 * m_borderWidth};
    if (m_furnishing.show_nav_window) {
        createNavigationWindow({room.x, room.y, room.width, navigationHeight});
        room.y += navigationHeight;
        room.height -= navigationHeight;
    }
    if (m_settings.show_opera_window) {
        createMainWindow(room);
        if (m_viewportZoom) {
            op_set_true_zoom(m_operaWindow, 1);
            op_hide_scrollbars(m_operaWindow);
        }
    }
    if (m_furnishing.show_status_window)
        createStatusWindow();
    // The main window is created after the navigation window, so the bar has to be raised above it
    // again. Either pointer is null when its window is switched off.
    for (GOGI_OperaWindow *window : {m_navWindow, m_statusWindow}) {
        if (window)
            op_raise_window(window);
    }
    if (m_operaWindow)
        op_set_focus(m_operaWindow);

    // Takes the main window, so it comes after createMainWindow; the pointer is null when the page
    // isn't shown.
    m_dialogs.emplace(m_opera, m_mainScreen, m_operaWindow, m_workingDirectory + "/directfb-ui/dialog.html");
    m_input.emplace(*m_screen, m_mainScreen, m_furnishing.enable_mousepointer ? arrow : nullPointer,
                    m_inputCalibration);
    m_input->register_shortcut(DIKI_G, DIMM_ALT, [this] { home_callback(); });
}

// The browser goes on without the bar when its window can't be created, whereas createStatusWindow
// treats that as a failed start.
void StandaloneHost::createNavigationWindow(const GOGI_Rect &rect)
{
    if (op_create_window(m_opera, &m_navWindow, nullptr, m_mainScreen) != GOGI_OK)
        return;
    op_set_window_rect(m_navWindow, &rect);
    op_set_rendering_mode(m_navWindow, navigationRenderingMode);
    op_open_url(m_navWindow, (m_workingDirectory + "/example-browser-ui/navWindow.html").c_str());
    op_set_window_transparent(m_navWindow, 1);
    op_set_sn_leave_listener(m_navWindow);
}

void StandaloneHost::createStatusWindow()
{
    // Three fifths of the screen, centred: on 1280x720 that is 768x40 at (256, 340).
    const int width = m_screen->width * 3 / 5;
    const GOGI_Rect rect = {(m_screen->width - width) / 2, (m_screen->height - statusHeight) / 2, width,
                            statusHeight};
    if (op_create_window(m_opera, &m_statusWindow, nullptr, m_mainScreen) != GOGI_OK)
        FAIL_START(255, "Failed to create status window");
    if (op_set_window_rect(m_statusWindow, &rect) != GOGI_OK)
        FAIL_START(255, "Failed to set the size of the Opera window");
    op_open_url(m_statusWindow, (m_workingDirectory + "/directfb-ui/statusWindow.html").c_str());
    op_set_window_transparent(m_statusWindow, 1);
}

// The engine closes the windows that are left when it ends.
void StandaloneHost::tearDown()
{
    // Leaves m_input empty, so inputDescriptors and serveInput must not be called after this.
    m_input.reset();
    m_fifo.ipc_shutdown();
}

std::vector<int> StandaloneHost::inputDescriptors() const
{
    // Without a main window the fifo has nothing to act on. The -1 stands in for it here, and
    // serveInput skips reading it on the same condition.
    return {m_input->descriptor(), m_operaWindow ? m_fifo.descriptor() : -1};
}

void StandaloneHost::serveInput()
{
    // A failed read of either source quits the browser. The fifo isn't read any more once the
    // input has failed.
    if (!m_input->read_input() || (m_operaWindow && !m_fifo.read_ipc_input(m_operaWindow)))
        quit_callback();
}

void StandaloneHost::afterSlices()
{
    m_dialogs->closeFinished();
    if (!m_hideStatusWindow)
        return;
    // Until the deadline each pass hands it to wakeBy again. After it, the hiding is queued once,
    // since the reset makes later passes return early.
    if (Clock::now() < *m_hideStatusWindow) {
        wakeBy(*m_hideStatusWindow);
    } else {
        m_actionQueue.add(std::make_unique<HideWindowAction>(m_statusWindow));
        m_hideStatusWindow.reset();
    }
}

} // namespace velmo::browser
