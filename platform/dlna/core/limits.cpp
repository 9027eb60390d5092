#include "limits.h"

#include <bdlna/httpserver.h>

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <linux/tcp.h>
#include <map>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;
using Task = std::function<void()>;

constexpr size_t maxConnections = 50;
/// How long the port rests when nobody can be let in.
constexpr auto restPeriod = 100ms;
/// Of a body that is too long, so that its sender hears so.
constexpr goffset maxRefusedSize = 8 << 20;
/// A body's, each of which costs a hundred bytes. They are packets, unless the sender cuts it smaller.
constexpr int maxPieces = 4000;
constexpr goffset maxAnswerSize = 8 << 20;
/// As a tree it takes fifty times as much, and GUPnP takes long for a tag with thousands of attributes.
constexpr goffset maxDescriptionSize = 1 << 17;
constexpr auto maxDescriptionTime = 10s;
/// A session doesn't tell of each piece of an answer.
constexpr auto measuringPeriod = 5ms;
constexpr char tooLongKey[] = "too long";

/// The server doesn't know the sockets that Door lets in.
constexpr char socketKey[] = "socket";

GSocket *socketOf(GSocketAddress *peer)
{
    return G_SOCKET(g_object_get_data(G_OBJECT(peer), socketKey));
}

struct Intake {
    size_t maxBodySize;
    int pieces = 0;
};

void onPiece(Intake *intake, GBytes *, SoupServerMessage *message)
{
    SoupMessageBody *body = soup_server_message_get_request_body(message);
    if (size_t(body->length) > intake->maxBodySize) {
        soup_message_body_set_accumulate(body, false);
        soup_message_body_truncate(body);
        soup_server_message_set_status(message, SOUP_STATUS_REQUEST_ENTITY_TOO_LARGE, nullptr);
    }
    // While there is something to read, the server does nothing else.
    if (body->length > maxRefusedSize || ++intake->pieces > maxPieces)
        g_socket_close(socketOf(soup_server_message_get_remote_address(message)), nullptr);
}

void onRequest(gpointer maxBodySize, SoupServerMessage *message)
{
    // A client that leaves between two requests would go unnoticed, and its socket stay open for good.
    soup_message_headers_replace(soup_server_message_get_response_headers(message), "Connection", "close");
    const auto destroy = [](gpointer intake, GClosure *) { delete static_cast<Intake *>(intake); };
    g_signal_connect_data(message, "got-chunk", G_CALLBACK(onPiece),
                          new Intake{GPOINTER_TO_SIZE(maxBodySize)}, destroy, G_CONNECT_SWAPPED);
}

/// Of everything that has come over a connection, headers too.
goffset bytesReceived(GSocket *socket)
{
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(g_socket_get_fd(socket), IPPROTO_TCP, TCP_INFO, &info, &size);
    return goffset(info.tcpi_bytes_received);
}

/// As if the peer had. After a shutdown, the session would take what has come for the whole answer, and keep
/// the tree of a description that never ends.
void breakOff(GSocket *socket)
{
    const sockaddr nobody{AF_UNSPEC, {}};
    if (connect(g_socket_get_fd(socket), &nobody, sizeof nobody) != 0)
        g_socket_shutdown(socket, true, true, nullptr);
}

/// One on its way.
struct Answer {
    static void measure(const Answer *self, SoupMessage *message);
    static void onFinished(Answer *self, SoupMessage *) { self->measuring = {}; }

    const Ref<GSocket> socket;
    const gint64 start = g_get_monotonic_time();
    Source measuring = {};
};

void Answer::measure(const Answer *self, SoupMessage *message)
{
    // How long it waits for a call, the caller decides.
    const bool isCall = g_str_equal(soup_message_get_method(message), "POST");
    const bool isTooLong = bytesReceived(self->socket.get()) > (isCall ? maxAnswerSize : maxDescriptionSize);
    const std::chrono::microseconds time(g_get_monotonic_time() - self->start);
    if (isTooLong)
        g_object_set_data(G_OBJECT(message), tooLongKey, message);
    if (isTooLong || (!isCall && time > maxDescriptionTime))
        breakOff(self->socket.get());
}

void onNetworkEvent(SoupMessage *message, GSocketClientEvent event, GIOStream *connection)
{
    if (event != G_SOCKET_CLIENT_CONNECTED)
        return;
    auto *answer = new Answer{share(g_socket_connection_get_socket(G_SOCKET_CONNECTION(connection)))};
    answer->measuring = Source::every(measuringPeriod, [=] { Answer::measure(answer, message); });
    const auto destroy = [](gpointer answer, GClosure *) { delete static_cast<Answer *>(answer); };
    g_signal_connect_data(message, "finished", G_CALLBACK(Answer::onFinished), answer, destroy,
                          G_CONNECT_SWAPPED);
    // While these come, nothing else has a turn.
    g_signal_connect_swapped(message, "got-informational", G_CALLBACK(Answer::measure), answer);
}

