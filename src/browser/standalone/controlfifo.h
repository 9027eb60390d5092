#pragma once

#include <browserengine/events.h>

#include <string>

namespace velmo::browser {

/// The FIFO through which the controller plug-in, and whoever else may write to it, steers the main window.
/// Owned by the host. Never waits.
class ControlFifo {
public:
    ControlFifo() = default;
    ~ControlFifo() { ipc_shutdown(); }
    ControlFifo(const ControlFifo &) = delete;
    ControlFifo &operator=(const ControlFifo &) = delete;

    /// Makes the FIFO unless it is there, and names it to the plug-in. An empty or overlong path stands for
    /// one in /tmp.
    bool initialize_ipc(const std::string &path);
    void ipc_shutdown();
    int descriptor() const { return m_pipe; }

    /// Carries out the records that have come. False at the one that asks to exit.
    bool read_ipc_input(GOGI_OperaWindow *window);

private:
    std::string m_path;
    int m_pipe = -1;
};

} // namespace velmo::browser
