/*
 * Joins the parts of one browser window and passes calls and reports between them. An address from
 * the host becomes a URL, is made known to the gate and goes to the loader. In the other
 * direction, hear() takes what the top document reports by name, and either moves the loader's
 * state on or notifies the host. The parts hold pointers and references to one another, so the
 * order in which they are declared matters.
 */
#include "window/window.h"

#include "base/files.h"
#include "screen/keys.h"

namespace velmo::web {

namespace {

std::string toUrl(const std::string &address)
{
    if (address.empty() || address.rfind("opera:", 0) == 0)
        return "about:blank";
    if (address[0] == '/') {
        const size_t query = std::min(address.find('?'), address.size());
        return takeText(g_filename_to_uri(address.substr(0, query).c_str(), nullptr, nullptr)) +
               address.substr(query);
    }
    // As typed into an address field: "example.org" or "example.org:8080".
    const size_t colon = address.find(':');
    const bool hasScheme = !partsOf(address).scheme.empty() && !g_ascii_isdigit(address[colon + 1]);
    return hasScheme ? address : "http://" + address;
}

} // namespace

// The view is made while m_gate is initialised, once context and viewport exist, and the members
// after it take its pointer. The viewport's callback uses m_loader, so no picture may be reported
// before the constructor is through.
Window::Window(int number, void *hostData, Screen &screen, const WebKit &webKit, const Profile &profile,
               const std::string &socketName, Notifier notify)
    : m_number(number),
      m_hostData(hostData),
      m_notify(std::move(notify)),
      m_context(webKit.makeContext(socketName, number)),
      m_viewport(screen, [this] { m_loader.painted(); }),
      m_gate(makeView(webKit), m_notify),
      m_history(m_view.get()),
      m_dialogs(m_view.get(), profile, m_notify),
      m_loader(m_view.get(), profile, m_history, m_dialogs, m_notify),
      m_backKey(m_view.get(), m_history, m_loader, m_viewport, m_notify)
{
}

WebKitWebView *Window::makeView(const WebKit &webKit)
{
    m_view.reset(WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "backend", m_viewport.makeBackend(),
                                              "web-context", m_context.get(), "settings", webKit.settings(),
                                              "user-content-manager", WebKit::makeContent().get(), nullptr)));
    return m_view.get();
}

void Window::sendKey(bool pressed, int key, int modifiers)
{
    // Noted before the page gets the key, as the page may react by moving on. Releases don't
    // count.
    if (pressed)
        m_backKey.keyDown(isBack(key));
    m_viewport.sendKey(pressed, key, modifiers);
}

void Window::open(const std::string &address)
{
    m_backKey.keyDown(false);
    const std::string url = toUrl(address);
    m_gate.admit(url);
    if (partsOf(url).scheme == "file" && !m_gate.mayRead(url))
        m_loader.openMissing();
    else
        m_loader.open(url);
}

void Window::setTransparent(bool transparent)
{
    WebKitColor colour = transparent ? WebKitColor{0, 0, 0, 0} : WebKitColor{1, 1, 1, 1};
    webkit_web_view_set_background_color(m_view.get(), &colour);
    m_viewport.setTransparent(transparent);
}

void Window::setZoom(double percent)
{
    // 150 percent becomes 1.5, and 5 percent is raised to 20 and becomes 0.2.
    webkit_web_view_set_zoom_level(m_view.get(), std::clamp(percent, 20.0, 1000.0) / 100);
}

void Window::hideScrollbars()
{
    const Owned<WebKitUserStyleSheet, webkit_user_style_sheet_unref> style(webkit_user_style_sheet_new(
        "::-webkit-scrollbar { display: none }", WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
        WEBKIT_USER_STYLE_LEVEL_USER, nullptr, nullptr));
    webkit_user_content_manager_add_style_sheet(webkit_web_view_get_user_content_manager(m_view.get()),
                                                style.get());
}

void Window::attach(const Script *script)
{
    m_page = script;
    m_viewport.beginPage();
    // The host hears of the icon's end only if the page before had one.
    if (!std::exchange(m_iconUrl, {}).empty())
        m_notify(GOGI_EVENT_ICON_CHANGED, {});
}

void Window::detach(const Script *script)
{
    // When the new document has attached first, the old one's leaving must not clear its pointer.
    if (m_page == script)
        m_page = nullptr;
}

bool Window::tellPage(const char *name, Fields fields) const
{
    if (m_page)
        m_page->notify(name, std::move(fields));
    return m_page;
}

void Window::hear(const std::string &name, Arguments &arguments)
{
    GogiOperaEventData data;
    if (name == "message") {
        // The event carries only a pointer, so the text has to live until the host has been told.
        const std::string text = shortened(arguments.text().c_str(), maxTextSize);
        data.text = text.c_str();
        m_notify(GOGI_EVENT_PLATFORM_MESSAGE, data);
    } else if (name == "parsed") {
        m_loader.parsed();
    } else if (name == "painting") {
        m_loader.painting();
        m_viewport.beginPage(); // What has moved so far was its loading.
    } else if (name == "close") {
        m_notify(GOGI_EVENT_WINDOW_CLOSED, data);
    } else if (name == "viewport") {
        data.viewportWidth = std::max(arguments.integer(), 0);
        m_notify(GOGI_EVENT_VIEWPORT_WIDTH, data);
    } else if (name == "icon") {
        const std::string url = shortened(arguments.text().c_str(), maxTextSize);
        // An address of another kind, or a file that the gate doesn't let be read, counts as no
        // icon. The host is told either way and so drops the earlier one.
        m_iconUrl = partsOf(url).isWeb() || partsOf(url).scheme == "data" || m_gate.mayRead(url) ? url : "";
        m_notify(GOGI_EVENT_ICON_CHANGED, data);
    } else if (name == "highlighted") {
        m_notify(GOGI_EVENT_HIGHLIGHTED, data);
    } else if (name == "left" && m_reportsLeaving) {
        // The arguments are read in order, direction before position. The position comes in the
        // page's pixels: 100 becomes 150 at a zoom of 1.5.
        data.direction = arguments.integer();
        data.x = int(arguments.integer() * std::min(zoom(), 4.0));
        m_notify(GOGI_EVENT_NAVIGATION_LEFT, data);
    }
}

} // namespace velmo::web
