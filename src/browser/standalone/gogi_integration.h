#pragma once

#include "mousepointer.h"

#include <host/loadingtimer.h>

#include <array>
#include <functional>

namespace velmo::browser {

/// Turns a touch screen's (x, y, 1) into the screen's x and y, row by row.
using Calibration = std::array<float, 6>;
constexpr Calibration noCalibration = {1, 0, 0, 0, 1, 0};

/// From six numbers between colons; with fewer there is none.
Calibration parseCalibration(const char *text);

/// Hands the engine what DirectFB's keyboards, remotes and mice report, and moves the pointer.
/// Owned by the host.
class Input {
public:
    Input(Screen &screen, GOGI_Screen *engineScreen, const PointerFace &face, const Calibration &calibration);
    ~Input();
    Input(const Input &) = delete;
    Input &operator=(const Input &) = delete;

    /// The press of exactly this combination runs the action, and the engine doesn't see it.
    void register_shortcut(DFBInputDeviceKeyIdentifier key, DFBInputDeviceModifierMask modifiers,
                           std::function<void()> action);

    /// Readable when there are events.
    int descriptor() const { return m_events; }
    /// Handles the events that are there. False when the power key was among them.
    bool read_input();
    bool handle(const std::vector<DFBInputEvent> &events, Clock::time_point now = Clock::now());

private:
    struct Shortcut {
        DFBInputDeviceKeyIdentifier key;
        DFBInputDeviceModifierMask modifiers;
        std::function<void()> action;
    };

    void move(const DFBInputEvent &event, int &x, int &y) const;
    void click(const DFBInputEvent &event, int x, int y, Clock::time_point now);
    void send_keypress(const DFBInputEvent &event);

    Screen &m_screen;
    GOGI_Screen *const m_engineScreen;
    const Calibration m_calibration;
    MousePointer m_mouse;
    IDirectFBEventBuffer *m_buffer = nullptr;
    int m_events = -1;
    std::vector<Shortcut> m_shortcuts;

    int m_lastButton = GOGI_BUTTON_LEFT;
    Clock::time_point m_lastPress;
    int m_clicks = 0;
};

} // namespace velmo::browser
