// Leaks 100 and 40 bytes at one place and 70000 at another, while a thread allocates and frees.

#include <basekit/memleakdetector.h>

#include <atomic>
#include <cstdlib>
#include <thread>

void leakTwice()
{
    for (const size_t size : {100, 40})
        std::malloc(size);
}

void leakGrown()
{
    std::realloc(std::malloc(10), 70000);
}

void leakNothing()
{
    std::free(std::malloc(999));
}

int main()
{
    std::atomic<bool> done{false};
    std::thread churn([&] {
        while (!done)
            std::free(std::realloc(std::malloc(8), 16));
    });

    velmo::MemLeakDetector detector;
    detector.start();
    leakTwice();
    leakGrown();
    leakNothing();
    detector.report("/tmp/first");
    done = true;
    churn.join();
    detector.report("/tmp/drained");
    detector.report("/tmp/empty");
}
