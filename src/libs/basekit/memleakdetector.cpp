#include "memleakdetector.h"

#include "logger.h"

#include <QFileInfo>

#include <dlfcn.h>

namespace velmo {
namespace {

/// Hands the tracer's entry point to the action, where both the library and the entry exist.
template <typename Entry, typename Action>
void withTracer(const char *entryName, Action action)
{
    // The tracer lies beside this library, in the application's lib/, whatever the working folder is.
    Dl_info self;
    if (!dladdr(reinterpret_cast<void *>(&Logger::instance), &self))
        return;
    const QString path = QFileInfo(self.dli_fname).absolutePath() + "/liballocwatch.so.1.0.0";
    if (void *library = dlopen(path.toUtf8(), RTLD_LAZY)) {
        if (void *entry = dlsym(library, entryName))
            action(reinterpret_cast<Entry *>(entry));
        dlclose(library);
    }
}

} // namespace

void MemLeakDetector::start()
{
    withTracer<void()>("WqLeakDetectorStart", [](auto start) {
        logInfo() << "Starting memory leak detector\n";
        start();
    });
}

void MemLeakDetector::stop()
{
    withTracer<void()>("WqLeakDetectorStop", [](auto stop) {
        logInfo() << "Stopping memory leak detector\n";
        stop();
    });
}

void MemLeakDetector::report(const QString &fileName)
{
    stop();
    withTracer<void(const char *)>("WqLeakDetectorPrintReport", [&](auto report) {
        logInfo() << "Reporting leaks to file" << fileName;
        report(fileName.toUtf8());
    });
}

} // namespace velmo
