#pragma once

#include "scaledview.h"

namespace velmo {

/// Shows the QML scene, fitted to the display's mode. QML knows it as "View". Owned by the main window; on
/// the GUI thread.
class DeclarativeView : public ScaledView {
    Q_OBJECT

public:
    DeclarativeView(QWidget *parent, bool fullScreen);

    /// Fits the view to the display's resolution and 3D mode; it stays as it is while they are unknown.
    void setTransformFromResolution();

    /// The innermost focus scope that holds the focus; null when there is none.
    Q_INVOKABLE QObject *focusItem() const;
    /// The outermost item of that name in the visible part of the scene, also inside delegates; or null.
    QObject *findShown(const QString &objectName) const;

private:
    bool m_fullScreen;
};

} // namespace velmo
