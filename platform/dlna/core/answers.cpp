#include "answers.h"

#include "owners.h"

#include <cstring>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/socket.h>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;

constexpr goffset maxAnswerSize = 8 << 20;
/// As a tree it takes fifty times as much.
constexpr goffset maxDescriptionSize = 1 << 17;
constexpr auto maxDescriptionTime = 10s;
/// A session doesn't tell of each piece of an answer.
constexpr auto measuringPeriod = 5ms;
constexpr char tooLongKey[] = "too long";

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