void onQueued(SoupSession *, SoupMessage *message)
{
    // Under any other scheme the session confuses its hosts, and uses one that it has freed.
    if (GUri *uri = soup_message_get_uri(message);
        !g_str_equal(g_uri_get_scheme(uri), "http") && !g_str_equal(g_uri_get_scheme(uri), "https")) {
        g_autoptr(GUri) web = soup_uri_copy(uri, SOUP_URI_SCHEME, "http", SOUP_URI_NONE);
        soup_message_set_uri(message, web);
    }
    // Only a new connection makes itself known.
    soup_message_add_flags(message, SOUP_MESSAGE_NEW_CONNECTION);
    soup_message_add_flags(message, SOUP_MESSAGE_COLLECT_METRICS);
    g_signal_connect(message, "network-event", G_CALLBACK(onNetworkEvent), nullptr);
}

} // namespace

// The server's own listener loses some memory with each connection, and stops for good when one fails.
Door::Door(SoupServer *server, size_t maxBodySize) : m_server(share(server))
{
    g_signal_connect_swapped(server, "request-started", G_CALLBACK(onRequest), GSIZE_TO_POINTER(maxBodySize));
    g_autoptr(GSList) listeners = soup_server_get_listeners(server);
    m_port = fcntl(g_socket_get_fd(G_SOCKET(listeners->data)), F_DUPFD_CLOEXEC, 0);
    soup_server_disconnect(server);
    watch();
}

Door::~Door()
{
    m_arrivals = {};
    close(m_port);
    soup_server_disconnect(m_server.get());
}

void Door::watch()
{
    m_arrivals = Source::whenReadable(m_port, [this] { admit(); });
}

void Door::admit()
{
    const int descriptor = accept4(m_port, nullptr, nullptr, SOCK_CLOEXEC);
    if (descriptor < 0) {
        // Without free descriptors the port stays readable.
        m_arrivals = Source::every(restPeriod, [this] { watch(); });
        return;
    }
    const Ref<GSocket> socket(g_socket_new_from_fd(descriptor, nullptr));
    const Ref<GSocketAddress> local(g_socket_get_local_address(socket.get(), nullptr));
    const Ref<GSocketAddress> peer(g_socket_get_remote_address(socket.get(), nullptr));
    if (!local || !peer)
        return;
    const std::string address = addressOf(peer.get());
    if (m_guests->connections >= 2 * maxConnections)
        return;
    makeRoom();

    g_object_set_data(G_OBJECT(peer.get()), socketKey, socket.get());
    const Ref<GSocketConnection> connection(g_socket_connection_factory_create_connection(socket.get()));
    const auto hangUp = [socket = socket.get()] { g_socket_shutdown(socket, true, true, nullptr); };
    m_guests->present.push_back(
        {address, socket.get(), Source::every(HttpServer::longestVisit.load(), hangUp)});
    ++m_guests->connections;
    const auto leave = [guests = m_guests, socket = socket.get()] {
        guests->present.remove_if([=](const Guest &guest) { return guest.socket == socket; });
        --guests->connections;
    };
    g_object_weak_ref(
        G_OBJECT(connection.get()),
        [](gpointer leave, GObject *) { (*std::unique_ptr<Task>(static_cast<Task *>(leave)))(); },
        new Task(leave));
    soup_server_accept_iostream(m_server.get(), G_IO_STREAM(connection.get()), local.get(), peer.get(),
                                nullptr);
}

void Door::makeRoom()
{
    std::list<Guest> &present = m_guests->present;
    if (present.size() < maxConnections)
        return;
    std::map<std::string, int> counts;
    for (const Guest &guest : present)
        ++counts[guest.address];
    const auto oldest = std::max_element(present.begin(), present.end(), [&](const Guest &a, const Guest &b) {
        return counts[a.address] < counts[b.address];
    });
    g_socket_shutdown(oldest->socket, true, true, nullptr);
    present.erase(oldest);
}

void checkAnnouncements(GSSDPClient *client)
{
    // GSSDP shortens a name to its last colon, and ends the process where there is none.
    const auto check = +[](GSSDPClient *client, const char *, unsigned, int, SoupMessageHeaders *headers) {
        const char *name = soup_message_headers_get_one(headers, "USN");
        if (name && !std::strchr(name, ':'))
            g_signal_stop_emission_by_name(client, "message-received");
    };
    g_signal_connect(client, "message-received", G_CALLBACK(check), nullptr);
}

void limitAnswers(SoupSession *session)
{
    g_signal_connect(session, "request-queued", G_CALLBACK(onQueued), nullptr);
    // Half a gigabyte fits into a packed answer that is within the limit.
    soup_session_remove_feature_by_type(session, SOUP_TYPE_CONTENT_DECODER);
}

goffset receivedSize(SoupMessage *message)
{
    SoupMessageMetrics *metrics = soup_message_get_metrics(message);
    return metrics ? soup_message_metrics_get_response_body_bytes_received(metrics) : 0;
}

bool exceedsLimit(SoupMessage *message)
{
    return g_object_get_data(G_OBJECT(message), tooLongKey);
}

} // namespace velmo::bdlna
