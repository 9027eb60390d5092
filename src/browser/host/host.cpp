/*
 * Drives the engine from start-up to shutdown. main builds the screen, the engine and the windows
 * in this order, since each needs the one before, and then repeats oploop until g_run turns false.
 * The engine reports back through one callback, which finds the host in g_host and picks a handler
 * by window. What a handler defers waits in m_actionQueue until the slices of the pass are done.
 * m_nextOpRunSlice holds the time of the next slice, and waitForInput sleeps no longer than that.
 */
#include "host.h"

#include "fonts.h"
#include "log.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <climits>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace velmo::browser {

namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

// How long slices that ask for an immediate successor may follow each other before queue and input
// get their turn. The clock is read only between slices, so a long one can exceed it.
constexpr auto sliceBudget = 10ms;
constexpr auto loadingTimerInterval = 250ms;
constexpr int defaultDebuggerPort = 7001;
/// What is narrower is meant for phones.
constexpr int narrowestPage = 960, widestPage = 3840;
constexpr char builtInHomePage[] = "https://www.wikipedia.org/";

/// The engine's notifications carry no pointer of ours.
Host *g_host;
// Atomic, because a signal handler may clear it while the loop reads it.
std::atomic<bool> g_run = true;
/// Ends the wait between slices, on whichever thread a signal arrives.
const int g_quitEvent = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);

void sigint_handler(int)
{
    Host::quit_callback();
}

} // namespace

int Host::main(int argc, char **argv)
{
    // Must be set before createEngine, whose callback dereferences it.
    g_host = this;
    try {
        configure(argc, argv);
        if (m_settings.timeLoads)
            m_loadingTimer.emplace();
        std::signal(SIGINT, sigint_handler);
        m_screen.emplace(m_settings);
        createEngineScreen();
        createEngine();

        char directory[PATH_MAX];
        if (!getcwd(directory, sizeof directory))
            FAIL_START(1, "Could not get the working directory. This is needed to load the UI HTML files.");
        m_workingDirectory = directory;
        createWindows();
    } catch (const StartFailure &failure) {
        // Screen, engine and window start out empty, so this also works when the start-up stopped
        // halfway. The reason has been logged by whoever threw.
        unload_stuff();
        return failure.exitStatus;
    }
    // A failure here is only logged; the program runs on without these protocols.
    if (op_add_protocol(m_opera, "operacontrol", 0) != GOGI_OK ||
        op_add_protocol(m_opera, "dialog", 0) != GOGI_OK)
        LOG_ERROR("Could not add the external protocol handlers needed for dialogs.");

    while (g_run)
        oploop();
    unload_stuff();
    LOG_NOTE("Exiting opera");
    return 0;
}

void Host::quit_callback()
{
    // The flag goes first, so that a loop woken by the event finds it cleared. The event is not
    // read back anywhere, so it stays readable and no later poll sleeps either.
    g_run = false;
    eventfd_write(g_quitEvent, 1);
}

bool Host::isRunning()
{
    return g_run;
}

void Host::createEngineScreen()
{
    if (gogi_init_dfb(m_screen->dfb) != GOGI_OK)
        FAIL_START(255, "Failed to init GOGI with VEGA DFB painter");
    // The engine paints straight into the back buffer and keeps the address of m_screen for the
    // callbacks below. The Screen must therefore stay in place until the engine is shut down.
    if (gogi_new_screen(m_screen->width, m_screen->height, m_screen->operaStride(), m_screen->gogiFormat,
                        m_screen->bsurface, &*m_screen, &m_mainScreen) != GOGI_OK)
        FAIL_START(255, "Failed to create mainScreen");

    const auto flush = [](const GOGI_Rect *rects, int count, void *screen) {
        static_cast<Screen *>(screen)->flush_buffer(rects, count);
    };
    if (gogi_set_flush_callback(flush, m_mainScreen) != GOGI_OK)
        FAIL_START(255, "Failed to init flush callback for GOGI");

    const auto scroll = [](const GOGI_Rect *rect, int dx, int dy, void *screen) {
        static_cast<Screen *>(screen)->scroll_buffer(rect, dx, dy);
        return 0;
    };
    // It is enough that the variable is set; its value doesn't matter, so even "NO" turns the
    // callback on.
    if (verbose_getenv("OPERA_DFB_BLITSCROLL", "see if Opera should use callback for scrolling") &&
        gogi_set_scroll_callback(scroll, m_mainScreen) != GOGI_OK)
        FAIL_START(255, "Failed to init scroll callback for GOGI");
}

