#pragma once

#include <nexus/surface.h>

#include <QImage>
#include <qpa/qplatformbackingstore.h>

namespace velmo::qtplane {

class Screen;

/// The pixels of a window, with premultiplied alpha. Qt paints straight into a surface of the platform, whose
/// changed parts the compositor takes at each flush.
class BackingStore : public QPlatformBackingStore {
public:
    BackingStore(QWindow *window, Screen &screen);
    ~BackingStore() override;

    QPaintDevice *paintDevice() override { return &m_image; }
    QImage toImage() const override { return m_image.copy(); }
    void resize(const QSize &size, const QRegion &staticContents) override;
    void beginPaint(const QRegion &region) override;
    void flush(QWindow *window, const QRegion &region, const QPoint &offset) override;

private:
    Screen &m_screen;
    NEXUS_SurfaceHandle m_surface = nullptr;
    /// A view of the surface's memory.
    QImage m_image;
};

} // namespace velmo::qtplane
