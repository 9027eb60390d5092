#pragma once

#include <QQuickWidget>

namespace velmo {

/// A Qt Quick view for a television: it scales a scene that is laid out for the design frame, and lets the
/// video plane through wherever the scene draws nothing. On the GUI thread.
class ScaledView : public QQuickWidget {
public:
    explicit ScaledView(QWidget *parent);
    ~ScaledView() override;

    /// Maps the design frame onto this size.
    void scaleTo(const QSizeF &size);

protected:
    /// The remote's Info key is Tab, which QQuickWidget would deliver twice while it tries to move the focus.
    bool focusNextPrevChild(bool) override { return false; }

private:
    class Scale;

    void renderWithoutDelay();

    Scale *m_scale;
};

} // namespace velmo
