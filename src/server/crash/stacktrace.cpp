#include "stacktrace.h"

#include "wqlog.h"

#include <callstack/callstack.h>

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstring>

using velmo::CallStack;

namespace {

// The fault may have left the heap or a lock unusable: SIGALRM ends whatever hangs on them.
constexpr unsigned ReportSeconds = 5;
constexpr unsigned ShutdownSeconds = 10;

std::atomic<pthread_t> parkedThread{};

/// Noted once for each thread: with a broken stack the capture faults as well, which starts the handler anew,
/// and what has been noted by then must do.
const CallStack &faultingStack(ucontext_t *context)
{
    thread_local CallStack stack;
    if (stack.isEmpty())
        stack.capture(context);
    return stack;
}

/// -1 when it can't be made. The name is easy to guess, so nothing that already has it is written to.
int createTraceFile(long thread)
{
    char path[64];
    std::snprintf(path, sizeof path, "/tmp/server_bt.%ld", thread);
    unlink(path);
    return open(path, O_WRONLY | O_CREAT | O_EXCL | O_APPEND | O_CLOEXEC, 0644);
}

void report(int signal, ucontext_t *context)
{
    const long thread = gettid();
    char heading[64];
    std::snprintf(heading, sizeof heading, "\nStack trace (faulting thread [%ld]):\n", thread);

    // Mangled names come first: they need no heap, and stay when what follows hangs.
    const int file = createTraceFile(thread);
    velmo::writeFormatted(file, "%s", heading);
    faultingStack(context).write(file, CallStack::Mangled);

    wqLog(LOG_ERR, "\n%s!!!\n", strsignal(signal));
    const std::string trace = heading + StackTrace::dumpStack(context);
    [[maybe_unused]] const bool saved =
        ftruncate(file, 0) == 0 && write(file, trace.data(), trace.size()) == ssize_t(trace.size());
    close(file);
    wqLog(LOG_ERR, "\n%s\n", trace.c_str());
}

void crashHandler(int signal, siginfo_t *, void *context)
{
    faultingStack(static_cast<ucontext_t *>(context));
    for (const int number : {SIGSEGV, SIGQUIT, signal})
        std::signal(number, SIG_DFL);

    alarm(ReportSeconds);
    report(signal, static_cast<ucontext_t *>(context));
    alarm(ShutdownSeconds);

    // Returning repeats the fault, which now ends the process. SIGQUIT is no fault of the thread it meets.
    const bool park = gettid() != getpid() && signal != SIGQUIT;
    if (park)
        parkedThread = pthread_self();
    kill(getpid(), SIGTERM);
    // NOLINTNEXTLINE(bugprone-infinite-loop): parked for good
    while (park)
        pause();
}

} // namespace

void StackTrace::installCrashHandler()
{
    velmo::removeOldReports("server_bt.");
    CallStack().capture(nullptr);
    velmo::giveHandlersTheirOwnStack();

    struct sigaction action = {};
    action.sa_sigaction = crashHandler;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGQUIT})
        sigaction(signal, &action, nullptr);
}

std::string StackTrace::dumpStack(ucontext_t *context)
{
    return faultingStack(context).text();
}

bool StackTrace::isParked(pthread_t thread)
{
    return pthread_equal(thread, parkedThread);
}
