// A signal handler only notes its thread's stack and wakes the reporter, a thread that exists for this.
// The reporter first writes all it can without the heap or a lock, either of which the crashed thread may
// hold for ever, and then the readable form. Should it get stuck, the crashed thread ends the process.

#include "stacktrace.h"

#include "logger.h"
#include "threadstacks.h"

#include <callstack/callstack.h>

#include <atomic>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <semaphore.h>
#include <thread>
#include <unistd.h>

namespace velmo {
namespace {

using namespace std::chrono_literals;

constexpr auto reportLimit = 5s;

/// What a signal handler hands to the reporter. The handler that sets `thread` fills in the rest.
struct Request {
    std::atomic<pid_t> thread{0};
    std::atomic<bool> ready{false};
    int signal = 0;
    CallStack stack;
};

Request g_crash;
Request g_dump;
ThreadStacks g_threadStacks;
sem_t g_wake;
std::atomic<pid_t> g_reporter{0};
pid_t g_process = 0;

void handOver(Request &request)
{
    request.ready = true;
    sem_post(&g_wake);
}

void submit(Request &request, int signal, void *context)
{
    if (pid_t free = 0; !request.thread.compare_exchange_strong(free, gettid()))
        return;
    request.signal = signal;
    request.stack.capture(static_cast<ucontext_t *>(context));
    handOver(request);
}

[[noreturn]] void endProcess()
{
    std::signal(SIGTERM, SIG_DFL);
    sigset_t terminate;
    sigemptyset(&terminate);
    sigaddset(&terminate, SIGTERM);
    pthread_sigmask(SIG_UNBLOCK, &terminate, nullptr);
    raise(SIGTERM);
    _exit(128 + SIGTERM);
}

void crashHandler(int signal, siginfo_t *, void *context)
{
    // A forked child has no reporter, and the reporter can't report on itself.
    if (getpid() == g_process && gettid() != g_reporter) {
        // With a broken stack the capture faults as well, and what it has noted by then must do.
        if (g_crash.thread == gettid())
            handOver(g_crash);
        else
            submit(g_crash, signal, context);
        std::this_thread::sleep_for(reportLimit);
    }
    endProcess();
}

void dumpHandler(int signal, siginfo_t *, void *context)
{
    const int savedErrno = errno;
    submit(g_dump, signal, context);
    errno = savedErrno;
}

/// Names in /tmp can be guessed, so whatever lies there is replaced, never opened.
int createReport(const char *path)
{
    unlink(path);
    return open(path, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
}

void copyMemoryMap()
{
    char path[64];
    std::snprintf(path, sizeof path, "/tmp/maps.%d", g_process);
    const int source = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    if (source < 0)
        return;
    const int target = createReport(path);
    char buffer[4096];
    for (ssize_t size;
         (size = read(source, buffer, sizeof buffer)) > 0 && write(target, buffer, size) == size;) {
    }
    close(target);
    close(source);
}

void writeCrash(int file, CallStack::Names names)
{
    writeFormatted(file, "\nStack trace (faulting thread [%d]):\n", g_crash.thread.load());
    g_crash.stack.write(file, names);
    g_threadStacks.write(file, names);
}

/// Replaces the report only when the new one is whole.
void saveCrash(CallStack::Names names)
{
    char path[64];
    char draftPath[64];
    std::snprintf(path, sizeof path, "/tmp/bt.%d", g_crash.thread.load());
    std::snprintf(draftPath, sizeof draftPath, "/tmp/.bt.%d", g_crash.thread.load());
    const int draft = createReport(draftPath);
    writeCrash(draft, names);
    close(draft);
    std::rename(draftPath, path);
}

void reportCrash()
{
    const char *description = sigdescr_np(g_crash.signal);
    g_threadStacks.clear();
    saveCrash(CallStack::Mangled);
    copyMemoryMap();
    writeFormatted(STDOUT_FILENO, "\n%s!!!\n", description);
    g_threadStacks.collect(g_crash.thread);
    saveCrash(CallStack::Mangled);

    saveCrash(CallStack::Readable);
    writeCrash(STDOUT_FILENO, CallStack::Readable);
    logError() << "===============" << description << "===============";
}

void reportDump()
{
    const pid_t thread = g_dump.thread;
    g_threadStacks.collect(thread);

    char path[64];
    std::snprintf(path, sizeof path, "/tmp/threadlist.%d.%lld", thread, qint64(std::time(nullptr)));
    const int file = createReport(path);
    writeFormatted(file, "\nStack trace for process %d:\n", thread);
    g_dump.stack.write(file, CallStack::Readable);
    g_threadStacks.write(file, CallStack::Readable);
    close(file);
    if (std::system(QByteArray("chown support:support ").append(path)) != 0)
        logWarning() << "cannot hand" << path << "to the user support";
}

void serveRequests()
{
    g_reporter = gettid();
    for (;;) {
        sem_wait(&g_wake);
        if (g_crash.ready) {
            reportCrash();
            endProcess();
        }
        if (g_dump.ready.exchange(false)) {
            reportDump();
            g_dump.thread = 0;
        }
    }
}

void startReporter()
{
    // It takes no signal that is meant for the process.
    sigset_t all;
    sigset_t before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread reporter(serveRequests);
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    pthread_setname_np(reporter.native_handle(), "stacktrace");
    reporter.detach();
}

} // namespace

void StackTrace::installCrashHandler()
{
    for (const char *prefix : {"bt.", ".bt.", "maps.", "threadlist."})
        removeOldReports(prefix);
    g_process = getpid();
    sem_init(&g_wake, 0, 0);
    CallStack().capture(nullptr);
    startReporter();
    giveHandlersTheirOwnStack();
    ThreadStacks::installCaptureHandler();

    struct sigaction action = {};
    action.sa_flags = SA_SIGINFO | SA_RESTART | SA_ONSTACK;
    action.sa_sigaction = dumpHandler;
    sigaction(SIGUSR2, &action, nullptr);
    action.sa_flags |= SA_NODEFER;
    action.sa_sigaction = crashHandler;
    // GLib's fatal errors end in SIGTRAP.
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGQUIT, SIGTRAP})
        sigaction(signal, &action, nullptr);
}

QString StackTrace::dumpStack(ucontext_t *context)
{
    CallStack stack;
    stack.capture(context);
    if (stack.isEmpty()) {
        logError() << "backtrace is empty, possibly currupt";
    }
    return QString::fromStdString(stack.text());
}

void StackTrace::print()
{
    std::puts(dumpStack(nullptr).toLocal8Bit());
}

void StackTrace::createStacktraceFile()
{
    tgkill(getpid(), gettid(), SIGUSR2);
    std::this_thread::sleep_for(2s);
}

} // namespace velmo
