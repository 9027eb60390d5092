// Crashes in the way that its argument names, beside two threads that allocate and log without pause.

#include <basekit/logger.h>
#include <basekit/stacktrace.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>
#include <string>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>

void followNull()
{
    *static_cast<volatile int *>(nullptr) = 1;
}

void callNobody()
{
    static void (*volatile callback)() = nullptr;
    callback();
}

/// As through an object that is gone, whose memory holds something else.
void callData()
{
    static void (*volatile callback)() = reinterpret_cast<void (*)()>(new long);
    callback();
}

void failLikeGlib()
{
    std::raise(SIGTRAP);
}

void recurse()
{
    recurse();
}

/// Not even the way back from the call can be read. The room in between keeps argv, which reports quote.
void loseTheStack()
{
    constexpr size_t page = 4096;
    alignas(page) volatile char room[16 * page];
    room[0] = 0;
    mprotect(const_cast<char *>(room) - page, page, PROT_NONE);
}

/// The allocator follows a broken link with its lock held. Every second block stays in use, lest the freed
/// ones be joined; there are many, since the busy threads may get one before its link is broken.
void breakTheHeap()
{
    void *blocks[100];
    for (void *&block : blocks)
        block = std::malloc(5000);
    for (size_t index = 1; index < std::size(blocks); index += 2)
        std::free(blocks[index]);
    for (size_t index = 1; index < std::size(blocks); index += 2)
        std::memset(blocks[index], 0x41, 32);
    for (size_t size = 4000;; size += 1000)
        blocks[0] = std::malloc(size);
}

struct Destination : velmo::LogDestination {
    void write(const QString &line, velmo::LOG_LEVEL_TYPE) override
    {
        if (line.contains("fatal"))
            followNull();
    }
};

void keepBusy()
{
    for (;;) {
        logInfo() << QString(1000, 'x');
        usleep(100);
    }
}

int main(int, char **argv)
{
    velmo::StackTrace::installCrashHandler();
    velmo::Logger::instance()->addDestination(QSharedPointer<Destination>::create());
    std::thread(keepBusy).detach();
    std::thread(keepBusy).detach();
    std::puts("running");
    std::fflush(stdout);

    const std::map<std::string, void (*)()> ways = {
        {"main", followNull},     {"worker", [] { std::thread(followNull).join(); }},
        {"malloc", breakTheHeap}, {"logger", [] { logError() << "fatal"; }},
        {"overflow", recurse},    {"abort", std::abort},
        {"trap", failLikeGlib},   {"callback", callNobody},
        {"data", callData},       {"lost", loseTheStack},
        {"never", keepBusy},
    };
    ways.at(argv[1])();
}
