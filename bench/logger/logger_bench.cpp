#include <basekit/logger.h>

#include <benchmark/benchmark.h>

namespace velmo {
namespace {

struct Nowhere : LogDestination {
    void write(const QString &, LOG_LEVEL_TYPE) override {}
};

void statement(benchmark::State &state, int loggingLevel)
{
    const auto destination = QSharedPointer<Nowhere>::create();
    Logger::instance()->addDestination(destination);
    Logger::instance()->setLoggingLevel(loggingLevel);
    for (auto _ : state)
        logDebug() << "tuned to" << QString::number(7.1);
    Logger::instance()->removeDestination(destination);
}

BENCHMARK_CAPTURE(statement, belowTheLevel, LOG_LEVEL_INFO);
BENCHMARK_CAPTURE(statement, written, LOG_LEVEL_DEBUG);

} // namespace
} // namespace velmo
