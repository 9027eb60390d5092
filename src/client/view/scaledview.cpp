#include "scaledview.h"

#include "display/designframe.h"

#include <QCoreApplication>
#include <QMatrix4x4>
#include <QQuickItem>
#include <QQuickRenderControl>
#include <private/qquickpixmapcache_p.h>
#include <private/qquickwidget_p.h>
#include <private/qquickwindow_p.h>

namespace velmo {

/// Maps the design frame onto a size. It sits on the item above the scene's root, so that the whole scene
/// keeps the coordinates of the design frame.
class ScaledView::Scale : public QQuickTransform {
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

ScaledView::ScaledView(QWidget *parent)
    : QQuickWidget(parent), m_scale(new Scale(quickWindow()->contentItem()))
{
    setClearColor(Qt::transparent);
    setAttribute(Qt::WA_TranslucentBackground);
    renderWithoutDelay();
}

/// The software renderer frees a texture with the next picture only, so those of the last would stay for
/// good.
[[gnu::no_sanitize("vptr")]] ScaledView::~ScaledView()
{
    setSource({});
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QQuickPixmap::purgeCache();
    QQuickWindowPrivate::get(quickWindow())->context->endSync();
}

void ScaledView::scaleTo(const QSizeF &size)
{
    m_scale->fitTo(size);
}

/// After a change QQuickWidget waits 5 ms for more, which would cost each frame a third of its time.
/// Qt exports no type information of its internals for the sanitizer to check.
[[gnu::no_sanitize("vptr")]] void ScaledView::renderWithoutDelay()
{
    auto *internals = static_cast<QQuickWidgetPrivate *>(QObjectPrivate::get(this));
    QBasicTimer *timer = &internals->updateTimer;
    connect(internals->renderControl, &QQuickRenderControl::sceneChanged, this, [this, timer] {
        if (timer->isActive())
            timer->start(0, this);
    });
}

} // namespace velmo
