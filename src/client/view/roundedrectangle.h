#pragma once

#include <QColor>
#include <QQuickItem>

namespace velmo {

/// What the kit's Plate is made of. Qt Quick's software renderer has no such thing: its Rectangle's corners
/// turn ragged when the frame is scaled, and its Shape paints over everything once it is clipped away whole.
class RoundedRectangle : public QQuickItem {
    Q_OBJECT
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY looksChanged)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY looksChanged)
    Q_PROPERTY(QColor borderColor MEMBER m_borderColor NOTIFY looksChanged)
    Q_PROPERTY(qreal borderWidth MEMBER m_borderWidth NOTIFY looksChanged)

public:
    explicit RoundedRectangle(QQuickItem *parent = nullptr);

signals:
    void looksChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;
    void geometryChanged(const QRectF &now, const QRectF &before) override;

private:
    class Node;

    qreal m_radius = 0;
    QColor m_color = Qt::transparent;
    QColor m_borderColor = Qt::white;
    qreal m_borderWidth = 0;
};

} // namespace velmo
