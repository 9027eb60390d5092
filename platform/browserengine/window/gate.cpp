/*
 * Judges each navigation of a view and lets it go on, drops it, opens it in the same view or
 * passes it to the host. admit names a file that may be opened next, and enter makes its folder
 * the app's once that page is there; mayOpen checks paths against both. Requests for the host's
 * protocols, from a navigation or a page's load, stay in m_requests until finish takes them out,
 * be it for the host or to make room.
 */
#include "window/gate.h"

#include "base/files.h"

#include <algorithm>

// waiting is null for a navigation, which is dropped whatever the host says, so there is nobody to
// send a status to.
struct GOGI_ProtocolRequest {
    velmo::web::Owned<WebKitURISchemeRequest> waiting;
};

namespace velmo::web {

namespace {

/// The host never answers some, so the oldest make room.
constexpr size_t maxRequests = 256;
constexpr size_t maxRequestSize = 16 * maxTextSize;
constexpr char gateKey[] = "velmo-gate";

std::string urlOf(WebKitNavigationAction *action)
{
    return orEmpty(webkit_uri_request_get_uri(webkit_navigation_action_get_request(action)));
}

void answer(const GOGI_ProtocolRequest &request, int status)
{
    if (!request.waiting)
        return;
    const Owned<GInputStream> nothing(g_memory_input_stream_new());
    const Owned<WebKitURISchemeResponse> response(webkit_uri_scheme_response_new(nothing.get(), 0));
    webkit_uri_scheme_response_set_status(response.get(), status, nullptr);
    webkit_uri_scheme_response_set_content_type(response.get(), "text/plain");
    webkit_uri_scheme_request_finish_with_response(request.waiting.get(), response.get());
}

} // namespace

Gate::Gate(WebKitWebView *view, Notifier notify) : m_view(view), m_notify(std::move(notify))
{
    // The scheme callback gets no gate of its own and finds it through the request's view. The
    // destructor clears the entry, so that a gate that is gone isn't found.
    g_object_set_data(G_OBJECT(view), gateKey, this);
    m_signals.connect(
        view, "decide-policy", [this](WebKitPolicyDecision *decision, WebKitPolicyDecisionType type) {
            bool allowed = false;
            if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) { // There is nowhere to download to.
                allowed = webkit_response_policy_decision_is_mime_type_supported(
                    WEBKIT_RESPONSE_POLICY_DECISION(decision));
            } else {
                WebKitNavigationAction *action = webkit_navigation_policy_decision_get_navigation_action(
                    WEBKIT_NAVIGATION_POLICY_DECISION(decision));
                if (type == WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION)
                    allowed = allows(action);
                else
                    openInstead(action);
            }
            (allowed ? webkit_policy_decision_use : webkit_policy_decision_ignore)(decision);
            return gboolean(true);
        });
    m_signals.connect(view, "create", [this](WebKitNavigationAction *action) -> WebKitWebView * {
        openInstead(action);
        return nullptr;
    });
}

Gate::~Gate()
{
    g_object_set_data(G_OBJECT(m_view), gateKey, nullptr);
}

void Gate::admit(const std::string &url)
{
    const std::string file = localFile(url);
    m_next = {file, folderOf(file)};
    m_earlierApps.insert(m_next.folder);
}

// Only the admitted file switches the app: after /a/index.html is admitted and entered, a move to
// /a/list.html leaves m_appFolder as it is.
void Gate::enter(const std::string &url)
{
    if (localFile(url) == m_next.file)
        m_appFolder = m_next.folder;
}

bool Gate::mayRead(const std::string &url) const
{
    return mayOpen(localFile(url));
}

// The admitted file passes before its folder is the app's, or its own load would be refused; its
// neighbours have to wait for enter.
bool Gate::mayOpen(const std::string &path) const
{
    // A folder would be listed, and a pipe or a device would hold the network process.
    return (liesIn(path, m_appFolder) || path == m_next.file) &&
           g_file_test(path.c_str(), G_FILE_TEST_IS_REGULAR);
}

