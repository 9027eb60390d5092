#pragma once

#include "graphics/inkmap.h"
#include "graphics/region.h"

namespace velmo::nexus {

/// Where and how a client's surface appears on the display.
struct Placement {
    Rect display;
    /// As it would be in 2D.
    Rect position;
    NEXUS_VideoOrientation orientation = NEXUS_VideoOrientation_e2D;
    bool drawsOneEye = false;

    bool operator==(const Placement &other) const
    {
        return display == other.display && position == other.position && orientation == other.orientation &&
               drawsOneEye == other.drawsOneEye;
    }
};

/// The board's copy of what a compositor client has drawn, kept ready at the display's size: it is scaled,
/// and doubled for 3D, when it changes, not at each composition. Not thread-safe.
///
/// Each change adds the display pixels that it touches to `damage`.
class Plane {
public:
    void place(const Placement &placement, Region &damage);
    /// Copies these rectangles of the surface; all of it when its size is new.
    void update(const Pixels &surface, const std::vector<Rect> &rects, Region &damage);
    void clear(Region &damage);

    Rect surfaceArea() const { return m_content.area(); }
    /// Of the display's size, unless the plane is empty.
    Pixels pixels() { return (showsContentAsItIs() ? m_content : m_placed).pixels(); }
    const InkMap &ink() const { return m_ink; }

private:
    bool showsContentAsItIs() const;
    void renderAll(Region &damage);
    void render(const Rect &changed, Region &damage);

    Placement m_placement;
    Image m_content;
    Image m_placed;
    InkMap m_ink;
};

} // namespace velmo::nexus
