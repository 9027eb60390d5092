/*
 * Keeps track of whether one media server is there and carries requests to it. A knock fetches its
 * description document; if the server isn't present yet, the document is read and each service is
 * introspected, and the last result makes the server present if it offers what is needed. Missed
 * knocks make it absent again. Requests are kept as weak pointers, alive as long as their
 * completions, so that they can be counted and cancelled. The server must be owned by a shared
 * pointer, since completions reach it through a weak one.
 */
#include "server.h"

#include "core/answers.h"
#include "soap.h"

#include <algorithm>
#include <utility>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;

/// Long enough for a disk to spin up. An answer that keeps coming may take longer, but not for ever.
constexpr auto answerTime = 10s;
// Counted in checks: an action is checked every 10 seconds, so even an answer that still grows is
// cancelled after about 60.
constexpr int longestAnswer = 6;
// Shorter than knockPeriod, so that a regular knock has ended before the next one starts.
constexpr auto knockTime = 4s;
constexpr auto knockPeriod = 8s;
// A server that falls silent just after a knock misses those at 8 and 16 seconds and is absent at
// about 20.
constexpr int missesOfTheAbsent = 2;
constexpr const char *watchedVariables[] = {"SystemUpdateID", "ContainerUpdateIDs"};

// Put together from the parsed parts, so the first line says HTTP/1.1 whatever version the server
// used.
std::string headOf(SoupMessage *message)
{
    const char *reason = soup_message_get_reason_phrase(message);
    std::string head = "HTTP/1.1 " + std::to_string(soup_message_get_status(message)) + ' ' +
                       (reason ? reason : "") + "\r\n";
    const auto addLine = [](const char *name, const char *value, gpointer text) {
        static_cast<std::string *>(text)->append(name).append(": ").append(value).append("\r\n");
    };
    soup_message_headers_foreach(soup_message_get_response_headers(message), addLine, &head);
    return head + "\r\n";
}

void onNotified(GUPnPServiceProxy *service, const char *variable, GValue *, gpointer listener)
{
    // The new value isn't passed on, only which variable changed.
    static_cast<const Server::Listener *>(listener)->propertyChanged(
        gupnp_service_info_get_udn(GUPNP_SERVICE_INFO(service)), "ContentDirectory", variable);
}

} // namespace

Server::Server(GUPnPDeviceProxy *device, Listener listener)
    : m_device(share(device)), m_listener(std::move(listener)), m_description(GUPNP_DEVICE_INFO(device))
{
    GUPnPDeviceInfo *info = GUPNP_DEVICE_INFO(device);
    g_autoptr(GList) services = gupnp_device_info_list_services(info);
    for (const GList *entry = services; entry; entry = entry->next) {
        // The list comes with a reference to each service. Taking it over before the type is
        // checked also releases a service without one.
        Ref<GUPnPServiceProxy> service(GUPNP_SERVICE_PROXY(entry->data));
        if (const char *type = gupnp_service_info_get_service_type(GUPNP_SERVICE_INFO(entry->data)))
            m_services[type] = std::move(service);
    }
    // The first knock is left to the owner: within the constructor weak_from_this() is still
    // empty, and the answer would be dropped.
    m_knocking = Source::every(knockPeriod, [this] { knock(); });
}

Server::~Server()
{
    // The completions still run later. They find the server gone, but that of invoke() still gives
    // its caller an answer.
    cancelRequests();
    if (!m_subscribed)
        return;
    // The service may outlive this object, and its callbacks point to m_listener.
    for (const char *variable : watchedVariables)
        gupnp_service_proxy_remove_notify(m_subscribed, variable, onNotified,
                                          const_cast<Listener *>(&m_listener));
}

GUPnPContext *Server::context() const
{
    return gupnp_device_info_get_context(GUPNP_DEVICE_INFO(m_device.get()));
}

bool Server::isPresent() const
{
    // False for a new server, as its services are unknown until introspect() has finished.
    return m_misses < missesOfTheAbsent && m_description.offers("ContentDirectory", "Browse") &&
           m_description.offers("ConnectionManager", "GetProtocolInfo");
}

