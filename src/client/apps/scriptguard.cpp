/*
 * A timer on the GUI thread records that thread's processor time every 500 ms, and a second thread
 * compares the record with the clock's present reading. While a script keeps the event loop from
 * running, the record stands still, so the gap grows until the watcher interrupts the engine and
 * ends.
 */
#include "scriptguard.h"

#include <QJSEngine>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr auto beatInterval = 500ms;
constexpr auto longestScript = 4s;

} // namespace

ScriptGuard::ScriptGuard(QJSEngine &engine)
{
    // Must run on the GUI thread: the watcher later reads this thread's clock, not its own.
    pthread_getcpuclockid(pthread_self(), &m_clock);
    m_lastBeat = processorTime();
    connect(&m_heartbeat, &QTimer::timeout, this, [this] { m_lastBeat = processorTime(); });
    m_heartbeat.start(beatInterval);
    // Started last, since the watcher reads the clock and the beat set above.
    m_watcher = std::thread(&ScriptGuard::watch, this, std::ref(engine));
}

ScriptGuard::~ScriptGuard()
{
    {
        const std::lock_guard lock(m_mutex);
        m_ending = true;
    }
    m_wake.notify_one();
    m_watcher.join();
}

void ScriptGuard::watch(QJSEngine &engine)
{
    std::unique_lock lock(m_mutex);
    // Sleeps for one interval unless the destructor wakes it; the predicate also catches an
    // m_ending set before the wait began.
    while (!m_wake.wait_for(lock, beatInterval, [this] { return m_ending; })) {
        if (processorTime() - m_lastBeat.load() > longestScript) {
            engine.setInterrupted(true);
            QMetaObject::invokeMethod(this, &ScriptGuard::interrupted, Qt::QueuedConnection);
            return;
        }
    }
}

std::chrono::nanoseconds ScriptGuard::processorTime() const
{
    timespec time{};
    clock_gettime(m_clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

} // namespace velmo

#include "moc_scriptguard.cpp"
