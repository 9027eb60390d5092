#include "loop.h"
#include "owners.h"

#include <bdlna/httpserver.h>
#include <libsoup/soup.h>

namespace velmo::bdlna {

struct HttpServer::State {
    /// A request from its first byte until its answer is out or its client has gone.
    struct Exchange {
        Ref<SoupServerMessage> message;
        std::string body;
    };

    static void onStarted(State *self, SoupServerMessage *message);
    static void onChunk(Exchange *exchange, GBytes *chunk);
    static void onEnded(State *self, SoupServerMessage *message);
    void onWhole(SoupServerMessage *message, const char *path);
    static void send(SoupServerMessage *message, const Response &response);

    Handler handler;
    Ref<SoupServer> server;
    std::map<SoupServerMessage *, std::shared_ptr<Exchange>> exchanges;
};

void HttpServer::State::onStarted(State *self, SoupServerMessage *message)
{
    const auto &exchange = self->exchanges[message] =
        std::make_shared<Exchange>(Exchange{share(message), {}});
    soup_message_body_set_accumulate(soup_server_message_get_request_body(message), false);
    g_signal_connect_swapped(message, "got-chunk", G_CALLBACK(onChunk), exchange.get());
}

void HttpServer::State::onChunk(Exchange *exchange, GBytes *chunk)
{
    if (exchange->body.size() <= maxBodySize)
        exchange->body.append(static_cast<const char *>(g_bytes_get_data(chunk, nullptr)),
                              g_bytes_get_size(chunk));
}

void HttpServer::State::onEnded(State *self, SoupServerMessage *message)
{
    if (const auto ended = self->exchanges.extract(message))
        g_signal_handlers_disconnect_by_data(message, ended.mapped().get());
}

void HttpServer::State::onWhole(SoupServerMessage *message, const char *path)
{
    const std::shared_ptr<Exchange> exchange = exchanges.at(message);
    if (exchange->body.size() > maxBodySize)
        return send(message, {SOUP_STATUS_REQUEST_ENTITY_TOO_LARGE});

    const char *host = soup_message_headers_get_one(soup_server_message_get_request_headers(message), "Host");
    soup_server_message_pause(message);
    handler({soup_server_message_get_method(message), path, host ? host : "", exchange->body},
            [waiting = std::weak_ptr(exchange)](const Response &response) {
                loop::post([waiting, response] {
                    if (const auto exchange = waiting.lock()) {
                        send(exchange->message.get(), response);
                        soup_server_message_unpause(exchange->message.get());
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
        g_signal_connect_swapped(server, "request-started", G_CALLBACK(State::onStarted), state);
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
        soup_server_disconnect(m_state->server.get());
        g_signal_handlers_disconnect_by_data(m_state->server.get(), m_state.get());
        while (!m_state->exchanges.empty())
            State::onEnded(m_state.get(), m_state->exchanges.begin()->first);
        m_state.reset();
    });
}

bool HttpServer::listen(int port)
{
    bool listening = false;
    loop::call([&] {
        listening =
            soup_server_listen_all(m_state->server.get(), port, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
    });
    return listening;
}

} // namespace velmo::bdlna
