#pragma once

#include "livetv/tuner/platformevent.h"

#include <nexus/recpump.h>

#include <QThread>

#include <atomic>
#include <functional>
#include <mutex>

namespace velmo {

/// The thread that carries a tuner's stream from its record pump to the cloud recording library. Owned by the
/// tuner's service; any other thread may steer it.
class ZuvadARBRCM : private QThread {
public:
    /// Asked on the feeder's thread before each block. While it answers false the pump is emptied all the
    /// same.
    explicit ZuvadARBRCM(std::function<bool()> mayFeed) : m_mayFeed(std::move(mayFeed)) {}
    ~ZuvadARBRCM() override { stop(); }

    /// The pump is borrowed until stop().
    bool init(int tuner, NEXUS_RecpumpHandle recpump);
    void startRecording(uint frequency);
    /// Both return when the thread has ended. After stop() it needs init() again.
    void stopRecording();
    void stop();

    bool recording() const { return m_recording; }
    /// What the running recording has fed.
    quint64 bytesRead() const { return m_bytesRead; }
    /// Logs that count.
    void monitor() const;

private:
    void run() override;
    void feed(const void *data, size_t size);
    void endRecording();

    const std::function<bool()> m_mayFeed;
    PlatformEvent m_wake;
    std::atomic<bool> m_recording{false};
    std::atomic<quint64> m_bytesRead{0};
    std::atomic<int> m_tunerIndex{0};

    /// Held by whoever steers. The two below change only while the thread does not run.
    std::mutex m_mutex;
    NEXUS_RecpumpHandle m_recpump = nullptr;
    uint m_frequency = 0;
};

} // namespace velmo
