#pragma once

#include <QQuickWidget>

namespace velmo {

/// Shows the QML scene, scaled from the design frame to the display, and lets the video plane through
/// wherever the scene draws nothing. QML knows it as "View". Owned by the main window; on the GUI thread.
class DeclarativeView : public QQuickWidget {
    Q_OBJECT

public:
    DeclarativeView(QWidget *parent, bool fullScreen);

    /// Fits the view to the display's resolution and 3D mode; it stays as it is while they are unknown.
    void setTransformFromResolution();

    /// The innermost focus scope that holds the focus; null when there is none.
    Q_INVOKABLE QObject *focusItem() const;

protected:
    /// The remote's Info key is Tab, which QQuickWidget would deliver twice while it tries to move the focus.
    bool focusNextPrevChild(bool) override { return false; }

private:
    class Scale;

    Scale *m_scale;
    bool m_fullScreen;
};

} // namespace velmo
