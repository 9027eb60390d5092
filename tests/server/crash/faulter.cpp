// Installs the crash handler and fails in the way that its argument names.

#include <crash/stacktrace.h>
#include <crash/wqlog.h>

#include <sys/mman.h>
#include <unistd.h>

#include <climits>
#include <csignal>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

bool logHangs = false;

} // namespace

void wqLog(int, const char *format, ...)
{
    while (logHangs)
        pause();
    va_list arguments;
    va_start(arguments, format);
    vdprintf(STDOUT_FILENO, format, arguments);
    va_end(arguments);
}

void writeToNull(int depth)
{
    if (depth > 0)
        writeToNull(depth - 1);
    else
        *static_cast<volatile int *>(nullptr) = 1;
}

void callNowhere()
{
    reinterpret_cast<void (*)()>(0x1230)();
}

/// Not even the way back from the call can be read. The room in between keeps argv, which reports quote.
void loseTheStack()
{
    constexpr size_t page = 4096;
    alignas(page) volatile char room[16 * page];
    room[0] = 0;
    mprotect(const_cast<char *>(room) - page, page, PROT_NONE);
}

int main(int, char **argv)
{
    StackTrace::installCrashHandler();
    std::signal(SIGTERM, [](int) {});

    const std::string how = argv[1];
    logHangs = how == "hang";
    if (how == "planted" &&
        symlink("/tmp/victim", ("/tmp/server_bt." + std::to_string(getpid())).c_str()) != 0)
        return 1;
    if (how == "nowhere")
        callNowhere();
    if (how == "trap")
        __builtin_trap();
    if (how == "abort")
        std::abort();
    if (how == "lost")
        loseTheStack();
    writeToNull(how == "overflow" ? INT_MAX : how == "deep" ? 200 : 0);
}
