#pragma once

#include <qpa/qplatformwindow.h>

namespace velmo::qtplane {

class Screen;

/// A top-level window: always as large as the screen, whatever it asks for. Owned by its QWindow.
class Window : public QPlatformWindow {
public:
    Window(QWindow *window, Screen &screen);
    ~Window() override;

    void setGeometry(const QRect &) override;
    void setVisible(bool visible) override;
    void raise() override;
    void requestActivateWindow() override { raise(); }
    void propagateSizeHints() override {}

    /// Has the program paint all of it.
    void expose();

private:
    Screen &m_screen;
};

} // namespace velmo::qtplane