void Host::createEngine()
{
    const char *fontFolder = verbose_getenv("OPERA_FONTS", "get location of opera fonts");
    if (!fontFolder) {
        for (const char *line :
             {"No font directory found.", "Please set the environment variable OPERA_FONTS",
              "to a directory containing valid fonts."})
            LOG_RESULT("%s", line);
        throw StartFailure{255};
    }
    // The fonts have to be added before op_create_opera, which is given family names to use.
    scanFonts(fontFolder);

    const GOGI_FontFamilies families = defaultFontFamilies();
    const auto notify = [](GOGI_Opera *, GOGI_OperaWindow *window, int event, GogiOperaEventData *data) {
        // The null test matters while m_operaWindow is still null: without it, a notification that
        // has no window would pass for one of the main window.
        return window && window == g_host->m_operaWindow ? g_host->mainWindowNotification(event, *data)
                                                         : g_host->opera_notification(window, event, *data);
    };
    if (op_create_opera(&m_opera, notify, &families, 0) != GOGI_OK)
        FAIL_START(255, "Failed to init Opera");

    const std::string &extension = m_settings.userAgentExtension;
    if (!extension.empty() && op_set_uastring_extension(m_opera, extension.c_str()) != GOGI_OK)
        LOG_ERROR("unable to add extension to useragent");
    const std::string &suffix = m_settings.userAgentSuffix;
    if (!suffix.empty() && op_set_uastring_suffix(m_opera, suffix.c_str()) != GOGI_OK)
        LOG_ERROR("unable to add suffix to useragent");

    // The command line's URL comes first, then the engine's preference, then the built-in page.
    // This has to be settled before createWindows, since createMainWindow opens start_url.
    if (const char *home = nullptr; m_settings.start_url.empty()) {
        const bool hasOwn = op_get_pref(m_opera, "User Prefs", "Home URL", &home) == GOGI_OK;
        m_settings.start_url = hasOwn ? home : builtInHomePage;
    }
}

void Host::createMainWindow(const GOGI_Rect &rect)
{
    if (op_create_window(m_opera, &m_operaWindow, nullptr, m_mainScreen) != GOGI_OK)
        FAIL_START(255, "Failed to create an Opera window");
    if (op_set_window_rect(m_operaWindow, &rect) != GOGI_OK)
        FAIL_START(255, "Failed to set the size of the Opera window");
    op_set_sn_leave_listener(m_operaWindow);
    op_set_spatial_navigation(m_opera, m_settings.arrowsMoveFocus);
    // No page has named a viewport width yet, so this zooms for the width from the settings, or
    // else for the screen's.
    fitPage(0);
    home_callback();
    if (!m_settings.dragonfly_server.empty())
        connectDebugger();
    op_raise_window(m_operaWindow);
    op_set_focus(m_operaWindow);
}

void Host::home_callback()
{
    if (m_operaWindow)
        op_open_url(m_operaWindow, m_settings.start_url.c_str());
}

void Host::fitPage(int viewportWidth)
{
    // The width in the settings beats the page's. One outside 960 to 3840 gives way to the
    // screen's width, which means a zoom of 100. On a screen 1280 wide, a page of 1920 gets 100 *
    // 1280 / 1920, about 66.7, and one of 640 gets 100.
    const int wanted = m_settings.pageWidth.value_or(viewportWidth);
    const int width = wanted >= narrowestPage && wanted <= widestPage ? wanted : m_screen->width;
    op_set_zoom(m_operaWindow, 100.0 * m_screen->width / width);
}

void Host::connectDebugger()
{
    const std::string &server = m_settings.dragonfly_server;
    // "box:7002" gives the name "box" and port 7002. Without a colon the whole text is the name,
    // and the port is 7001.
    const size_t colon = server.find(':');
    const std::string name = server.substr(0, colon);
    const int port = colon == server.npos ? defaultDebuggerPort : std::atoi(&server[colon + 1]);
    LOG_NOTE("connecting to dragonfly server at %s:%d", name.c_str(), port);
    if (op_dragonfly_connect(name.c_str(), port) != GOGI_OK)
        LOG_ERROR("dragonfly connection failed");
}

void Host::unload_stuff()
{
    // The order is the start-up's in reverse. The subclass goes first, while it can still use the
    // engine, then the window, then the engine that owns it. The screen goes last, because the
    // engine paints into its surface. The pointers are not cleared, so this may run only once.
    tearDown();
    if (m_operaWindow)
        op_close_window(m_opera, m_operaWindow);
    if (m_opera)
        op_terminate_opera(m_opera);
    gogi_shutdown();
    m_actionQueue.clean();
    m_screen.reset();
}

void Host::oploop()
{
    const Clock::time_point budget = Clock::now() + sliceBudget;
    milliseconds rest;
    do {
        // The engine answers how long it can rest; 0 means that it has more work now.
        rest = milliseconds(op_run_slice(m_opera));
        // A quit from inside a slice skips the rest of the pass, so no queued action or input is
        // handled any more.
        if (!g_run)
            return;
    } while (rest == 0ms && Clock::now() < budget);
    // Replaces whatever time was set during the slices. The calls to wakeBy that follow can only
    // bring it forward.
    m_nextOpRunSlice = Clock::now() + rest;

    afterSlices();
    m_actionQueue.executeAll();
    if (m_loadingTimer) {
        m_loadingTimer->showResult();
        // An idle engine might rest for long, so passes are kept at most about 250 ms apart.
        // Otherwise the result would show up late, after the two quiet seconds have passed.
        wakeBy(Clock::now() + loadingTimerInterval);
    }

    // Input is served before the screen is updated, so that its effects are visible before the
    // thread sleeps. The loop stays here while only input arrives, and returns when a slice is
    // due.
    do {
        serveInput();
        update_globals();
    } while (g_run && waitForInput());
}

