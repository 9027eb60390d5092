#pragma once

#include <qpa/qplatformintegration.h>

#include <memory>

class QWSKeyboardHandler;

namespace velmo::qtplane {

class FrameDriver;
class Screen;

/// What Qt needs of the box: one screen, raster windows, fonts, a frame clock, and the keyboard that
/// QWS_KEYBOARD names. Owned by the application object, on the GUI thread.
class Integration : public QPlatformIntegration {
public:
    Integration();
    ~Integration() override;

    void initialize() override;
    void destroy() override;

    bool hasCapability(Capability capability) const override;
    QAbstractEventDispatcher *createEventDispatcher() const override;
    QPlatformWindow *createPlatformWindow(QWindow *window) const override;
    QPlatformBackingStore *createPlatformBackingStore(QWindow *window) const override;
    QPlatformFontDatabase *fontDatabase() const override { return m_fonts.get(); }

private:
    std::unique_ptr<QPlatformFontDatabase> m_fonts;
    /// Owned by Qt.
    Screen *m_screen = nullptr;
    std::unique_ptr<FrameDriver> m_frameDriver;
    std::unique_ptr<QWSKeyboardHandler> m_keyboard;
};

} // namespace velmo::qtplane
