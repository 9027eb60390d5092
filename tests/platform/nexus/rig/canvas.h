#pragma once

#include <nexus/surfaceclient.h>

namespace velmo::test {

/// A held plane with a surface that is shown on it.
class Canvas {
public:
    explicit Canvas(unsigned plane, unsigned width = 1280, unsigned height = 720);
    ~Canvas();

    /// The colour is premultiplied ARGB.
    void fill(const NEXUS_Rect &rect, uint32_t colour) const;
    /// Fills and hands over.
    NEXUS_Error show(const NEXUS_Rect &rect, uint32_t colour) const;
    void setSettings(const NEXUS_SurfaceClientSettings &settings) const;
    NEXUS_SurfaceClientStatus status() const;

    const NEXUS_SurfaceClientHandle client;
    const NEXUS_Rect all;

private:
    NEXUS_SurfaceHandle m_surface;
};

} // namespace velmo::test
