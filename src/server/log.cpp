#include "log.h"

#include <sys/socket.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>

namespace velmo {

namespace {

constexpr char identity[] = "velmo-server";

/// One that gives the log daemon 100 ms to make room for a line.
int openLogSocket()
{
    const int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const timeval longestWait{0, 100'000};
    setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &longestWait, sizeof longestWait);
    return socket;
}

/// What syslog() does, but that would wait for ever for a daemon that has stopped reading, until the watchdog
/// resets the box. Here such a daemon costs 100 ms once, and lines until it reads again.
void sendToLogDaemon(int priority, const char *message)
{
    static const int socket = openLogSocket();
    static std::atomic<bool> stuck = false;

    char time[sizeof "Jan  1 00:00:00"] = "";
    const time_t now = std::time(nullptr);
    tm local{};
    std::strftime(time, sizeof time, "%b %e %T", localtime_r(&now, &local));
    const std::string line = '<' + std::to_string(LOG_DAEMON | priority) + '>' + time + ' ' + identity + '[' +
                             std::to_string(getpid()) + "]: " + message;

    const sockaddr_un daemon{AF_UNIX, "/dev/log"};
    stuck = sendto(socket, line.data(), line.size(), MSG_NOSIGNAL | (stuck ? MSG_DONTWAIT : 0),
                   reinterpret_cast<const sockaddr *>(&daemon), sizeof daemon) < 0;
}

} // namespace

void openLog()
{
    openlog(identity, LOG_PID | LOG_CONS | LOG_NDELAY, LOG_DAEMON); // For the libraries' messages.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
}

} // namespace velmo

void wqLog(int level, const char *format, ...)
{
    static const char *const LevelNames[] = {"EMERG",  "ALERT", "CRIT",  "ERR",  "WARNING",
                                             "NOTICE", "INFO",  "DEBUG", "TRACE"};
    char *message = nullptr;
    va_list arguments;
    va_start(arguments, format);
    const int length = vasprintf(&message, format, arguments);
    va_end(arguments);
    if (length < 0)
        return;

    if (!velmo::g_Daemonize)
        std::printf("%s: %s\n", LevelNames[level], message);
    velmo::sendToLogDaemon(level == LOG_TRACE ? LOG_ALERT : level, message);
    std::free(message);
}
