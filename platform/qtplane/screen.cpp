/*
 * Keeps the visible windows in order and has the top one exposed when the top, the plane or the
 * display's size changes.
 */
#include "screen.h"

#include "window.h"

#include <qpa/qwindowsysteminterface.h>

namespace velmo::qtplane {

Screen::Screen()
{
    QObject::connect(&m_plane, &Plane::sizeChanged, [this] { followDisplay(); });
    QObject::connect(&m_plane, &Plane::acquired, [this] { showTopWindow(); });
}

void Screen::putOnTop(Window *window)
{
    if (window == topWindow())
        return;
    // Removed first, so that a window raised from below is not listed twice.
    m_windows.removeOne(window);
    m_windows.append(window);
    showTopWindow();
}

void Screen::remove(Window *window)
{
    const bool wasOnTop = window == topWindow();
    m_windows.removeOne(window);
    if (wasOnTop)
        showTopWindow();
}

void Screen::followDisplay()
{
    // Qt learns the screen's new size before the windows take it on.
    QWindowSystemInterface::handleScreenGeometryChange(screen(), geometry(), geometry());
    for (Window *window : qAsConst(m_windows))
        window->setGeometry(geometry());
}

void Screen::showTopWindow()
{
    Window *top = topWindow();
    QWindowSystemInterface::handleWindowActivated(top ? top->window() : nullptr);
    if (top)
        top->expose();
    else
        m_plane.clear();
}

} // namespace velmo::qtplane
