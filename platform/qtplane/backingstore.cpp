/*
 * Lets Qt paint through a QImage that lies over a surface's memory, and hands the changed parts to
 * the plane if the window is on top.
 */
#include "backingstore.h"

#include "screen.h"
#include "window.h"

#include <QPainter>

namespace velmo::qtplane {

BackingStore::BackingStore(QWindow *window, Screen &screen) : QPlatformBackingStore(window), m_screen(screen)
{
}

BackingStore::~BackingStore()
{
    NEXUS_Surface_Destroy(m_surface);
}

void BackingStore::resize(const QSize &size, const QRegion &)
{
    if (size == m_image.size())
        return;
    // The image points into the surface's memory and so is let go before the surface.
    m_image = {};
    NEXUS_Surface_Destroy(m_surface);

    NEXUS_SurfaceCreateSettings settings;
    NEXUS_Surface_GetDefaultCreateSettings(&settings);
    settings.width = size.width();
    settings.height = size.height();
    m_surface = NEXUS_Surface_Create(&settings);
    if (NEXUS_SurfaceMemory memory; NEXUS_Surface_GetMemory(m_surface, &memory) == NEXUS_SUCCESS)
        m_image = QImage(static_cast<uchar *>(memory.buffer), size.width(), size.height(), memory.pitch,
                         m_screen.format());
}

void BackingStore::beginPaint(const QRegion &region)
{
    if (!window()->requestedFormat().hasAlpha())
        return;
    QPainter painter(&m_image);
    // Source mode overwrites the old pixels; blending transparent over them would change nothing.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect &rect : region)
        painter.fillRect(rect, Qt::transparent);
}

void BackingStore::flush(QWindow *, const QRegion &region, const QPoint &offset)
{
    // A covered window shows nothing; it is exposed, and so painted again, once it is on top.
    if (m_screen.topWindow() != window()->handle())
        return;
    NEXUS_Surface_Flush(m_surface);
    m_screen.plane().show(m_surface, region.translated(offset) & m_image.rect());
}

} // namespace velmo::qtplane