void Server::introspect()
{
    struct Progress {
        size_t missing;
        std::vector<BUPnPService> services = {};
    };
    // Shared by the callbacks of one round: with 3 services it counts 2, 1, 0, whether they
    // succeed or fail, and only the last one stores the result. Overlapping rounds have a count
    // each.
    const auto progress = std::make_shared<Progress>(Progress{m_services.size()});
    for (const auto &[type, proxy] : m_services) {
        const auto request = newRequest(answerTime);
        GUPnPServiceInfo *service = GUPNP_SERVICE_INFO(proxy.get());
        // Holding the request keeps its deadline running; once this is released, the request
        // counts as ended.
        const auto done = [weak = weak_from_this(), type = type, service, request,
                           progress](GAsyncResult *result) {
            const Ref<GUPnPServiceIntrospection> found(
                gupnp_service_info_introspect_finish(service, result, nullptr));
            if (found)
                progress->services.push_back(describeService(type, found.get()));
            // A slow server is asked again before it has answered, and what it leaves open then takes nothing
            // back.
            if (const auto self = weak.lock(); --progress->missing == 0 && self && !self->isPresent()) {
                self->m_description.services = progress->services;
                self->m_listener.presenceChanged();
            }
        };
        gupnp_service_info_introspect_async(service, request->cancellable.get(), Completion::finished,
                                            Completion::of(done));
    }
}

void Server::invoke(const BUPnPAction &action, std::function<void(Answer)> done)
{
    const auto service = m_services.find(action.serviceType);
    // Here done runs before invoke() returns.
    if (service == m_services.end())
        return done({BDlna_Error_eNoSuchService});

    // GUPnP's own call keeps the answer's status and head to itself, and waits a minute for it.
    const std::string url =
        take(gupnp_service_info_get_control_url(GUPNP_SERVICE_INFO(service->second.get())));
    const std::shared_ptr<SoupMessage> message = Ref<SoupMessage>(soup_message_new("POST", url.c_str()));
    // Null when the control URL can't be parsed.
    if (!message)
        return done({BDlna_Error_eNoSuchService});
    const std::string body = soapRequest(action);
    g_autoptr(GBytes) bytes = g_bytes_new(body.data(), body.size());
    soup_message_set_request_body_from_bytes(message.get(), "text/xml; charset=\"utf-8\"", bytes);
    soup_message_headers_replace(soup_message_get_request_headers(message.get()), "SOAPAction",
                                 ('"' + action.serviceType + '#' + action.name + '"').c_str());

    SoupSession *session = gupnp_context_get_session(context());
    // With the message given, the deadline can see whether the answer is still growing.
    const auto request = newRequest(answerTime, message.get());
    const auto finished = [weak = weak_from_this(), session, message, request, action,
                           done](GAsyncResult *result) {
        Answer answer{BDlna_Error_eUnreachable, 0, {}, action};
        g_autoptr(GError) error = nullptr;
        g_autoptr(GBytes) received = soup_session_send_and_read_finish(session, result, &error);
        const bool isTooLong = exceedsLimit(message.get());
        // An answer over the limit may bring no bytes, but it shows that the server is alive, so
        // its status and head are passed on and it isn't taken for a miss.
        const bool wasHeard = received || isTooLong;
        if (wasHeard) {
            answer.httpStatus = soup_message_get_status(message.get());
            answer.head = headOf(message.get());
            answer.error = isTooLong ? BDlna_Error_eTooLong : readSoapAnswer(textOf(received), answer.action);
        }
        done(std::move(answer));
        // An absent server must be left alone: going from 2 misses to 1 would make it present
        // again. This also covers the requests that setMisses() cancels.
        if (const auto self = weak.lock(); self && !wasHeard && self->isPresent()) {
            // One more failed knock now makes it absent, and that knock is sent at once rather
            // than at the next period.
            self->setMisses(1);
            self->knock();
        }
    };
    soup_session_send_and_read_async(session, message.get(), G_PRIORITY_DEFAULT, request->cancellable.get(),
                                     Completion::finished, Completion::of(finished));
}

