/*
 * Gives a window the screen's size and keeps the Screen's list in step with what is visible.
 */
#include "window.h"

#include "screen.h"

#include <qpa/qwindowsysteminterface.h>

namespace velmo::qtplane {

Window::Window(QWindow *window, Screen &screen) : QPlatformWindow(window), m_screen(screen) {}

Window::~Window()
{
    m_screen.remove(this);
}

void Window::setGeometry(const QRect &)
{
    QPlatformWindow::setGeometry(m_screen.geometry());
    QWindowSystemInterface::handleGeometryChange(window(), geometry());
    if (m_screen.topWindow() == this)
        expose();
}

void Window::setVisible(bool visible)
{
    if (visible) {
        // The argument is ignored: the screen's size is taken.
        setGeometry({});
        m_screen.putOnTop(this);
    } else {
        QWindowSystemInterface::handleExposeEvent(window(), {});
        m_screen.remove(this);
    }
}

void Window::raise()
{
    // The Screen lists visible windows only, so a hidden one must not get in here.
    if (window()->isVisible())
        m_screen.putOnTop(this);
}

void Window::expose()
{
    QWindowSystemInterface::handleExposeEvent(window(), geometry());
}

} // namespace velmo::qtplane
