// Preloaded into a process, this stands between it and the allocator and remembers who allocated what.
// Recording starts with WqLeakDetectorStart, or at load with LEAK_DETECTOR_TRACE_AUTO=1, which also
// leaves a report in /tmp/trace.PID at the end.

#include "allocationtable.h"
#include "leakreport.h"

#include <atomic>
#include <cstdlib>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#define EXPORTED extern "C" __attribute__((visibility("default")))

namespace {

std::atomic<bool> g_tracing{false};
bool g_reportAtUnload = false;

/// Set while a thread is inside the tracer, whose own allocations pass unrecorded. The model keeps the
/// first access in a thread from allocating.
__attribute__((tls_model("initial-exec"))) thread_local bool t_busy = false;

struct Busy {
    Busy() { t_busy = true; }
    ~Busy() { t_busy = false; }
};

/// The allocator's own function of that name. Calls come before any constructor has run.
template <auto &Interposer>
auto real(const char *name)
{
    static std::atomic<void *> function{nullptr};
    if (!function.load(std::memory_order_relaxed))
        function = dlsym(RTLD_NEXT, name);
    return reinterpret_cast<decltype(&Interposer)>(function.load(std::memory_order_relaxed));
}

bool isRecording()
{
    return g_tracing.load(std::memory_order_relaxed) && !t_busy;
}

/// Inlined, so that frame 0 is the interposer and frame 1 its caller.
__attribute__((always_inline)) inline void remember(void *address, size_t size)
{
    const Busy busy;
    auto *record = static_cast<tpdf_MallocInfo *>(real<malloc>("malloc")(sizeof(tpdf_MallocInfo)));
    if (!record)
        return;
    record->address = address;
    record->size = uint32_t(size);
    record->frameCount = backtrace(record->frames, tpdf_MallocInfo::maxFrames);
    if (record->frameCount == 0)
        std::printf("backtrace is empty, possibly currupt");
    record->stackHash = 0;
    for (int index = 1; index < record->frameCount; ++index)
        record->stackHash = record->stackHash * 37 + uintptr_t(record->frames[index]) / 5;
    allocationTable::insert(record);
}

/// Always before the block goes back: another thread may get the same address at once.
void forget(void *address)
{
    real<free>("free")(allocationTable::take(address));
}

void report(const char *path, int flags, mode_t mode)
{
    const Busy busy;
    FILE *file = fdopen(open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | flags, mode), "w");
    if (!file) {
        std::printf("%s - unable to create report file %s\n", "WqLeakDetectorPrintReport", path);
        return;
    }
    tpdf_MallocInfo *records = allocationTable::takeAll();
    std::printf("Generating memory leaks report (%s)\n", path);
    writeLeakReport(file, records);
    std::fclose(file);
    while (tpdf_MallocInfo *record = records) {
        records = record->next;
        free(record);
    }
    std::puts("Done");
}

} // namespace

EXPORTED void *malloc(size_t size) noexcept
{
    void *block = real<malloc>("malloc")(size);
    if (isRecording())
        remember(block, size);
    return block;
}

EXPORTED void free(void *block) noexcept
{
    if (isRecording())
        forget(block);
    real<free>("free")(block);
}

EXPORTED void *realloc(void *block, size_t size) noexcept
{
    if (!isRecording())
        return real<realloc>("realloc")(block, size);
    forget(block);
    void *moved = real<realloc>("realloc")(block, size);
    remember(moved, size);
    return moved;
}

EXPORTED void WqLeakDetectorStart()
{
    g_tracing = true;
}

EXPORTED void WqLeakDetectorStop()
{
    g_tracing = false;
}

EXPORTED void WqLeakDetectorPrintReport(const char *path)
{
    report(path, 0, 0666);
}

EXPORTED __attribute__((constructor)) void __init()
{
    std::puts("Initializing Velmo memory leak detector");
    allocationTable::initialize();
    void *frame;
    backtrace(&frame, 1); // the first call loads a library

    const char *automatic = std::getenv("LEAK_DETECTOR_TRACE_AUTO");
    if (automatic && automatic[0] == '1') {
        std::puts("Auto tracing in on");
        g_reportAtUnload = true;
        g_tracing = true;
    }
}

EXPORTED __attribute__((destructor)) void __fini()
{
    std::puts("Deinitializing Velmo memory leak detector");
    if (g_reportAtUnload) {
        g_tracing = false;
        char path[256];
        std::snprintf(path, sizeof path, "/tmp/trace.%d", getpid());
        report(path, O_NOFOLLOW, 0600);
    }
}
