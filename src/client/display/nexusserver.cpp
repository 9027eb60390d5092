#include "nexusserver.h"

#include <basekit/logger.h>

#include <QDeadlineTimer>
#include <QScopeGuard>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmo {

namespace {

constexpr quint16 serverPort = 15900;
/// A `server` that stands still for ten seconds is ended by its watchdog; a slower answer than that never
/// comes.
constexpr std::chrono::seconds longestWait{12};

/// The length of the answer, or -1 with errno set. Waits on when a signal comes in between, as the SIGHUP
/// does that `server` sends before it answers a change of mode.
ssize_t receive(int socket, char *buffer, size_t size)
{
    const QDeadlineTimer deadline(longestWait);
    pollfd readable{socket, POLLIN, 0};
    int ready;
    do
        ready = poll(&readable, 1, int(deadline.remainingTime()));
    while (ready < 0 && errno == EINTR);

    if (ready == 0)
        errno = ETIMEDOUT;
    return ready > 0 ? recv(socket, buffer, size, MSG_DONTWAIT) : -1;
}

} // namespace

bool NexusServer::requestFromServer(const json::Value &request, json::Value &reply)
{
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const auto closer = qScopeGuard([socket] {
        if (socket >= 0)
            close(socket);
    });

    // A connected socket hears nobody else, and learns at once when nobody listens.
    const sockaddr_in address{AF_INET, htons(serverPort), {htonl(INADDR_LOOPBACK)}, {}};
    if (socket < 0 || connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) < 0) {
        const QString reason = qt_error_string();
        logError() << "socket error" << qPrintable(reason);
        return false;
    }

    const QByteArray text = json::FastWriter().write(request).toUtf8();
    send(socket, text.constData(), size_t(text.size()), 0);

    char answer[8192] = {};
    if (receive(socket, answer, sizeof answer - 1) < 0) {
        const QString reason = qt_error_string();
        logError() << "recvfrom no data received" << qPrintable(reason);
        return false;
    }

    if (!json::Reader().parse(answer, reply) || !reply.isObject()) {
        logError() << "error parsing response of server" << QByteArray(answer);
        return false;
    }
    const json::Value success = reply.get("success");
    return success.isBool() && success.asBool();
}

} // namespace velmo
