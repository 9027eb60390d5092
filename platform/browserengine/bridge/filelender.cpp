/*
 * Answers datagrams that bring a path and, as their descriptor, a socket for the reply. lend()
 * opens the file if m_mayRead agrees, and hands it over with its real path. On a refusal or a
 * failed open it sends nothing and just closes its copy of the reply socket.
 */
#include "bridge/filelender.h"

#include "base/files.h"
#include "base/handover.h"
#include "webprocess/confinement.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace velmo::web {

FileLender::FileLender(std::function<bool(const std::string &path)> mayRead)
    : m_mayRead(std::move(mayRead)), m_socket(socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0))
{
    const sockaddr_un address = abstractAddress(orEmpty(g_getenv(lenderVariable)));
    if (bind(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
        logLine("Local apps can't read their files: " + std::string(std::strerror(errno)));
    m_requests.watch(m_socket, G_IO_IN, [this] { lend(); });
}

FileLender::~FileLender()
{
    m_requests.stop();
    close(m_socket);
}

void FileLender::lend()
{
    std::string path;
    // Takes one datagram per call; the watch fires again while more are waiting.
    const int borrower = takeOver(m_socket, path);
    if (borrower < 0)
        return;
    // Resolved first, so that m_mayRead judges the same path that is opened and not a link to it.
    path = realPath(path);
    if (const int file = m_mayRead(path) ? open(path.c_str(), O_RDONLY | O_CLOEXEC) : -1; file >= 0) {
        // Must not wait, as a borrower that doesn't read would hold up the main loop. The message
        // carries a copy of the descriptor, so this one can be closed at once.
        handOver(borrower, file, path, MSG_DONTWAIT);
        close(file);
    }
    close(borrower);
}

} // namespace velmo::web