void Server::subscribe()
{
    if (!m_subscribed) {
        // Needs a described ContentDirectory, which a server from Player::find() has. The
        // callbacks are added only once; later calls just switch the subscription on again.
        m_subscribed = m_services.at(m_description.service("ContentDirectory")->type).get();
        for (const char *variable : watchedVariables)
            gupnp_service_proxy_add_notify(m_subscribed, variable, G_TYPE_STRING, onNotified,
                                           const_cast<Listener *>(&m_listener));
    }
    gupnp_service_proxy_set_subscribed(m_subscribed, true);
}

bool Server::isBusy() const
{
    // Knocks and introspections count as well as actions.
    return !std::all_of(m_requests.begin(), m_requests.end(), std::mem_fn(&std::weak_ptr<Request>::expired));
}

std::shared_ptr<Server::Request> Server::newRequest(std::chrono::seconds patience, SoupMessage *message)
{
    const auto hasEnded = std::mem_fn(&std::weak_ptr<Request>::expired);
    // Drops the ended requests here, so that the list doesn't grow with every knock.
    m_requests.erase(std::remove_if(m_requests.begin(), m_requests.end(), hasEnded), m_requests.end());

    auto request = std::make_shared<Request>();
    // Takes the bare cancellable, because the request owns the deadline and would keep itself
    // alive if the check held it.
    const auto check = [=, cancellable = request->cancellable.get(), before = goffset(),
                        checks = 0]() mutable {
        const goffset received = message ? receivedSize(message) : 0;
        // Cancels when nothing has come since the last check. If 5000 bytes are there after 10
        // seconds and still 5000 after 20, the second check cancels. Without a message the size
        // stays 0, so the first check does.
        if (std::exchange(before, received) == received || ++checks == longestAnswer)
            g_cancellable_cancel(cancellable);
    };
    request->deadline = Source::every(patience, check);
    m_requests.push_back(request);
    return request;
}

void Server::cancelRequests()
{
    for (const std::weak_ptr<Request> &entry : std::exchange(m_requests, {})) {
        if (const auto request = entry.lock())
            g_cancellable_cancel(request->cancellable.get());
    }
}

void Server::knock()
{
    // Belongs to the device; the completion uses it only while it holds the server, which holds
    // the device.
    const char *location = gupnp_device_info_get_location(GUPNP_DEVICE_INFO(m_device.get()));
    const std::shared_ptr<SoupMessage> message = Ref<SoupMessage>(soup_message_new("GET", location));
    if (!message)
        return;
    SoupSession *session = gupnp_context_get_session(context());
    const auto request = newRequest(knockTime);
    const auto done = [weak = weak_from_this(), session, location, message, request](GAsyncResult *result) {
        g_autoptr(GError) error = nullptr;
        g_autoptr(GBytes) body = soup_session_send_and_read_finish(session, result, &error);
        const auto self = weak.lock();
        if (!self)
            return;
        // Any status, even an error, shows that the server is there; only none at all is a miss.
        if (soup_message_get_status(message.get()) == SOUP_STATUS_NONE) {
            const bool refused = g_error_matches(error, G_IO_ERROR, G_IO_ERROR_CONNECTION_REFUSED);
            // A refused connection makes it absent at once, while silence takes two misses.
            return self->setMisses(refused ? missesOfTheAbsent : self->m_misses + 1);
        }
        // This alone brings back a server whose services are already known, and then nothing is
        // read again.
        self->setMisses(0);
        if (self->isPresent())
            return;
        self->m_description.readDocument(body, location);
        self->introspect();
    };
    soup_session_send_and_read_async(session, message.get(), G_PRIORITY_DEFAULT, request->cancellable.get(),
                                     Completion::finished, Completion::of(done));
}

void Server::setMisses(int misses)
{
    const bool wasPresent = isPresent();
    // Capped, so the count stays at 2 however long the silence lasts.
    m_misses = std::min(misses, missesOfTheAbsent);
    if (isPresent() == wasPresent)
        return;
    // Whoever waits for an answer gets an error now instead of at the deadline.
    if (wasPresent)
        cancelRequests();
    m_listener.presenceChanged();
}

} // namespace velmo::bdlna
