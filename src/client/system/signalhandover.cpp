/*
 * Turns signals into calls on an event loop by way of a pipe: the handler just writes the signal's
 * number, and a notifier at the reading end drains it. install() has to come before listen(),
 * which watches the pipe that install() opens.
 */
#include "signalhandover.h"

#include <QSocketNotifier>

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace velmo::SignalHandover {

namespace {

/// Each signal crosses as one byte that holds its number.
int pipeEnds[2] = {-1, -1};

void handOver(int number)
{
    // write() may change errno, which the interrupted code could be about to read.
    const int savedErrno = errno;
    const char byte = char(number);
    [[maybe_unused]] const ssize_t written = write(pipeEnds[1], &byte, 1);
    errno = savedErrno;
}

} // namespace

void install()
{
    // Non-blocking at both ends: a full pipe must not hang the handler, and the reading loop has
    // to end once the pipe is empty.
    if (pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    struct sigaction action = {};
    action.sa_handler = handOver;
    action.sa_flags = SA_RESTART;
    for (const int number : {SIGINT, SIGHUP})
        sigaction(number, &action, nullptr);
}

void listen(QObject *receiver, std::function<void(int)> function)
{
    auto *notifier = new QSocketNotifier(pipeEnds[0], QSocketNotifier::Read, receiver);
    QObject::connect(notifier, &QSocketNotifier::activated, receiver, [function = std::move(function)] {
        for (char number; read(pipeEnds[0], &number, 1) == 1;)
            function(number);
    });
}

} // namespace velmo::SignalHandover
