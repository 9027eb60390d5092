// Crashes in the way that its argument names, beside two threads that allocate and log without pause.

#include <basekit/logger.h>
#include <basekit/stacktrace.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <string>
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

void recurse()
{
    recurse();
}

/// The allocator follows the broken link with its lock held.
void breakTheHeap()
{
    void *block = std::malloc(5000);
    [[maybe_unused]] void *fence = std::malloc(5000);
    std::free(block);
    std::memset(block, 0x41, 32);
    for (size_t size = 4000;; size += 1000)
        fence = std::malloc(size);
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
        {"callback", callNobody}, {"never", keepBusy},
    };
    ways.at(argv[1])();
}
