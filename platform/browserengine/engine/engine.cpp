/*
 * Starts the engine, keeps its windows, and joins them to the host, the screen and the web
 * processes. The host drives it through runSlice(); the bridge calls back through LinkOwner to
 * open documents and to ask what a window may read, and windows report events through notify().
 * Callbacks and documents hold a window's number, not its address, as they may outlast it. A timer
 * watches the disk and ends the pages when they have stored too much.
 */
#include "engine/engine.h"

#include "engine/document.h"

namespace velmo::web {

namespace {

constexpr int firstWindow = 1;
constexpr std::chrono::milliseconds timeToEnd(500);
constexpr std::chrono::milliseconds storageCheckInterval(500);

} // namespace

std::unique_ptr<Engine> Engine::start(Screen &screen, GOGI_NotificationCallback notify,
                                      const GOGI_FontFamilies &families, std::vector<std::string> fontFiles)
{
    Profile profile;
    std::unique_ptr<WebKit> webKit = WebKit::start(profile, families, std::move(fontFiles));
    if (!webKit)
        return nullptr;
    std::unique_ptr<Engine> engine(new Engine(screen, notify, std::move(profile), std::move(webKit)));
    // An engine whose bridge doesn't listen is destroyed here, and the caller gets null.
    return engine->m_bridge.isListening() ? std::move(engine) : nullptr;
}

Engine::Engine(Screen &screen, GOGI_NotificationCallback notify, Profile profile,
               std::unique_ptr<WebKit> webKit)
    : m_screen(screen),
      m_notify(notify),
      m_profile(std::move(profile)),
      m_webKit(std::move(webKit)),
      m_plugins(Plugin::loadAll(m_profile.resourceFolder() + "/jsplugins")),
      m_stage(m_profile.resourceFolder() + "/video/videoplane.so", *m_webKit),
      m_lender([this](const std::string &path) {
          // A path may be opened if at least one window's gate allows it; with no windows, none
          // may.
          return std::any_of(m_windows.begin(), m_windows.end(),
                             [&](Window &window) { return window.gate().mayOpen(path); });
      }),
      m_bridge(*this)
{
    watchStorage();
}

Engine::~Engine()
{
    while (!m_windows.empty())
        closeWindow(m_windows.back());
    // Runs the loop until the web processes have gone, but for 500 ms at most. The timer is needed
    // for more than the flag: it also wakes the blocking iteration, which might otherwise wait
    // forever.
    bool overdue = false;
    Source deadline;
    deadline.after(timeToEnd, [&] { overdue = true; });
    while (m_bridge.hasProcesses() && !overdue)
        g_main_context_iteration(nullptr, true);
}

int Engine::runSlice()
{
    // A busy turn answers 0, so the host calls again at once. The descriptor is prepared only
    // after an idle turn, when the host is about to wait on it.
    const bool busy = m_loop.turn();
    m_screen.present();
    return busy ? 0 : m_loop.prepareWait();
}

Window &Engine::createWindow(void *hostData)
{
    // Counts up and is never reused, so 0 can stand for no window in m_focused. Windows live in a
    // list, so their addresses hold while others come and go.
    const int number = ++m_lastWindow;
    Window &window = m_windows.emplace_back(
        number, hostData, m_screen, *m_webKit, m_profile, m_bridge.socketName(),
        [this, number](GOGI_Event event, GogiOperaEventData data) { return notify(number, event, data); });
    for (const std::string &scheme : m_protocols)
        window.gate().addProtocol(scheme);
    // Also true when the focused window has been closed, since its number no longer finds one; the
    // next new window then takes the focus.
    if (!focusedWindow())
        focus(window);
    return window;
}

void Engine::closeWindow(Window &window)
{
    // The bridge goes by the number, so it can finish with the process after the window has gone.
    // `window` is dead after the next line.
    m_bridge.dismiss(window.number());
    m_windows.remove_if([&](const Window &other) { return &other == &window; });
}

Window *Engine::window(int number)
{
    return window(handleOf(number));
}

Window *Engine::window(GOGI_OperaWindow *handle)
{
    for (Window &window : m_windows) {
        if (handleOf(window.number()) == handle)
            return &window;
    }
    return nullptr;
}

Window *Engine::windowAt(int x, int y)
{
    for (Window &window : m_windows) {
        if (&window.viewport().layer() == m_screen.layerAt(x, y))
            return &window;
    }
    return nullptr;
}

void Engine::focus(Window &window)
{
    if (Window *last = focusedWindow(); last && last != &window)
        last->viewport().setFocused(false);
    m_focused = window.number();
    window.viewport().setFocused(true);
}

void Engine::addProtocol(const std::string &scheme)
{
    // Kept for windows yet to be created; those that exist are told below.
    m_protocols.push_back(scheme);
    for (Window &window : m_windows)
        window.gate().addProtocol(scheme);
}

bool Engine::finishRequest(GOGI_ProtocolRequest *request, int status)
{
    return std::any_of(m_windows.begin(), m_windows.end(),
                       [&](Window &window) { return window.gate().finish(request, status); });
}

std::unique_ptr<DocumentServer> Engine::openDocument(int window, Script script, const std::string &origin,
                                                     bool isTop)
{
    // The gate has to enter the origin before the Document is built, whose constructor asks it for
    // the app's folder. Frames leave the gate as it is.
    if (Window *own = this->window(window); own && isTop)
        own->gate().enter(origin);
    return std::make_unique<Document>(*this, window, script, origin, isTop);
}

bool Engine::mayRead(int number, const std::string &url)
{
    Window *reader = window(number);
    return reader && reader->gate().mayRead(url);
}

bool Engine::notify(int window, GOGI_Event event, GogiOperaEventData data)
{
    const bool handled = m_notify(handle(), handleOf(window), event, &data) != GOGI_NOT_HANDLED;
    // The host is also told to exit when window 1 closes. Its answer to that is ignored; the
    // result is that of the first call.
    if (event == GOGI_EVENT_WINDOW_CLOSED && window == firstWindow) {
        data.text = "Exit";
        m_notify(handle(), handleOf(window), GOGI_EVENT_ACTION, &data);
    }
    return handled;
}

void Engine::watchStorage()
{
    m_storageCheck.every(storageCheckInterval, [this] {
        if (!m_webKit->storage().isTooLarge())
            return;
        logLine("The page has filled the disk. It is ended, and what it has stored is dropped");
        // Clearing takes longer than this call, and the timer would find the disk still full
        // meanwhile. So it stops, and starts again once the storage is cleared. The pages are
        // ended first, so that they don't go on writing.
        m_storageCheck.stop();
        m_bridge.endPages();
        m_webKit->storage().clear([this] { watchStorage(); });
    });
}

} // namespace velmo::web