bool Gate::allows(WebKitNavigationAction *action)
{
    const std::string url = urlOf(action);
    const UrlParts parts = partsOf(url);
    if (m_protocols.count(parts.scheme)) {
        // WebKit keeps pages from the network off local schemes; this does the same for their servers.
        if (!webkit_navigation_action_is_redirect(action))
            passToHost(url, nullptr);
        return false;
    }
    if (parts.scheme != "file")
        return parts.isWeb() || parts.scheme == "about" || parts.scheme == "data" || parts.scheme == "blob";

    if (!mayRead(url) &&
        webkit_navigation_action_get_navigation_type(action) == WEBKIT_NAVIGATION_TYPE_BACK_FORWARD) {
        // Only the history may lead back into an earlier app. Setting m_next lets the mayRead
        // below accept the file, and lets enter switch folders later. If several folders hold it,
        // the last in sorted order wins: of /a and /a/b, the inner one.
        for (const std::string &folder : m_earlierApps) {
            if (liesIn(localFile(url), folder))
                m_next = {localFile(url), folder};
        }
    }
    return mayRead(url);
}

/// A television has one window for a page, so a link that asks for another opens in that.
void Gate::openInstead(WebKitNavigationAction *action)
{
    const std::string url = urlOf(action);
    // The load comes back through decide-policy as a navigation of this view, so allows judges it
    // too.
    if (webkit_navigation_action_is_user_gesture(action) && (partsOf(url).isWeb() || mayRead(url)))
        webkit_web_view_load_uri(m_view, url.c_str());
}

void Gate::addProtocol(const std::string &scheme)
{
    if (!m_protocols.insert(scheme).second)
        return;
    const auto take = [](WebKitURISchemeRequest *request, void *) {
        WebKitWebView *view = webkit_uri_scheme_request_get_web_view(request);
        if (auto *self = static_cast<Gate *>(view ? g_object_get_data(G_OBJECT(view), gateKey) : nullptr))
            self->passToHost(webkit_uri_scheme_request_get_uri(request), request);
    };
    WebKitWebContext *context = webkit_web_view_get_context(m_view);
    webkit_web_context_register_uri_scheme(context, scheme.c_str(), take, nullptr, nullptr);
    webkit_security_manager_register_uri_scheme_as_local(webkit_web_context_get_security_manager(context),
                                                         scheme.c_str());
}

void Gate::passToHost(const std::string &url, WebKitURISchemeRequest *waiting)
{
    // A call adds one request at most and makes room first, so the queue never grows past 256 and
    // testing for equality is enough.
    if (m_requests.size() == maxRequests)
        finish(m_requests.front().get(), SOUP_STATUS_REQUEST_TIMEOUT);
    // Queued before the event, so that the host can call finish from inside it.
    m_requests.emplace_back(new GOGI_ProtocolRequest{waiting ? share(waiting) : nullptr});

    const std::string scheme = partsOf(url).scheme;
    GogiOperaEventData data;
    data.url = url.c_str();
    data.scheme = scheme.c_str();
    data.request = m_requests.back().get();
    // An address over the limit is never shown to the host; it ends as not found, like one the
    // host turns down.
    if (url.size() > maxRequestSize || !m_notify(GOGI_EVENT_PROTOCOL_REQUEST, data))
        finish(data.request, SOUP_STATUS_NOT_FOUND);
}

bool Gate::finish(GOGI_ProtocolRequest *request, int status)
{
    // The pointer is only compared until it is found here, so one that is already finished, or is
    // another window's, gives false without being read.
    const auto found = std::find_if(m_requests.begin(), m_requests.end(),
                                    [&](const auto &open) { return open.get() == request; });
    if (found == m_requests.end())
        return false;
    // Answered before the erase, which frees the request together with its hold on WebKit's.
    answer(*request, status);
    m_requests.erase(found);
    return true;
}

} // namespace velmo::web
