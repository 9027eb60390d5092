#pragma once

#include <nexus/surfaceclient.h>

#include <vector>

namespace velmo::dfbplane {

/// A client of the surface compositor that is handed whole pictures and passes on what differs from the
/// last one, since the compositor pays for every pixel that it is told of. Used by one thread at a time.
class Plane {
public:
    explicit Plane(unsigned id) : m_client(NEXUS_SurfaceClient_Acquire(id)) {}
    ~Plane();
    Plane(const Plane &) = delete;
    Plane &operator=(const Plane &) = delete;

    /// False without a server, and when another process has the plane.
    bool isHeld() const { return m_client; }
    NEXUS_SurfaceClientStatus display() const;

    /// Premultiplied ARGB, with `stride` pixels from row to row. Only rows `top` to `bottom` can be new.
    void show(const uint32_t *pixels, int stride, int width, int height, int top, int bottom);
    void clear();

private:
    bool createSurface(int width, int height);
    std::vector<NEXUS_Rect> copyChanges(const uint32_t *pixels, int stride, int top, int bottom);

    const NEXUS_SurfaceClientHandle m_client;
    NEXUS_SurfaceHandle m_surface = nullptr;
    NEXUS_SurfaceMemory m_memory;
    int m_width = 0;
    int m_height = 0;
};

} // namespace velmo::dfbplane
