/*
 * Passes a rectangle to the main window at two moments, completion and destruction, through one
 * static helper that logs a refusal.
 */
#include "declarativevideo.h"

#include "application.h"
#include "mainwindow.h"

#include <basekit/logger.h>

namespace velmo {

DeclarativeVideo::DeclarativeVideo(QQuickItem *parent) : QQuickItem(parent) {}

DeclarativeVideo::~DeclarativeVideo()
{
    updateWindowPosition(QRect(0, 0, 1920, 1080));
}

void DeclarativeVideo::componentComplete()
{
    QQuickItem::componentComplete();
    // Fractions are cut off: an x of 10.7 becomes 10.
    updateWindowPosition(QRect(int(x()), int(y()), int(width()), int(height())));
}

void DeclarativeVideo::updateWindowPosition(const QRect &rect)
{
    logInfo() << "x" << rect.x() << "y" << rect.y() << "width" << rect.width() << "height" << rect.height();
    MainWindow *window = Application::instance()->mainWindow();
    // Without a main window there is nothing to move, and no error is logged.
    if (window && !window->setVideoWindowPositionAndSize(true, rect))
        logError() << "setVideoWindow failed";
}

} // namespace velmo

#include "moc_declarativevideo.cpp"
