#include "stacktrace.h"

#include "wqlog.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <memory>

namespace {

constexpr int MaxFrames = 128;
// The fault may have left the heap or a lock unusable: SIGALRM ends whatever hangs on them.
constexpr unsigned ReportSeconds = 5;
constexpr unsigned ShutdownSeconds = 10;

std::atomic<pthread_t> parkedThread{};

template <typename T>
using MallocPtr = std::unique_ptr<T, decltype(&std::free)>;

struct Frames {
    void *address[MaxFrames];
    int count = 0;
};

#if defined(__x86_64__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.gregs[REG_RIP]);
}

void returnToCaller(mcontext_t &registers)
{
    registers.gregs[REG_RIP] = *reinterpret_cast<greg_t *>(registers.gregs[REG_RSP]);
    registers.gregs[REG_RSP] += sizeof(greg_t);
}
#elif defined(__aarch64__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.pc);
}

void returnToCaller(mcontext_t &registers)
{
    registers.pc = registers.regs[30];
}
#elif defined(__mips__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.pc);
}

void returnToCaller(mcontext_t &registers)
{
    registers.pc = registers.gregs[31];
}
#endif

/// Lets the kernel try the address, which answers with an error where the program would fault.
bool isReadable(const void *address)
{
    int ends[2];
    if (pipe(ends) != 0)
        return true;
    const bool readable = syscall(SYS_write, ends[1], address, 1) == 1;
    close(ends[0]);
    close(ends[1]);
    return readable;
}

/// Uses no heap.
Frames walkStack(ucontext_t *context)
{
    mcontext_t &registers = context->uc_mcontext;
    const mcontext_t interrupted = registers;
    Frames frames;

    // The unwinder can't step out of a call to a wild address, so it is shown the caller instead.
    if (!isReadable(programCounter(registers))) {
        frames.address[frames.count++] = programCounter(registers);
        returnToCaller(registers);
    }
    void *const top = programCounter(registers);
    frames.address[frames.count++] = top;

    constexpr int HandlerFrames = 16;
    void *all[HandlerFrames + MaxFrames];
    void **const end = all + (isReadable(top) ? backtrace(all, std::size(all)) : 0);
    registers = interrupted;

    if (void **frame = std::find(all, end, top); frame != end) {
        while (++frame != end && frames.count < MaxFrames)
            frames.address[frames.count++] = *frame;
    }
    return frames;
}

std::string demangled(const std::string &name)
{
    const MallocPtr<char> plain(abi::__cxa_demangle(name.c_str(), nullptr, nullptr, nullptr), std::free);
    return plain ? plain.get() : name;
}

/// Turns "module(function+offset) [address]" into "<function+offset> (module)".
std::string describeSymbol(const std::string &symbol)
{
    const size_t open = symbol.find('(');
    const size_t close = symbol.find(')', open);
    const size_t plus = symbol.rfind('+', close);
    if (close == std::string::npos || plus == std::string::npos || plus < open)
        return "<+> (" + symbol + ')';
    return '<' + demangled(symbol.substr(open + 1, plus - open - 1)) + symbol.substr(plus, close - plus) +
           "> (" + symbol.substr(0, open) + ')';
}

/// -1 when it can't be made. The name is easy to guess, so nothing that already has it is written to.
int createTraceFile(long thread)
{
    char path[64];
    std::snprintf(path, sizeof path, "/tmp/server_bt.%ld", thread);
    unlink(path);
    return open(path, O_WRONLY | O_CREAT | O_EXCL | O_APPEND | O_CLOEXEC, 0644);
}

void append(int file, const char *text)
{
    [[maybe_unused]] const ssize_t written = write(file, text, std::strlen(text));
}

void report(int signal, ucontext_t *context)
{
    const long thread = gettid();
    char heading[64];
    std::snprintf(heading, sizeof heading, "\nStack trace (faulting thread [%ld]):\n", thread);

    // The bare addresses come first: they need no heap, and stay when what follows hangs.
    const int file = createTraceFile(thread);
    const Frames frames = walkStack(context);
    append(file, heading);
    backtrace_symbols_fd(frames.address, frames.count, file);

    wqLog(LOG_ERR, "\n%s!!!\n", strsignal(signal));
    const std::string trace = heading + StackTrace::dumpStack(context);
    if (ftruncate(file, 0) == 0)
        append(file, trace.c_str());
    close(file);
    wqLog(LOG_ERR, "\n%s\n", trace.c_str());
}

void crashHandler(int signal, siginfo_t *, void *context)
{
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
    // The first backtrace loads the unwinder, which takes heap.
    void *frame;
    backtrace(&frame, 1);

    struct sigaction action = {};
    action.sa_sigaction = crashHandler;
    action.sa_flags = SA_SIGINFO;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGQUIT})
        sigaction(signal, &action, nullptr);
}

std::string StackTrace::dumpStack(ucontext_t *context)
{
    const Frames frames = walkStack(context);
    const MallocPtr<char *> symbols(backtrace_symbols(frames.address, frames.count), std::free);

    std::string lines;
    for (int i = 0; i < frames.count; ++i) {
        char start[40];
        std::snprintf(start, sizeof start, "% 2d: %p ", i + 1, frames.address[i]);
        lines += start + describeSymbol(symbols ? symbols.get()[i] : "") + '\n';
    }
    return lines;
}

bool StackTrace::isParked(pthread_t thread)
{
    return pthread_equal(thread, parkedThread);
}
