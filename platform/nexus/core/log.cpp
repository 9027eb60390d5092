#include "core/log.h"

#include <cstdio>
#include <sys/socket.h>
#include <sys/un.h>
#include <syslog.h>
#include <system_error>

namespace velmo::nexus {

namespace {

/// syslog() would wait for a log daemon that has stopped reading, and the television with it.
void sendToLogDaemon(const std::string &text)
{
    static const int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_un daemon{AF_UNIX, "/dev/log"};
    const std::string line = '<' + std::to_string(LOG_USER | LOG_ERR) + '>' + text;
    sendto(socket, line.data(), line.size(), MSG_DONTWAIT | MSG_NOSIGNAL,
           reinterpret_cast<const sockaddr *>(&daemon), sizeof daemon);
}

} // namespace

void logFailure(const std::string &text)
{
    const std::string line = "nexus: " + text;
    std::fprintf(stderr, "%s\n", line.c_str());
    sendToLogDaemon(line);
}

void logSystemFailure(const std::string &text)
{
    const int error = errno;
    logFailure(text + ": " + std::generic_category().message(error));
}

} // namespace velmo::nexus
