/*
 * Paints a rounded rectangle with an optional border through QPainter inside the scene graph.
 * Changed looks or a changed size request an update, updatePaintNode() then copies what painting
 * needs into the node, and render() works from that copy without touching the item.
 */
#include "roundedrectangle.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGRenderNode>

namespace velmo {

class RoundedRectangle::Node : public QSGRenderNode {
public:
    void takeLooks(const RoundedRectangle &item)
    {
        m_window = item.window();
        m_bounds = item.boundingRect();
        m_brush = item.m_color.alpha() ? QBrush(item.m_color) : QBrush();
        // A QPen of width 0 would still draw a line one pixel wide, so a missing border needs
        // NoPen.
        m_pen = item.m_borderWidth > 0 ? QPen(item.m_borderColor, item.m_borderWidth) : QPen(Qt::NoPen);

        // The edge keeps a pixel's distance, since nothing outside the item is ever repainted.
        const qreal inset = item.m_borderWidth / 2 + 1;
        // The pen is centred on the outline: at width 100 and border 4 the inset is 3, the outline
        // runs from 3 to 97 and the border covers 1 to 99.
        m_outline = m_bounds.adjusted(inset, inset, -inset, -inset);
        // Limited to half the shorter side, then reduced by the inset: radius 20 at height 30 and
        // inset 3 gives 15 - 3 = 12.
        m_radius = qMax(0.0, std::min({item.m_radius, item.width() / 2, item.height() / 2}) - inset);
        markDirty(DirtyMaterial);
    }

    void render(const RenderState *state) override
    {
        const QRegion *toPaint = state->clipRegion();
        if (toPaint->isEmpty() || m_outline.isEmpty())
            return;
        auto *painter = static_cast<QPainter *>(
            m_window->rendererInterface()->getResource(m_window, QSGRendererInterface::PainterResource));
        painter->setClipRegion(*toPaint);
        painter->setTransform(matrix()->toTransform());
        painter->setOpacity(inheritedOpacity());
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setBrush(m_brush);
        painter->setPen(m_pen);
        painter->drawRoundedRect(m_outline, m_radius, m_radius);
    }

    RenderingFlags flags() const override { return BoundedRectRendering; }
    QRectF rect() const override { return m_bounds; }

private:
    QQuickWindow *m_window = nullptr;
    QRectF m_bounds;
    QRectF m_outline;
    qreal m_radius = 0;
    QBrush m_brush;
    QPen m_pen;
};

RoundedRectangle::RoundedRectangle(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &RoundedRectangle::looksChanged, this, &QQuickItem::update);
}

QSGNode *RoundedRectangle::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    auto *ours = node ? static_cast<Node *>(node) : new Node;
    ours->takeLooks(*this);
    return ours;
}

void RoundedRectangle::geometryChanged(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChanged(now, before);
    // A mere move needs no new copy, as the node's matrix carries the position.
    if (now.size() != before.size())
        update();
}

} // namespace velmo

#include "moc_roundedrectangle.cpp"
