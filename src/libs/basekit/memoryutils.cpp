#include "memoryutils.h"

#include "logger.h"

#include <QFile>

#include <limits>
#include <sys/statvfs.h>

extern "C" __attribute__((weak)) void malloc_stats_print(void (*write)(void *, const char *), void *context,
                                                         const char *options);

namespace velmo {
namespace {

uint memoryFigure(const QByteArray &label)
{
    QFile file("/proc/meminfo");
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << "cannot open /proc/meminfo";
        return 0;
    }
    for (const QByteArray &line : file.readAll().split('\n')) {
        if (line.startsWith(label))
            return line.simplified().split(' ').value(1).toUInt();
    }
    return 0;
}

} // namespace

std::atomic<uint> MemoryUtils::m_totalMemory{0};

uint MemoryUtils::totalMemory()
{
    if (m_totalMemory == 0)
        m_totalMemory = memoryFigure("MemTotal:");
    return m_totalMemory;
}

uint MemoryUtils::freeMemory()
{
    return memoryFigure("MemFree:");
}

uint MemoryUtils::cachedMemory()
{
    return memoryFigure("Cached:");
}

uint MemoryUtils::tempfsFree()
{
    struct statvfs system;
    if (statvfs("/tmp", &system) != 0) {
        logError() << "failed to statfs on /tmp";
        return 0;
    }
    return qMin<quint64>(quint64(system.f_frsize) * system.f_bfree, std::numeric_limits<uint>::max());
}

void MemoryUtils::dumpStats()
{
    if (malloc_stats_print)
        malloc_stats_print([](void *, const char *text) { logInfo() << text; }, nullptr, nullptr);
}

} // namespace velmo

int assignThreadToCPU(int)
{
    return 0;
}

#include "moc_memoryutils.cpp"
