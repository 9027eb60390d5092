#pragma once

#include "graphics/image.h"

#include <atomic>
#include <thread>

struct SDL_Window;
union SDL_Event;

namespace velmo::nexus {

class RemoteControl;
class Screen;

/// The television as a window on the desktop, whose keyboard is the remote control; closing it powers the
/// box off. Without a desktop it does nothing. Owned by the board; lives on a thread of its own.
class DesktopWindow {
public:
    DesktopWindow(Screen &screen, RemoteControl &remote);
    ~DesktopWindow();

private:
    enum Request { Draw, End };

    /// From any thread.
    static void post(Request request);
    bool open();
    void run();
    void handle(const SDL_Event &event);
    void handleKey(const SDL_Event &event);
    void draw(bool everything);

    Screen &m_screen;
    RemoteControl &m_remote;
    SDL_Window *m_window = nullptr;
    Image m_picture;
    std::atomic<bool> m_drawPosted = false;
    std::thread m_thread;
};

} // namespace velmo::nexus
