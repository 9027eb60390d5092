#pragma once

#include <QQuickItem>

namespace velmo {

/// The QML type "VideoInset": a hole with round corners through all that is drawn below it. While it is
/// visible, the video window fills the hole and stays there through changes of channel; afterwards the video
/// has the whole screen again. Lives on the GUI thread.
class VideoInset : public QQuickItem {
    Q_OBJECT
    Q_PROPERTY(qreal radius MEMBER m_radius)

public:
    explicit VideoInset(QQuickItem *parent = nullptr);
    ~VideoInset() override;

    static bool holdsVideoWindow() { return s_holder != nullptr; }

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;
    void updatePolish() override;

private:
    void release();

    static inline const VideoInset *s_holder = nullptr;
    qreal m_radius = 0;
};

} // namespace velmo
