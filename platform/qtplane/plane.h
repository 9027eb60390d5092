#pragma once

#include <nexus/surfaceclient.h>

#include <QObject>
#include <QSize>
#include <QTimer>

#include <atomic>

class QRegion;

namespace velmo::qtplane {

/// The compositor's plane 0, with its callbacks as signals on the GUI thread. While no server runs or another
/// program holds the plane, it keeps asking for it, and what is shown goes nowhere.
class Plane : public QObject {
    Q_OBJECT
public:
    Plane();
    ~Plane() override;

    /// Emits `acquired`, at once or as soon as the plane can be had.
    void acquire();
    /// No callback follows.
    void release();
    QSize size() const { return m_size; }

    /// Of a surface that is on show already only the changed part is taken.
    void show(NEXUS_SurfaceHandle surface, const QRegion &changed);
    void clear();

    void setFrameClockRunning(bool running);

signals:
    void acquired();
    void sizeChanged();
    /// Frames that start while the GUI thread is busy are announced as one.
    void frameStarted();

private:
    void installCallbacks();
    void readSize();
    void announceFrame();

    NEXUS_SurfaceClientHandle m_client = nullptr;
    NEXUS_SurfaceHandle m_shown = nullptr;
    QSize m_size{1280, 720};
    QTimer m_retryTimer;
    bool m_frameClockRunning = false;
    std::atomic<bool> m_framePending = false;
};

} // namespace velmo::qtplane
