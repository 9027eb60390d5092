#pragma once

#include "controlfifo.h"
#include "dialogwindows.h"
#include "gogi_integration.h"

#include <host/host.h>

namespace velmo::browser {

/// What browser-standalone can show besides the page. The environment can only switch these off.
struct Furnishing {
    /// A bar at the top, with the address and the buttons of a browser.
    bool show_nav_window = false;
    /// Tells what is loading.
    bool show_status_window = false;
    bool enable_mousepointer = false;
};

/// The host of browser-standalone. Its start-up and input are in standalonehost.cpp, its answers to the
/// engine in notifications.cpp.
class StandaloneHost : public Host {
public:
    explicit StandaloneHost(const Furnishing &furnishing = {}) : m_furnishing(furnishing) {}

private:
    void configure(int argc, char **argv) override;
    void apply_environment_settings();
    void createWindows() override;
    void createNavigationWindow(const GOGI_Rect &rect);
    void createStatusWindow();
    void tearDown() override;

    std::vector<int> inputDescriptors() const override;
    void serveInput() override;
    void afterSlices() override;

    int mainWindowNotification(int event, GogiOperaEventData &data) override;
    int opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data) override;
    void opera_deferred_notification_handler(GOGI_OperaWindow *window, int event,
                                             const GogiOperaEventData &data) override;
    int addDialog(std::unique_ptr<Dialog> dialog);
    void serveProtocol(GOGI_OperaWindow *window, const GogiOperaEventData &data);
    void handOverNavigation(GOGI_OperaWindow *from, int direction, int x);
    bool requestStatusUpdate();

    Furnishing m_furnishing;
    bool m_viewportZoom = false;
    int m_borderWidth = 0;
    Calibration m_inputCalibration = noCalibration;

    ControlFifo m_fifo;
    std::optional<Input> m_input;
    std::optional<DialogWindows> m_dialogs;
    GOGI_OperaWindow *m_navWindow = nullptr;
    GOGI_OperaWindow *m_statusWindow = nullptr;

    bool m_loadingFinished = false;
    std::optional<Clock::time_point> m_hideStatusWindow;
    Clock::time_point m_nextStatusText;
};

} // namespace velmo::browser
