/*
 * Cuts a rounded hole into the painted scene and moves the video window to the same place. A
 * change of visibility or size asks for a polish, which claims the window, positions it and
 * requests a repaint; the paint step then hands area and radius to the render node. s_holder names
 * the inset that claimed the window last, and only that one gives it back.
 */
#include "videoinset.h"

#include "application.h"
#include "mainwindow.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGRenderNode>

namespace velmo {

namespace {

/// Only the software renderer can draw it, which is the one that the box has.
class HoleNode : public QSGRenderNode {
public:
    explicit HoleNode(QQuickWindow *window) : m_window(window) {}

    void render(const RenderState *state) override
    {
        auto *painter = static_cast<QPainter *>(
            m_window->rendererInterface()->getResource(m_window, QSGRendererInterface::PainterResource));
        // The clip is set before the item's matrix, which would otherwise transform the region as
        // well.
        if (const QRegion *clip = state->clipRegion(); clip && !clip->isEmpty())
            painter->setClipRegion(*clip);
        painter->setTransform(matrix()->toTransform());
        painter->setOpacity(1);
        painter->setRenderHint(QPainter::Antialiasing);
        // This mode multiplies what is already painted by one minus the source's alpha, so the
        // opaque brush leaves full transparency inside the shape and partial transparency along
        // the smoothed edge.
        painter->setCompositionMode(QPainter::CompositionMode_DestinationOut);
        painter->setPen(Qt::NoPen);
        painter->setBrush(Qt::black);
        painter->drawRoundedRect(area, radius, radius);
    }

    RenderingFlags flags() const override { return BoundedRectRendering; }
    QRectF rect() const override { return area; }

    QRectF area;
    qreal radius = 0;

private:
    QQuickWindow *const m_window;
};

} // namespace

VideoInset::VideoInset(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    for (const auto changed :
         {&QQuickItem::visibleChanged, &QQuickItem::widthChanged, &QQuickItem::heightChanged})
        connect(this, changed, this, &QQuickItem::polish);
}

VideoInset::~VideoInset()
{
    // An inset destroyed while it holds the window would leave s_holder dangling.
    release();
}

// Qt calls it once before the next frame, when the item's place is settled.
void VideoInset::updatePolish()
{
    if (!isVisible())
        return release();
    s_holder = this;
    const QRectF place = mapRectToItem(window()->contentItem(), boundingRect());
    Application::instance()->mainWindow()->setVideoWindowPositionAndSize(true, place.toRect());
    update();
}

void VideoInset::release()
{
    // If inset B was polished after inset A, hiding A must not take the window from B.
    if (s_holder != this)
        return;
    s_holder = nullptr;
    Application::instance()->mainWindow()->resetWindowPositionAndSize();
}

QSGNode *VideoInset::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    auto *hole = node ? static_cast<HoleNode *>(node) : new HoleNode(window());
    hole->area = boundingRect();
    hole->radius = m_radius;
    hole->markDirty(QSGNode::DirtyMaterial);
    return hole;
}

} // namespace velmo

#include "moc_videoinset.cpp"