bool Host::waitForInput()
{
    // The engine's descriptor must stay first, since sources[0] is tested below.
    std::vector<pollfd> sources = {{op_get_wakeup_fd(m_opera), POLLIN, 0}, {g_quitEvent, POLLIN, 0}};
    for (const int descriptor : inputDescriptors())
        sources.push_back({descriptor, POLLIN, 0});
    // Rounded up, as 0.4 ms would otherwise become 0 and the thread would spin instead of
    // sleeping.
    const milliseconds rest = std::chrono::ceil<milliseconds>(m_nextOpRunSlice - Clock::now());
    // Once the time is up, poll is not called: a negative timeout would make it wait without end,
    // and steady input would keep the engine from its slices. A timeout, an error such as an
    // interrupting signal, and work for the engine all answer false.
    return rest > 0ms && poll(sources.data(), sources.size(), int(rest.count())) > 0 && !sources[0].revents;
}

void Host::wakeBy(Clock::time_point time)
{
    // Only ever moves the time forward to an earlier one. From inside a slice it has no lasting
    // effect, because oploop then stores the engine's own rest.
    m_nextOpRunSlice = std::min(m_nextOpRunSlice, time);
}

void Host::update_globals()
{
    // The flag is cleared before the update, so that an invalidation raised during it is kept for
    // the next one.
    if (std::exchange(m_screenIsInvalid, false))
        gogi_update_screen(m_mainScreen);
}

int Host::mainWindowNotification(int event, GogiOperaEventData &data)
{
    switch (event) {
    case GOGI_EVENT_LOADING_STARTED:
        if (m_loadingTimer)
            m_loadingTimer->loadingStarted();
        return GOGI_OK;
    case GOGI_EVENT_LOADING_FINISHED:
        if (m_loadingTimer)
            m_loadingTimer->loadingFinished();
        // A failed load is reported as not handled, though the timer has counted it as finished.
        return data.loadStatus == GOGI_LOAD_FAILED ? GOGI_NOT_HANDLED : GOGI_OK;
    case GOGI_EVENT_BACK:
        if (data.back == GOGI_BACK_LEAVES)
            quit_callback();
        return GOGI_OK;
    case GOGI_EVENT_VIEWPORT_WIDTH: // At once, since the page's scripts are about to measure the window.
        fitPage(data.viewportWidth);
        return GOGI_OK;
    default:
        return opera_notification(m_operaWindow, event, data);
    }
}

int Host::opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data)
{
    switch (event) {
    case GOGI_EVENT_RECT_WANTED:
        // Centres the window: on 1280x720, one of 400x300 goes to 440, 210. It is moved later,
        // from the action queue, and not inside this notification.
        data.rect.x = (m_screen->width - data.rect.width) / 2;
        data.rect.y = (m_screen->height - data.rect.height) / 2;
        return defer(window, event, data);
    case GOGI_EVENT_ACTION:
        if (textOf(data.text) != "Exit")
            return GOGI_NOT_HANDLED;
        quit_callback();
        return GOGI_OK;
    case GOGI_EVENT_SCREEN_INVALID:
        m_screenIsInvalid = true;
        return GOGI_OK;
    case GOGI_EVENT_SLICE_WANTED:
        // Unlike wakeBy, this may also put the next slice off.
        m_nextOpRunSlice = Clock::now() + milliseconds(data.milliseconds);
        return GOGI_OK;
    case GOGI_EVENT_WAIT_FOR_INPUT:
        update_globals();
        return GOGI_OK;
    default:
        return GOGI_NOT_HANDLED;
    }
}

int Host::defer(GOGI_OperaWindow *window, int event, const GogiOperaEventData &data)
{
    // Capturing this is fine, as the queue is a member of the same host. The call is virtual, so a
    // subclass can handle events that it has deferred itself.
    const auto handler = [this](auto &&...notification) {
        opera_deferred_notification_handler(notification...);
    };
    m_actionQueue.add(std::make_unique<NotificationAction>(handler, window, event, data));
    return GOGI_OK;
}

void Host::opera_deferred_notification_handler(GOGI_OperaWindow *window, int event,
                                               const GogiOperaEventData &data)
{
    if (event == GOGI_EVENT_RECT_WANTED)
        op_set_window_rect(window, &data.rect);
    else
        LOG_ERROR("Unhandled event in deferred event handling");
}

void endProcess(int status)
{
    // _Exit runs no exit handlers or static destructors and need not write out buffered output, so
    // that is flushed first.
    std::fflush(nullptr);
    std::_Exit(status);
}

} // namespace velmo::browser
