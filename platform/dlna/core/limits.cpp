#include "limits.h"

#include "owners.h"

#include <set>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;

constexpr size_t maxConnections = 50;
constexpr size_t maxConnectionsOfOne = maxConnections / 2;
constexpr int maxSilenceSeconds = 60;
constexpr goffset maxAnswerSize = 8 << 20;
/// A session doesn't tell of each piece of an answer.
constexpr auto measuringPeriod = 20ms;

struct Door {
    const size_t maxBodySize;
    /// The address of each connection's peer.
    std::multiset<std::string> guests = {};
};

/// One connection, as long as its message lives.
struct Visit {
    Visit(std::shared_ptr<Door> entered, const std::string &address)
        : door(std::move(entered)), guest(door->guests.insert(address))
    {
    }
    ~Visit() { door->guests.erase(guest); }

    const std::shared_ptr<Door> door;
    const std::multiset<std::string>::iterator guest;
};

/// The slot's first argument is `data`, which goes with the object.
template <typename Data>
void connect(gpointer object, const char *signal, GCallback slot, Data *data)
{
    const auto destroy = [](gpointer data, GClosure *) { delete static_cast<Data *>(data); };
    g_signal_connect_data(object, signal, slot, data, destroy, G_CONNECT_SWAPPED);
}

void onChunk(Visit *visit, GBytes *, SoupServerMessage *message)
{
    SoupMessageBody *body = soup_server_message_get_request_body(message);
    if (size_t(body->length) <= visit->door->maxBodySize)
        return;
    soup_message_body_set_accumulate(body, false);
    soup_message_body_truncate(body);
    soup_server_message_set_status(message, SOUP_STATUS_REQUEST_ENTITY_TOO_LARGE, nullptr);
}

void onConnection(std::shared_ptr<Door> *door, SoupServerMessage *message)
{
    // A client that leaves between two requests would go unnoticed, and its socket stay open for good.
    soup_message_headers_replace(soup_server_message_get_response_headers(message), "Connection", "close");

    GSocket *socket = soup_server_message_get_socket(message);
    g_socket_set_timeout(socket, maxSilenceSeconds);
    const std::string address = addressOf(soup_server_message_get_remote_address(message));
    const auto &guests = (*door)->guests;
    if (guests.size() >= maxConnections || guests.count(address) >= maxConnectionsOfOne) {
        soup_server_message_set_status(message, SOUP_STATUS_SERVICE_UNAVAILABLE, nullptr);
        g_socket_shutdown(socket, true, false, nullptr);
    }
    connect(message, "got-chunk", G_CALLBACK(onChunk), new Visit(*door, address));
}

void measure(SoupMessage *message, GSocket *socket)
{
    SoupMessageMetrics *metrics = soup_message_get_metrics(message);
    if (soup_message_metrics_get_response_body_bytes_received(metrics) > maxAnswerSize)
        g_socket_shutdown(socket, true, true, nullptr);
}

void onNetworkEvent(SoupMessage *message, GSocketClientEvent event, GIOStream *connection)
{
    if (event != G_SOCKET_CLIENT_CONNECTED)
        return;
    const std::shared_ptr<GSocket> socket =
        share(g_socket_connection_get_socket(G_SOCKET_CONNECTION(connection)));
    const auto stop = [](Source *measuring, SoupMessage *) { *measuring = {}; };
    connect(message, "finished", G_CALLBACK(+stop),
            new Source(Source::every(measuringPeriod, [=] { measure(message, socket.get()); })));
}

void onQueued(SoupSession *, SoupMessage *message)
{
    // Only a new connection makes itself known.
    soup_message_add_flags(message, SOUP_MESSAGE_NEW_CONNECTION);
    soup_message_add_flags(message, SOUP_MESSAGE_COLLECT_METRICS);
    g_signal_connect(message, "network-event", G_CALLBACK(onNetworkEvent), nullptr);
}

} // namespace

void limitRequests(SoupServer *server, size_t maxBodySize)
{
    connect(server, "request-started", G_CALLBACK(onConnection),
            new std::shared_ptr<Door>(new Door{maxBodySize}));
}

void limitAnswers(SoupSession *session)
{
    g_signal_connect(session, "request-queued", G_CALLBACK(onQueued), nullptr);
}

} // namespace velmo::bdlna
