#include "door.h"

#include <bdlna/httpserver.h>

#include <algorithm>
#include <fcntl.h>
#include <map>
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

} // namespace velmo::bdlna
