#pragma once

#include "actionqueue.h"
#include "loadingtimer.h"
#include "screen.h"

#include <browserengine/opera.h>

namespace velmo::browser {

/// A program around the browser engine: it sets up screen and engine, and then, on its one thread, gives the
/// engine time slices and sleeps between them until there is input or work. There is one in a process; the
/// two programs derive from it and bring their windows, their input and their answers to the engine.
class Host {
public:
    virtual ~Host() = default;

    /// The whole life of the program; answers its exit status.
    int main(int argc, char **argv);

    /// Ends the main loop. Safe in a signal handler.
    static void quit_callback();

protected:
    // The steps of the start-up, in their order. Each may throw StartFailure.
    virtual void configure(int argc, char **argv) = 0;
    virtual void createWindows() = 0;
    /// Undoes them, as far as they got, while screen and engine still stand.
    virtual void tearDown() = 0;

    /// What turns readable when there is input.
    virtual std::vector<int> inputDescriptors() const = 0;
    /// Handles the input that is there, without waiting.
    virtual void serveInput() = 0;
    /// After the slices of a pass, before its deferred actions.
    virtual void afterSlices() {}

    /// From inside the engine. What these two leave to the base is the same for both programs.
    virtual int mainWindowNotification(int event, GogiOperaEventData &data);
    virtual int opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data);
    virtual void opera_deferred_notification_handler(GOGI_OperaWindow *window, int event,
                                                     const GogiOperaEventData &data);
    /// Queues a notification for that handler, and answers GOGI_OK.
    int defer(GOGI_OperaWindow *window, int event, const GogiOperaEventData &data);

    /// Creates the main window and opens the start page in it.
    void createMainWindow(const GOGI_Rect &rect);
    void home_callback();
    /// Lays the page out for the width that its viewport tag names, unless the settings have one, and zooms
    /// it to the screen. 0 stands for none.
    void fitPage(int viewportWidth);
    void update_globals();
    /// Sees to it that the next pass begins by then.
    void wakeBy(Clock::time_point time);
    static bool isRunning();

    HostSettings m_settings;
    std::optional<Screen> m_screen;
    std::string m_workingDirectory;
    GOGI_Screen *m_mainScreen = nullptr;
    GOGI_Opera *m_opera = nullptr;
    /// Null when the settings want none.
    GOGI_OperaWindow *m_operaWindow = nullptr;
    OperaActionQueue m_actionQueue;

private:
    void createEngineScreen();
    void createEngine();
    void connectDebugger();
    void oploop();
    /// False when it is the engine that has work.
    bool waitForInput();
    void unload_stuff();

    std::optional<LoadingTimer> m_loadingTimer;
    Clock::time_point m_nextOpRunSlice;
    bool m_screenIsInvalid = true;
};

/// Leaves DirectFB to the kernel. Its own clearing up crashes the process while no event has come yet.
[[noreturn]] void endProcess(int status);

} // namespace velmo::browser
