/*
 * Sizes the QML view for the display and searches the running scene. The constructor scales by
 * width alone; setTransformFromResolution() later sets geometry and scale from the display's
 * state. Both searches walk the visual items, one down from the root, the other up from the
 * focused item.
 */
#include "declarativeview.h"

#include "application.h"
#include "display/designframe.h"
#include "mainwindow.h"

#include <QQuickItem>
#include <QScreen>

namespace velmo {

namespace {

/// By resolution number.
const QList<QSize> outputSizes{{1280, 720}, {1920, 1080}, {720, 480}};
constexpr int sideBySide = 1;
constexpr int overUnder = 2;

} // namespace

DeclarativeView::DeclarativeView(QWidget *parent, bool fullScreen)
    : ScaledView(parent), m_fullScreen(fullScreen)
{
    const qreal width = (fullScreen ? QGuiApplication::primaryScreen()->size() : windowedSize).width();
    scaleTo(QSizeF(designFrame) * width / designFrame.width());
}

void DeclarativeView::setTransformFromResolution()
{
    const DisplayState display = Application::instance()->mainWindow()->display().state();
    // value() gives an invalid size for a number outside the list, which is how an unknown
    // resolution is noticed.
    const QSize output = outputSizes.value(display.resolution);
    if (!output.isValid())
        return;

    // With an output of 1920 x 1080 the scene gets 960 x 1080 side by side and 1920 x 540
    // over-under.
    const QSize size(output.width() / (display.mode3d == sideBySide ? 2 : 1),
                     output.height() / (display.mode3d == overUnder ? 2 : 1));
    if (!m_fullScreen)
        window()->resize(output);
    setGeometry({QPoint(), size});
    scaleTo(size);
}

QObject *DeclarativeView::findShown(const QString &objectName) const
{
    // Delegates are only the visual children of their view, which findChild does not follow.
    QList<QQuickItem *> items;
    if (rootObject())
        items.append(rootObject());
    // The list grows while it is walked, hence the index. Going level by level brings the
    // outermost match first.
    for (int index = 0; index < items.size(); ++index) {
        QQuickItem *item = items[index];
        if (!item->isVisible())
            continue;
        if (item->objectName() == objectName)
            return item;
        items += item->childItems();
    }
    return nullptr;
}

QObject *DeclarativeView::focusItem() const
{
    // The item above the root is a focus scope too, but no part of the scene.
    const QQuickItem *top = quickWindow()->contentItem();
    for (QQuickItem *item = quickWindow()->activeFocusItem(); item && item != top; item = item->parentItem())
        if (item->isFocusScope())
            return item;
    return nullptr;
}

} // namespace velmo

#include "moc_declarativeview.cpp"
