#include "declarativeview.h"

#include "application.h"
#include "designframe.h"
#include "mainwindow.h"

#include <QMatrix4x4>
#include <QQuickItem>
#include <QScreen>

namespace velmo {

namespace {

/// By resolution number.
const QList<QSize> outputSizes{{1280, 720}, {1920, 1080}, {720, 480}};
constexpr int sideBySide = 1;
constexpr int overUnder = 2;

} // namespace

/// Maps the design frame onto a size. It sits on the item above the scene's root, so that the whole scene
/// keeps the coordinates of the design frame.
class DeclarativeView::Scale : public QQuickTransform {
public:
    explicit Scale(QQuickItem *item) : QQuickTransform(item) { appendToItem(item); }

    void fitTo(const QSizeF &size)
    {
        m_size = size;
        update();
    }

    void applyTo(QMatrix4x4 *matrix) const override
    {
        matrix->scale(float(m_size.width() / designFrame.width()),
                      float(m_size.height() / designFrame.height()));
    }

private:
    QSizeF m_size;
};

DeclarativeView::DeclarativeView(QWidget *parent, bool fullScreen)
    : QQuickWidget(parent), m_scale(new Scale(quickWindow()->contentItem())), m_fullScreen(fullScreen)
{
    setClearColor(Qt::transparent);
    setAttribute(Qt::WA_TranslucentBackground);

    const qreal width = (fullScreen ? QGuiApplication::primaryScreen()->size() : windowedSize).width();
    m_scale->fitTo(QSizeF(designFrame) * width / designFrame.width());
}

void DeclarativeView::setTransformFromResolution()
{
    const DisplayState display = Application::instance()->mainWindow()->display().state();
    const QSize output = outputSizes.value(display.resolution);
    if (!output.isValid())
        return;

    const QSize size(output.width() / (display.mode3d == sideBySide ? 2 : 1),
                     output.height() / (display.mode3d == overUnder ? 2 : 1));
    if (!m_fullScreen)
        window()->resize(output);
    setGeometry({QPoint(), size});
    m_scale->fitTo(size);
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
