#pragma once

#include <host/screen.h>

#include <vector>

namespace velmo::browser {

/// A pointer's shape, with its hot spot at the top left.
struct PointerFace {
    int width;
    /// The lowest bit is the leftmost pixel.
    std::vector<uint16_t> rows;

    bool covers(int x, int y) const;
};

extern const PointerFace arrow;
extern const PointerFace nullPointer;

/// The pointer, drawn in software: black with a white outline, on top of the screen for as long as it lives.
class MousePointer : public Overlay {
public:
    MousePointer(const PointerFace &face, Screen &screen, int x, int y);
    ~MousePointer() override;
    MousePointer(const MousePointer &) = delete;
    MousePointer &operator=(const MousePointer &) = delete;

    int getX() const { return m_x; }
    int getY() const { return m_y; }
    /// Shows it there, flipping no more than the old and the new place.
    void moveTo(int x, int y);

    void restoreBackBuffer() override;
    void draw() override;

private:
    DFBRegion getRegion() const;

    const PointerFace &m_face;
    Screen &m_screen;
    IDirectFBSurface *m_image = nullptr;
    int m_x;
    int m_y;
};

} // namespace velmo::browser
