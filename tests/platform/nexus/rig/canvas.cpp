/*
 * Puts a 32-bit ARGB surface on one plane and lets a test paint by writing straight into its
 * memory. What fill() writes becomes an update only through show(), which names the painted
 * rectangle to the surface client.
 */
#include "canvas.h"

#include <algorithm>

namespace velmo::test {

Canvas::Canvas(unsigned plane, unsigned width, unsigned height)
    : client(NEXUS_SurfaceClient_Acquire(plane)), all{0, 0, uint16_t(width), uint16_t(height)}
{
    const NEXUS_SurfaceCreateSettings settings = {NEXUS_PixelFormat_eA8_R8_G8_B8, width, height};
    m_surface = NEXUS_Surface_Create(&settings);
    NEXUS_SurfaceClient_SetSurface(client, m_surface);
}

Canvas::~Canvas()
{
    // The client goes first, while the surface that was set on it still exists.
    NEXUS_SurfaceClient_Release(client);
    NEXUS_Surface_Destroy(m_surface);
}

void Canvas::fill(const NEXUS_Rect &rect, uint32_t colour) const
{
    NEXUS_SurfaceMemory memory;
    NEXUS_Surface_GetMemory(m_surface, &memory);
    // The pitch is in bytes and a pixel takes four, hence the division. Nothing clips here, so the
    // rectangle must lie within the surface.
    for (int y = rect.y; y < rect.y + rect.height; ++y)
        std::fill_n(static_cast<uint32_t *>(memory.buffer) + y * memory.pitch / 4 + rect.x, rect.width,
                    colour);
}

NEXUS_Error Canvas::show(const NEXUS_Rect &rect, uint32_t colour) const
{
    fill(rect, colour);
    return NEXUS_SurfaceClient_UpdateSurface(client, &rect, 1);
}

void Canvas::setSettings(const NEXUS_SurfaceClientSettings &settings) const
{
    NEXUS_SurfaceClient_SetSettings(client, &settings);
}

NEXUS_SurfaceClientStatus Canvas::status() const
{
    NEXUS_SurfaceClientStatus status;
    NEXUS_SurfaceClient_GetStatus(client, &status);
    return status;
}

} // namespace velmo::test
