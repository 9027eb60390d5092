/*
 * Reads DirectFB's input events through a file descriptor and passes them to the engine as key,
 * button, wheel and move events. read_input() collects what is waiting and gives it to handle(),
 * which sorts it by type. Motion only changes a local position until the batch is through; then
 * the pointer and the engine learn the final place once. Keys first pass the shortcuts and then
 * engineKey(), which may hold them back. The position itself is kept in m_mouse, and the state for
 * counting clicks in the three last members.
 */
#include "gogi_integration.h"

#include "keytranslation.h"

#include <host/dfbcheck.h>
#include <host/log.h>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <sstream>

namespace velmo::browser {

namespace {

constexpr std::chrono::milliseconds doubleClickTime(500);
constexpr int pointerStart = 100;

int engineButton(DFBInputDeviceButtonIdentifier button)
{
    return button == DIBI_LEFT     ? GOGI_BUTTON_LEFT
           : button == DIBI_RIGHT  ? GOGI_BUTTON_RIGHT
           : button == DIBI_MIDDLE ? GOGI_BUTTON_MIDDLE
                                   : GOGI_BUTTON_NONE;
}

/// Also of what is not a number.
int within(int size, double position)
{
    // Limited while still a double, since converting one that doesn't fit an int is undefined.
    // With a size of 1280, 1500 becomes 1279 and -3 becomes 0. NaN fails the comparison and so
    // gives 0 too.
    return position > 0 ? int(std::min<double>(position, size - 1)) : 0;
}

} // namespace

Calibration parseCalibration(const char *text)
{
    Calibration c{};
    size_t count = 0;
    std::istringstream parts(text ? text : "");
    for (std::string part; count < c.size() && std::getline(parts, part, ':');) {
        // Empty parts are skipped, so "1::0:0:0:1:0" counts as six numbers. A part that is no
        // number counts as 0, and what follows the sixth is ignored.
        if (!part.empty())
            c[count++] = std::strtof(part.c_str(), nullptr);
    }
    if (count < c.size())
        return noCalibration;
    LOG_NOTE("%.2f, %.2f, %.2f, \n%.2f, %.2f, %.2f, ", c[0], c[1], c[2], c[3], c[4], c[5]);
    return c;
}

Input::Input(Screen &screen, GOGI_Screen *engineScreen, const PointerFace &face,
             const Calibration &calibration)
    : m_screen(screen),
      m_engineScreen(engineScreen),
      m_calibration(calibration),
      m_mouse(face, screen, pointerStart, pointerStart)
{
    DFBCHECK(screen.dfb->CreateInputEventBuffer(screen.dfb, DICAPS_ALL, DFB_TRUE, &m_buffer));
    // Through a descriptor, so that the host can wait for input and for the engine at once.
    DFBCHECK(m_buffer->CreateFileDescriptor(m_buffer, &m_events));
    // Programs started from this process shall not inherit the descriptor.
    fcntl(m_events, F_SETFD, FD_CLOEXEC);
}

Input::~Input()
{
    m_buffer->Release(m_buffer);
}

void Input::register_shortcut(DFBInputDeviceKeyIdentifier key, DFBInputDeviceModifierMask modifiers,
                              std::function<void()> action)
{
    m_shortcuts.push_back({key, modifiers, std::move(action)});
}

bool Input::read_input()
{
    int bytes = 0;
    ioctl(m_events, FIONREAD, &bytes);
    std::vector<DFBInputEvent> events;
    // Only whole events that are already there are read, so that read() doesn't wait for more.
    // Events of other classes are taken out as well, but dropped.
    for (size_t count = bytes / sizeof(DFBEvent); count > 0; --count) {
        if (DFBEvent event; read(m_events, &event, sizeof event) == sizeof event && event.clazz == DFEC_INPUT)
            events.push_back(event.input);
    }
    return handle(events);
}

bool Input::handle(const std::vector<DFBInputEvent> &events, Clock::time_point now)
{
    // Both change with each motion in the batch, so a click between two motions gets the place
    // reached by then.
    int x = m_mouse.getX();
    int y = m_mouse.getY();
    bool moved = false;
    bool powerKey = false;
    for (const DFBInputEvent &event : events) {
        if (event.type == DIET_KEYPRESS || event.type == DIET_KEYRELEASE) {
            powerKey |= event.key_symbol == DIKS_POWER || event.key_symbol == DIKS_POWER2;
            send_keypress(event);
        } else if (event.type == DIET_BUTTONPRESS || event.type == DIET_BUTTONRELEASE) {
            click(event, x, y, now);
        } else if (event.type == DIET_AXISMOTION && event.axis == DIAI_Z) {
            gogi_wheel_evt(GOGI_MOUSE_WHEEL, x, y, event.axisrel == 1 ? 1 : -1, 0, m_engineScreen);
        } else if (event.type == DIET_AXISMOTION && (event.axis == DIAI_X || event.axis == DIAI_Y)) {
            move(event, x, y);
            moved = true;
        }
    }
    // Once per batch, because moveTo() waits for the display's sync and flips; doing that for each
    // motion would let the pointer lag behind.
    if (moved) {
        m_mouse.moveTo(x, y);
        gogi_mouse_evt(GOGI_MOUSE_MOVE, x, y, GOGI_BUTTON_NONE, 0, 0, m_engineScreen);
    }
    return !powerKey;
}

void Input::move(const DFBInputEvent &event, int &x, int &y) const
{
    const bool sideways = event.axis == DIAI_X;
    // A reference to the caller's variable, through which the result gets back to handle().
    int &position = sideways ? x : y;
    const int size = sideways ? m_screen.width : m_screen.height;
    const Calibration &c = m_calibration;
    if (event.flags & DIEF_AXISREL)
        position = within(size, double(position) + event.axisrel);
    else if (event.flags & DIEF_AXISABS)
        position = within(size, sideways ? c[0] * event.axisabs + c[1] * y + c[2]
                                         : c[3] * x + c[4] * event.axisabs + c[5]);
    else
        LOG_ERROR("ERROR: Got %c-axis motion but neither relative nor absolute coordinates!",
                  sideways ? 'X' : 'Y');
}

void Input::click(const DFBInputEvent &event, int x, int y, Clock::time_point now)
{
    const int button = engineButton(event.button);
    const bool pressed = event.type == DIET_BUTTONPRESS;
    if (pressed) {
        // The time runs from the previous press, not from the first. Presses of one button at 0,
        // 300, 600 and 900 ms count 1, 2, 3 and 1 again. A release repeats the count of its press.
        m_clicks = button == m_lastButton && now - m_lastPress < doubleClickTime ? m_clicks % 3 + 1 : 1;
        m_lastButton = button;
        m_lastPress = now;
    }
    gogi_mouse_evt(pressed ? GOGI_MOUSE_PRESS : GOGI_MOUSE_RELEASE, x, y, button, m_clicks, 0,
                   m_engineScreen);
}

void Input::send_keypress(const DFBInputEvent &event)
{
    const bool pressed = event.type == DIET_KEYPRESS;
    // The first match in order of registration wins. Releases are not compared, and go on to the
    // engine.
    for (const Shortcut &shortcut : m_shortcuts) {
        if (pressed && shortcut.key == event.key_id && shortcut.modifiers == event.modifiers)
            return shortcut.action();
    }
    if (const int key = engineKey(event.key_symbol, event.key_id))
        gogi_keyboard_evt(pressed ? GOGI_KEY_PRESSED : GOGI_KEY_RELEASED, key,
                          ConvertModifiers(event.modifiers));
}

} // namespace velmo::browser
