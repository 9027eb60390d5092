#pragma once

#include "plane.h"

#include <qpa/qplatformscreen.h>

namespace velmo::qtplane {

class Window;

/// The television, as large as its mode. Every top-level window fills it; the one on top is seen and has the
/// keys.
class Screen : public QPlatformScreen {
public:
    Screen();

    QRect geometry() const override { return {{}, m_plane.size()}; }
    int depth() const override { return 32; }
    QImage::Format format() const override { return QImage::Format_ARGB32_Premultiplied; }
    QString name() const override { return "HDMI"; }
    QDpi logicalDpi() const override { return {96, 96}; }

    Plane &plane() { return m_plane; }
    /// Null while no window is visible.
    Window *topWindow() const { return m_windows.isEmpty() ? nullptr : m_windows.last(); }
    void putOnTop(Window *window);
    void remove(Window *window);

private:
    void followDisplay();
    void showTopWindow();

    Plane m_plane;
    /// The visible ones, from the bottom up.
    QVector<Window *> m_windows;
};

} // namespace velmo::qtplane
