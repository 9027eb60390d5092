#include "limits.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;
using Task = std::function<void()>;

constexpr size_t maxConnections = 50;
constexpr size_t maxConnectionsOfOne = maxConnections / 2;
constexpr int maxSilenceSeconds = 60;
/// How long the port rests when nobody can be let in.
constexpr auto restPeriod = 100ms;
constexpr goffset maxAnswerSize = 8 << 20;
/// A session doesn't tell of each piece of an answer.
constexpr auto measuringPeriod = 20ms;

void onChunk(gpointer maxBodySize, GBytes *, SoupServerMessage *message)
{
    SoupMessageBody *body = soup_server_message_get_request_body(message);
    if (size_t(body->length) <= GPOINTER_TO_SIZE(maxBodySize))
        return;
    soup_message_body_set_accumulate(body, false);
    soup_message_body_truncate(body);
    soup_server_message_set_status(message, SOUP_STATUS_REQUEST_ENTITY_TOO_LARGE, nullptr);
}

void onRequest(gpointer maxBodySize, SoupServerMessage *message)
{
    // A client that leaves between two requests would go unnoticed, and its socket stay open for good.
    soup_message_headers_replace(soup_server_message_get_response_headers(message), "Connection", "close");
    g_signal_connect_swapped(message, "got-chunk", G_CALLBACK(onChunk), maxBodySize);
}

void measure(SoupMessage *message, GSocket *socket)
{
    if (exceedsLimit(message))
        g_socket_shutdown(socket, true, true, nullptr);
}

void onNetworkEvent(SoupMessage *message, GSocketClientEvent event, GIOStream *connection)
{
    if (event != G_SOCKET_CLIENT_CONNECTED)
        return;
    const std::shared_ptr<GSocket> socket =
        share(g_socket_connection_get_socket(G_SOCKET_CONNECTION(connection)));
    auto *measuring = new Source(Source::every(measuringPeriod, [=] { measure(message, socket.get()); }));
    const auto stop = [](Source *measuring, SoupMessage *) { *measuring = {}; };
    const auto destroy = [](gpointer measuring, GClosure *) { delete static_cast<Source *>(measuring); };
    g_signal_connect_data(message, "finished", G_CALLBACK(+stop), measuring, destroy, G_CONNECT_SWAPPED);
}

void onQueued(SoupSession *, SoupMessage *message)
{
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
    if (m_guests->size() >= maxConnections || m_guests->count(address) >= maxConnectionsOfOne)
        return;

    g_socket_set_timeout(socket.get(), maxSilenceSeconds);
    const Ref<GSocketConnection> connection(g_socket_connection_factory_create_connection(socket.get()));
    const auto leave = [guests = m_guests, guest = m_guests->insert(address)] { guests->erase(guest); };
    g_object_weak_ref(
        G_OBJECT(connection.get()),
        [](gpointer leave, GObject *) { (*std::unique_ptr<Task>(static_cast<Task *>(leave)))(); },
        new Task(leave));
    soup_server_accept_iostream(m_server.get(), G_IO_STREAM(connection.get()), local.get(), peer.get(),
                                nullptr);
}

void limitAnswers(SoupSession *session)
{
    g_signal_connect(session, "request-queued", G_CALLBACK(onQueued), nullptr);
}

bool exceedsLimit(SoupMessage *message)
{
    SoupMessageMetrics *metrics = soup_message_get_metrics(message);
    return metrics && soup_message_metrics_get_response_body_bytes_received(metrics) > maxAnswerSize;
}

} // namespace velmo::bdlna
