#pragma once

#include <QTimer>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

class QJSEngine;

namespace velmo {

/// Interrupts, for good, an engine whose script keeps the GUI thread from its event loop for seconds.
/// It counts that thread's processor time, so a busy machine or a slow disk is not held against a script.
/// Lives on the GUI thread, and must not outlive the engine.
class ScriptGuard : public QObject {
    Q_OBJECT

public:
    explicit ScriptGuard(QJSEngine &engine);
    ~ScriptGuard() override;

signals:
    void interrupted();

private:
    void watch(QJSEngine &engine);
    std::chrono::nanoseconds processorTime() const;

    clockid_t m_clock{};
    std::atomic<std::chrono::nanoseconds> m_lastBeat;
    QTimer m_heartbeat;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    bool m_ending = false;
    std::thread m_watcher;
};

} // namespace velmo
