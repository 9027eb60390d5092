/*
 * Hands HTTP requests to a handler that may answer later and from another thread. When a request's
 * body is in, onWhole pauses the message and calls the handler with a callback. The callback posts
 * the answer to the loop's thread, where send fills it in and the message is resumed. `unanswered`
 * is touched on that thread alone, and decides whether a message can still be answered. Clients
 * get in once listen has put a Door in front of the server.
 */
#include "door.h"
#include "loop.h"
#include "owners.h"

#include <bdlna/httpserver.h>

#include <optional>

namespace velmo::bdlna {

namespace {

std::string header(SoupServerMessage *message, const char *name)
{
    const char *value = soup_message_headers_get_one(soup_server_message_get_request_headers(message), name);
    return value ? value : "";
}

// Copied by its size, so that zero bytes within it survive.
std::string bodyOf(SoupServerMessage *message)
{
    g_autoptr(GBytes) body = soup_message_body_flatten(soup_server_message_get_request_body(message));
    gsize size = 0;
    const auto *data = static_cast<const char *>(g_bytes_get_data(body, &size));
    return {data, size};
}

} // namespace

struct HttpServer::State {
    static void onEnded(State *self, SoupServerMessage *message) { self->unanswered.erase(message); }
    void onWhole(SoupServerMessage *message, const char *path);
    static void send(SoupServerMessage *message, const Response &response);

    Handler handler;
    Ref<SoupServer> server;
    std::optional<Door> door;
    /// Until the answer is out or the client has gone.
    std::map<SoupServerMessage *, std::shared_ptr<SoupServerMessage>> unanswered;
};

void HttpServer::State::onWhole(SoupServerMessage *message, const char *path)
{
    // The map holds the owning pointer, the callback just a weak one. So a late answer, after
    // onEnded has erased the entry, finds nothing and is dropped, and a callback let go on another
    // thread can't free the message there.
    const auto &kept = unanswered[message] = share(message);
    soup_server_message_pause(message);
    handler({soup_server_message_get_method(message), path,
             addressOf(soup_server_message_get_local_address(message)), header(message, "Host"),
             header(message, "Origin"), bodyOf(message)},
            [weak = std::weak_ptr(kept)](const Response &response) {
                // Posted even if the handler answers at once, so that the message isn't resumed
                // before this method is through.
                loop::post([weak, response] {
                    if (const auto message = weak.lock()) {
                        send(message.get(), response);
                        soup_server_message_unpause(message.get());
                    }
                });
            });
}

void HttpServer::State::send(SoupServerMessage *message, const Response &response)
{
    soup_server_message_set_status(message, response.status, nullptr);
    for (const auto &[name, value] : response.headers)
        soup_message_headers_replace(soup_server_message_get_response_headers(message), name.c_str(),
                                     value.c_str());
    soup_message_body_append(soup_server_message_get_response_body(message), SOUP_MEMORY_COPY,
                             response.body.data(), response.body.size());
}

HttpServer::HttpServer(Handler handler) : m_state(std::make_unique<State>())
{
    m_state->handler = std::move(handler);
    loop::call([state = m_state.get()] {
        SoupServer *server = soup_server_new("raw-paths", true, nullptr);
        state->server.reset(server);
        // A request may end without having reached onWhole; erasing it then does nothing.
        for (const char *signal : {"request-finished", "request-aborted"})
            g_signal_connect_swapped(server, signal, G_CALLBACK(State::onEnded), state);
        const auto onRequest = [](SoupServer *, SoupServerMessage *message, const char *path, GHashTable *,
                                  gpointer self) { static_cast<State *>(self)->onWhole(message, path); };
        soup_server_add_handler(server, nullptr, onRequest, state, nullptr);
    });
}

HttpServer::~HttpServer()
{
    loop::call([this] {
        // The door goes first, while the signals can still find the state for the requests that it
        // ends.
        m_state->door.reset();
        g_signal_handlers_disconnect_by_data(m_state->server.get(), m_state.get());
        m_state.reset();
    });
}

bool HttpServer::listen(int port)
{
    bool listening = false;
    loop::call([&] {
        listening =
            soup_server_listen_all(m_state->server.get(), port, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
        if (listening)
            m_state->door.emplace(m_state->server.get(), maxBodySize);
    });
    return listening;
}

} // namespace velmo::bdlna
