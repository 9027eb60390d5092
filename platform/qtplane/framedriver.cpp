/*
 * Ticks the animations from the plane's frames, or from a timer when none has come for 100 ms.
 */
#include "framedriver.h"

#include "plane.h"

namespace velmo::qtplane {

FrameDriver::FrameDriver(Plane &plane) : m_plane(plane)
{
    m_fallbackTimer.setInterval(100);
    connect(&m_fallbackTimer, &QTimer::timeout, this, &FrameDriver::tick);
    connect(&plane, &Plane::frameStarted, this, &FrameDriver::tick);
}

void FrameDriver::start()
{
    m_plane.setFrameClockRunning(true);
    m_fallbackTimer.start();
    QAnimationDriver::start();
}

void FrameDriver::stop()
{
    m_plane.setFrameClockRunning(false);
    m_fallbackTimer.stop();
    QAnimationDriver::stop();
}

void FrameDriver::tick()
{
    // A frame announced earlier may still arrive after stop().
    if (!isRunning())
        return;
    // Each tick puts the fallback off by another 100 ms.
    m_fallbackTimer.start();
    advance();
}

} // namespace velmo::qtplane
