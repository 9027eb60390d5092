#include "integration.h"

#include "backingstore.h"
#include "framedriver.h"
#include "screen.h"
#include "window.h"

#include <qws/keyboarddriver.h>

#include <private/qgenericunixeventdispatcher_p.h>
#include <private/qgenericunixfontdatabase_p.h>
#include <private/qguiapplication_p.h>
#include <qpa/qwindowsysteminterface.h>

namespace velmo::qtplane {

Integration::Integration() : m_fonts(std::make_unique<QGenericUnixFontDatabase>()) {}

Integration::~Integration()
{
    if (m_screen)
        QWindowSystemInterface::handleScreenRemoved(m_screen);
}

void Integration::initialize()
{
    m_screen = new Screen;
    QWindowSystemInterface::handleScreenAdded(m_screen, true);

    Plane &plane = m_screen->plane();
    m_frameDriver = std::make_unique<FrameDriver>(plane);
    m_frameDriver->install();

    // The keys go with the plane: a driver asks for its input once, and needs a server for it too.
    QObject::connect(&plane, &Plane::acquired,
                     [this] { m_keyboard = openKeyboard(qEnvironmentVariable("QWS_KEYBOARD")); });
    plane.acquire();
    QWindowSystemInterface::flushWindowSystemEvents();

    // Plane and keys post events from other threads, and Qt deletes its dispatcher before it calls destroy().
    qAddPostRoutine([] {
        auto *self = static_cast<Integration *>(QGuiApplicationPrivate::platformIntegration());
        self->m_keyboard.reset();
        self->m_screen->plane().release();
    });
}

void Integration::destroy()
{
    m_frameDriver.reset();
}

bool Integration::hasCapability(Capability capability) const
{
    return capability == ThreadedPixmaps || capability == MultipleWindows;
}

QAbstractEventDispatcher *Integration::createEventDispatcher() const
{
    return createUnixEventDispatcher();
}

QPlatformWindow *Integration::createPlatformWindow(QWindow *window) const
{
    return window->isTopLevel() ? new Window(window, *m_screen) : new QPlatformWindow(window);
}

QPlatformBackingStore *Integration::createPlatformBackingStore(QWindow *window) const
{
    return new BackingStore(window, *m_screen);
}

} // namespace velmo::qtplane
