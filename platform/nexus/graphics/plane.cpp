/*
 * Turns a client's surface into pixels of the display's size. Changes are first copied into the
 * content image, then rendered: when size, position and 2D orientation match the display, the
 * content itself serves as the result, otherwise the changed part is scaled into a second image,
 * once for each eye. Rendering also updates the ink map and the damage, so that both stay in step
 * with the pixels. A new placement, a new surface size or clearing starts over with the whole
 * display.
 */
#include "graphics/plane.h"

#include <cmath>

namespace velmo::nexus {

namespace {

/// Where a rectangle of the 2D picture lies in the picture of eye 0 or 1.
Rect inEye(Rect rect, const Placement &placement, int eye)
{
    // On a display 1920 wide, x 100 and width 400 become x 50 for eye 0 and x 1010 for eye 1, both
    // 200 wide.
    if (placement.orientation == NEXUS_VideoOrientation_e3D_LeftRight)
        return {(rect.x + eye * placement.display.width) / 2, rect.y, rect.width / 2, rect.height};
    if (placement.orientation == NEXUS_VideoOrientation_e3D_OverUnder)
        return {rect.x, (rect.y + eye * placement.display.height) / 2, rect.width, rect.height / 2};
    return rect;
}

/// Draws the part `dirty` of a target in which the whole source is scaled to `to`.
void scale(const Pixels &source, const Pixels &target, const Rect &to, const Rect &dirty)
{
    const PixmanImage from = wrap(source);
    if (source.width != to.width || source.height != to.height) {
        pixman_transform_t transform;
        // Pixman's transform leads from target to source, so 1280 pixels shown on 1920 need a
        // factor of about 0.667.
        pixman_transform_init_scale(&transform, pixman_double_to_fixed(double(source.width) / to.width),
                                    pixman_double_to_fixed(double(source.height) / to.height));
        pixman_image_set_transform(from.get(), &transform);
        pixman_image_set_filter(from.get(), PIXMAN_FILTER_BILINEAR, nullptr, 0);
        // Repeats the edge pixels; otherwise the filter would blend the border with transparency.
        pixman_image_set_repeat(from.get(), PIXMAN_REPEAT_PAD);
    }
    pixman_image_composite32(PIXMAN_OP_SRC, from.get(), nullptr, wrap(target).get(), dirty.x - to.x,
                             dirty.y - to.y, 0, 0, dirty.x, dirty.y, dirty.width, dirty.height);
}

} // namespace

void Plane::place(const Placement &placement, Region &damage)
{
    if (placement == m_placement)
        return;
    m_placement = placement;
    renderAll(damage);
}

void Plane::update(const Pixels &surface, const std::vector<Rect> &rects, Region &damage)
{
    if (surface.area() != m_content.area()) {
        m_content = Image(surface.width, surface.height);
        m_content.pixels().copyFrom(surface);
        return renderAll(damage);
    }
    for (const Rect &rect : rects) {
        if (const Rect changed = rect & surface.area(); !changed.isEmpty()) {
            m_content.pixels().part(changed).copyFrom(surface.part(changed));
            render(changed, damage);
        }
    }
}

void Plane::clear(Region &damage)
{
    if (m_content.area().isEmpty())
        return;
    m_content = {};
    renderAll(damage);
}

bool Plane::showsContentAsItIs() const
{
    return m_placement.orientation == NEXUS_VideoOrientation_e2D && m_content.area() == m_placement.display &&
           m_placement.position == m_placement.display;
}

void Plane::renderAll(Region &damage)
{
    const bool empty = m_content.area().isEmpty();
    m_placed = empty || showsContentAsItIs() ? Image()
                                             : Image(m_placement.display.width, m_placement.display.height);
    // Rendering rescans only the cells it draws, so bits of the former picture have to go first.
    // The whole display is damaged because that picture may have reached outside the new position.
    m_ink.clear();
    damage.add(m_placement.display);
    if (!empty)
        render(m_content.area(), damage);
}

void Plane::render(const Rect &changed, Region &damage)
{
    if (showsContentAsItIs()) {
        m_ink.rescan(m_content.pixels(), changed);
        return damage.add(changed);
    }

    // In 3D, a client that draws one eye uses only the eye 0 part of its surface, which then
    // serves both eyes.
    const Rect from = m_placement.drawsOneEye ? inEye(m_content.area(), m_placement, 0) : m_content.area();
    if ((from & changed).isEmpty())
        return;
    const int eyes = m_placement.orientation == NEXUS_VideoOrientation_e2D ? 1 : 2;
    for (int eye = 0; eye < eyes; ++eye) {
        const Rect to = inEye(m_placement.position, m_placement, eye);
        // At a factor of 1.5, changed columns 10 to 19 reach from int(9 * 1.5) = 13 up to, but not
        // including, ceil(21 * 1.5) = 32.
        const double scaleX = double(to.width) / from.width;
        const double scaleY = double(to.height) / from.height;
        // One pixel more on each side, as far as the filter reaches.
        const Rect reach =
            Rect::between(to.x + int((changed.x - 1) * scaleX), to.y + int((changed.y - 1) * scaleY),
                          to.x + int(std::ceil((changed.right() + 1) * scaleX)),
                          to.y + int(std::ceil((changed.bottom() + 1) * scaleY)));
        // Keeps one eye's picture out of the other's half. An empty position also ends here,
        // before scale() divides by its size.
        const Rect dirty = reach & to & inEye(m_placement.display, m_placement, eye);
        if (dirty.isEmpty())
            continue;
        scale(m_content.pixels().part(from), m_placed.pixels(), to, dirty);
        m_ink.rescan(m_placed.pixels(), dirty);
        damage.add(dirty);
    }
}

} // namespace velmo::nexus
