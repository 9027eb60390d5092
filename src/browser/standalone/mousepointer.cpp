/*
 * Draws the pointer into the screen's surface and removes it again by copying from the engine's
 * buffer. The constructor paints the face once into m_image and registers the object as the
 * screen's overlay; from then on draw() only blits that image. moveTo() restores the old place,
 * draws at the new one and flips both together.
 */
#include "mousepointer.h"

#include <host/dfbcheck.h>

#include <algorithm>

namespace velmo::browser {

const PointerFace arrow = {12, {0x001, 0x003, 0x007, 0x00f, 0x01f, 0x03f, 0x07f, 0x0ff, 0x1ff, 0x3ff, 0x7ff,
                                0xfff, 0x0ff, 0x0ff, 0x1e7, 0x1e3, 0x3c1, 0x3c0, 0x780, 0x780, 0x300}};
// Covers nothing, but still measures 1 by 1, so that the surface made for it has a size.
const PointerFace nullPointer = {1, {0}};

bool PointerFace::covers(int x, int y) const
{
    // The bounds come first, as paint() also asks for neighbours outside the face. A row of 0x5
    // covers x = 0 and x = 2.
    return x >= 0 && x < width && y >= 0 && y < int(rows.size()) && (rows[y] >> x & 1);
}

namespace {

void paint(IDirectFBSurface *surface, const PointerFace &face)
{
    DFBCHECK(surface->SetSrcColorKey(surface, 0xaa, 0xaa, 0xaa));
    // Everything starts in the key colour, which draw() leaves out. The pointer's own pixels are 0
    // or 0xff, and so never vanish with it.
    DFBCHECK(surface->Clear(surface, 0xaa, 0xaa, 0xaa, 0xaa));
    for (int y = 0; y < int(face.rows.size()); ++y) {
        for (int x = 0; x < face.width; ++x) {
            if (!face.covers(x, y))
                continue;
            // A pixel is on the edge when just one of two opposite neighbours is covered. In a row
            // that covers 0 to 4, pixels 0 and 4 turn white.
            const bool outline = face.covers(x - 1, y) != face.covers(x + 1, y) ||
                                 face.covers(x, y - 1) != face.covers(x, y + 1);
            const uint8_t grey = outline ? 0xff : 0;
            DFBCHECK(surface->SetColor(surface, grey, grey, grey, 0xff));
            DFBCHECK(surface->FillRectangle(surface, x, y, 1, 1));
        }
    }
}

} // namespace

// Keeps a reference to the face, which must therefore outlive the pointer.
MousePointer::MousePointer(const PointerFace &face, Screen &screen, int x, int y)
    : m_face(face), m_screen(screen), m_x(x), m_y(y)
{
    DFBSurfaceDescription dsc{};
    dsc.flags = DFBSurfaceDescriptionFlags(DSDESC_CAPS | DSDESC_WIDTH | DSDESC_HEIGHT | DSDESC_PIXELFORMAT);
    dsc.caps = DSCAPS_SYSTEMONLY;
    dsc.width = face.width;
    dsc.height = int(face.rows.size());
    dsc.pixelformat = screen.dfb_format;
    DFBCHECK(screen.dfb->CreateSurface(screen.dfb, &dsc, &m_image));
    paint(m_image, face);
    screen.overlay = this;
    MousePointer::draw();
}

MousePointer::~MousePointer()
{
    // Unhooked before the image goes, so that the screen can't draw a released one.
    m_screen.overlay = nullptr;
    m_image->Release(m_image);
}

DFBRegion MousePointer::getRegion() const
{
    return {m_x, m_y, m_x + m_face.width, m_y + int(m_face.rows.size())};
}

void MousePointer::moveTo(int x, int y)
{
    m_screen.dfb->WaitForSync(m_screen.dfb);
    const DFBRegion before = getRegion();
    // Must come before the new coordinates are set, since it restores the place that m_x and m_y
    // name.
    restoreBackBuffer();
    m_x = x;
    m_y = y;
    draw();

    const DFBRegion after = getRegion();
    // One region around both places. Moving a face 12 wide from x = 100 to 110 gives 100 to 122.
    const DFBRegion mouse_region = {std::min(before.x1, after.x1), std::min(before.y1, after.y1),
                                    std::max(before.x2, after.x2), std::max(before.y2, after.y2)};
    IDirectFBSurface *surface = m_screen.surface;
    DFBCHECK(surface->Flip(surface, &mouse_region, DSFLIP_BLIT));
}

// The engine's own buffer always holds what lies under the pointer.
void MousePointer::restoreBackBuffer()
{
    IDirectFBSurface *surface = m_screen.surface;
    const DFBRectangle rect = {m_x, m_y, m_face.width, int(m_face.rows.size())};
    if (m_x >= m_screen.width || m_y >= m_screen.height)
        return;
    // Set anew because draw() leaves the colour key switched on.
    DFBCHECK(surface->SetBlittingFlags(surface, DSBLIT_NOFX));
    DFBCHECK(surface->Blit(surface, m_screen.bsurface, &rect, m_x, m_y));
}

void MousePointer::draw()
{
    IDirectFBSurface *surface = m_screen.surface;
    DFBCHECK(surface->SetBlittingFlags(surface, DSBLIT_SRC_COLORKEY));
    DFBCHECK(surface->Blit(surface, m_image, nullptr, m_x, m_y));
}

} // namespace velmo::browser
