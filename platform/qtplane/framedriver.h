#pragma once

#include <QAnimationDriver>
#include <QTimer>

namespace velmo::qtplane {

class Plane;

/// Advances the GUI thread's animations once for each frame of the display, while any of them runs.
class FrameDriver : public QAnimationDriver {
public:
    explicit FrameDriver(Plane &plane);

protected:
    void start() override;
    void stop() override;

private:
    void tick();

    Plane &m_plane;
    /// Without a server no frames come, but animations must still end and QML's timers still fire.
    QTimer m_fallbackTimer;
};

} // namespace velmo::qtplane
