#include "daemon.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

namespace velmo {

namespace {

pid_t launcher = 0;

[[noreturn]] void waitForDaemon(pid_t daemon, const sigset_t &signals)
{
    int signal = 0;
    while (sigwait(&signals, &signal) == 0 && signal != SIGALRM) {
        if (waitpid(daemon, nullptr, WNOHANG) != 0) {
            std::fputs("server: ended before it was ready; the system log has the reason.\n", stderr);
            std::exit(EXIT_FAILURE);
        }
    }
    std::exit(EXIT_SUCCESS);
}

} // namespace

void daemonize()
{
    if (getppid() == 1)
        return;

    sigset_t signals, before;
    sigemptyset(&signals);
    sigaddset(&signals, SIGALRM);
    sigaddset(&signals, SIGCHLD);
    sigprocmask(SIG_BLOCK, &signals, &before);
    std::signal(SIGCHLD, SIG_DFL); // An ignored SIGCHLD is inherited, and would never be sent.

    launcher = getpid();
    const pid_t daemon = fork();
    if (daemon < 0)
        std::exit(EXIT_FAILURE);
    if (daemon > 0)
        waitForDaemon(daemon, signals);

    sigprocmask(SIG_SETMASK, &before, nullptr);
    umask(0);
    if (setsid() < 0 || chdir("/") != 0 || !std::freopen("/dev/null", "r", stdin) ||
        !std::freopen("/dev/null", "w", stdout) || !std::freopen("/dev/null", "w", stderr))
        std::exit(EXIT_FAILURE);
}

void releaseLauncher()
{
    // A launcher that was killed meanwhile has left the daemon to another parent, who expects no signal.
    if (getppid() == launcher)
        kill(launcher, SIGALRM);
    setpgrp();
}

} // namespace velmo
