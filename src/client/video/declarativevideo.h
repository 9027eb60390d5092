#pragma once

#include <QQuickItem>

namespace velmo {

/// The QML type "VideoPlayer". It draws nothing: once complete, it has the display's video window put on
/// its rectangle (relative to its parent, and only once), and gives back the whole screen when destroyed.
class DeclarativeVideo : public QQuickItem {
    Q_OBJECT
public:
    explicit DeclarativeVideo(QQuickItem *parent = nullptr);
    ~DeclarativeVideo() override;

protected:
    void componentComplete() override;

private:
    static void updateWindowPosition(const QRect &rect);
};

} // namespace velmo
