/*
 * Takes requests as datagrams, from programs over loopback UDP and from the browser over a Unix
 * socket, and answers each with what processRequest() returns. A watcher thread sees them arrive
 * but only sets an event; reading and replying happen in serveRequest(), on the thread that calls
 * it. That thread is expected to sleep on the event, then serve for as long as isRequestWaiting()
 * says so.
 */
#include "controlsocket.h"

#include "log.h"
#include "requests.h"
#include "workerthread.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace velmo {

namespace {

constexpr uint16_t Port = 15900;
constexpr sockaddr_un BrowserAddress = {AF_UNIX, "/tmp/velmo-server.sock"};
constexpr size_t MaxRequestSize = 8192;

int controlSocket = -1;
int browserSocket = -1;
BKNI_EventHandle arrivedEvent;
WorkerThread watcher;

/// The main loop sleeps on an event, not on the socket; this thread ends that sleep when a request comes.
void *watchSocket(void *)
{
    const int epoll = epoll_create1(EPOLL_CLOEXEC);
    // Edge-triggered, because this thread never reads the sockets: level-triggered, it would spin
    // until the main loop had emptied them. In return, one wake-up may stand for several requests.
    epoll_event event = {EPOLLIN | EPOLLET, {}};
    epoll_ctl(epoll, EPOLL_CTL_ADD, browserSocket, &event);
    if (epoll_ctl(epoll, EPOLL_CTL_ADD, controlSocket, &event) == 0) {
        // epoll_wait overwrites the event with what happened, so a hang-up ends the loop. An
        // interrupted wait just goes round again.
        while (!(event.events & EPOLLHUP)) {
            if (epoll_wait(epoll, &event, 1, -1) == 1)
                BKNI_SetEvent(arrivedEvent);
        }
    }
    close(epoll);
    return nullptr;
}

/// The television works without it; only the films of web pages would stay unseen.
void openBrowserSocket()
{
    browserSocket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // A file left by an earlier run would make bind fail.
    unlink(BrowserAddress.sun_path);
    fchmod(browserSocket, 0600); // The file takes its mode from the socket.
    if (bind(browserSocket, reinterpret_cast<const sockaddr *>(&BrowserAddress), sizeof BrowserAddress) != 0)
        wqLog(LOG_ERR, "Cannot bind socket: %s", std::strerror(errno));
}

void serve(int socket, Requester requester)
{
    // The extra byte holds the terminator when a request fills the whole buffer. A longer datagram
    // is cut at 8192 bytes and the rest is lost.
    char request[MaxRequestSize + 1];
    sockaddr_storage senderAddress;
    auto *sender = reinterpret_cast<sockaddr *>(&senderAddress);
    socklen_t senderSize = sizeof senderAddress;
    const ssize_t size = recvfrom(socket, request, MaxRequestSize, 0, sender, &senderSize);
    // EAGAIN is normal here: both sockets are tried although perhaps only one has a request.
    if (size < 0 && errno != EAGAIN)
        wqLog(LOG_ERR, "Error in recvfrom: %s", std::strerror(errno));
    if (size <= 0)
        return;

    request[size] = '\0';
    wqLog(LOG_DEBUG, "bytes_received: %d", int(size));
    wqLog(LOG_DEBUG, "Got request: %s", request);
    const std::string reply = processRequest(request, requester);
    wqLog(LOG_DEBUG, "Sending response: %s", reply.c_str());
    // The terminating zero is sent along, hence the + 1.
    if (sendto(socket, reply.c_str(), reply.size() + 1, 0, sender, senderSize) < 0)
        wqLog(LOG_ERR, "Error in sendto: %s", std::strerror(errno));
}

} // namespace

bool openControlSocket(BKNI_EventHandle arrived)
{
    controlSocket = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_UDP);
    if (controlSocket < 0) {
        wqLog(LOG_ERR, "Cannot open socket: %s", std::strerror(errno));
        return false;
    }
    const sockaddr_in address = {AF_INET, htons(Port), {htonl(INADDR_LOOPBACK)}, {}};
    if (bind(controlSocket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0) {
        wqLog(LOG_ERR, "Cannot bind socket: %s", std::strerror(errno));
        close(controlSocket);
        return false;
    }

    openBrowserSocket();
    // The sockets and the event have to be set before the thread starts, as it reads them without
    // a lock.
    arrivedEvent = arrived;
    if (const int error = watcher.start("requests", watchSocket))
        wqLog(LOG_ERR, "Failed to thread socket watcher: %d", error);
    return true;
}

void closeControlSocket()
{
    wqLog(LOG_DEBUG, " -> close c/s comm sock");
    shutdown(controlSocket, SHUT_RDWR); // The watcher sees a hang-up.
    watcher.join();
    // Closed only after the join, so that the watcher can't be left with a descriptor that has
    // been closed or reused.
    close(controlSocket);
    close(browserSocket);
    unlink(BrowserAddress.sun_path);
}

bool isRequestWaiting()
{
    pollfd readable[] = {{controlSocket, POLLIN, 0}, {browserSocket, POLLIN, 0}};
    // The timeout of 0 makes this a mere look. poll skips negative descriptors, so a browser
    // socket that couldn't be created does no harm.
    return poll(readable, 2, 0) > 0;
}

// Takes at most one request from each socket per call, and doesn't block when there is none.
void serveRequest()
{
    serve(controlSocket, Requester::Program);
    if (browserSocket >= 0)
        serve(browserSocket, Requester::Browser);
}

} // namespace velmo
