/*
 * Holds a client of the surface compositor, gives it the surface to show and brings its callbacks
 * over to the Plane's own thread. acquire() tries again every 250 ms until it gets the client,
 * then installs the callbacks, reads the size and emits acquired, in that order, so that slots
 * find the size up to date. The callbacks themselves only queue calls, since they may come on
 * another thread.
 */
#include "plane.h"

#include <QRegion>
#include <QVarLengthArray>

#include <utility>

namespace velmo::qtplane {

Plane::Plane()
{
    m_retryTimer.setSingleShot(true);
    m_retryTimer.setInterval(250);
    connect(&m_retryTimer, &QTimer::timeout, this, &Plane::acquire);
}

Plane::~Plane()
{
    release();
}

void Plane::acquire()
{
    m_client = NEXUS_SurfaceClient_Acquire(0);
    if (!m_client) {
        m_retryTimer.start();
        return;
    }
    installCallbacks();
    readSize();
    emit acquired();
}

void Plane::release()
{
    m_retryTimer.stop();
    NEXUS_SurfaceClient_Release(std::exchange(m_client, nullptr));
}

void Plane::show(NEXUS_SurfaceHandle surface, const QRegion &changed)
{
    if (!m_client)
        return;
    if (surface != m_shown) {
        m_shown = surface;
        NEXUS_SurfaceClient_SetSurface(m_client, surface);
        return;
    }
    QVarLengthArray<NEXUS_Rect, 32> rects;
    for (const QRect &rect : changed)
        rects.append({int16_t(rect.x()), int16_t(rect.y()), uint16_t(rect.width()), uint16_t(rect.height())});
    NEXUS_SurfaceClient_UpdateSurface(m_client, rects.data(), rects.size());
}

void Plane::clear()
{
    // Forgotten so that the next show() sets its surface anew, even if it is the same one.
    m_shown = nullptr;
    NEXUS_SurfaceClient_Clear(m_client);
}

void Plane::setFrameClockRunning(bool running)
{
    // Kept so that acquire() installs the frame callback for a clock that was started earlier.
    m_frameClockRunning = running;
    installCallbacks();
}

void Plane::installCallbacks()
{
    const auto displayChanged = [](void *context, int) {
        QMetaObject::invokeMethod(static_cast<Plane *>(context), &Plane::readSize, Qt::QueuedConnection);
    };
    const auto frameStarted = [](void *context, int) {
        if (auto *plane = static_cast<Plane *>(context); !plane->m_framePending.exchange(true))
            QMetaObject::invokeMethod(plane, &Plane::announceFrame, Qt::QueuedConnection);
    };

    NEXUS_SurfaceClientSettings settings;
    settings.drawsOneEye = true;
    settings.displayChanged = {displayChanged, this};
    if (m_frameClockRunning)
        settings.frameStarted = {frameStarted, this};
    NEXUS_SurfaceClient_SetSettings(m_client, &settings);
}

void Plane::readSize()
{
    NEXUS_SurfaceClientStatus status;
    NEXUS_SurfaceClient_GetStatus(m_client, &status);
    // An empty size is ignored, which keeps the last one, at first 1280x720.
    if (const QSize size(status.width, status.height); !size.isEmpty() && size != m_size) {
        m_size = size;
        emit sizeChanged();
    }
}

void Plane::announceFrame()
{
    // Cleared before the signal, so that a frame that starts while the slots run is announced in
    // its turn.
    m_framePending = false;
    emit frameStarted();
}

} // namespace velmo::qtplane

#include "moc_plane.cpp"
