#pragma once

#include <browserengine/events.h>

#include <sys/types.h>
#include <sys/un.h>

#include <optional>
#include <string>

/// Libraries that the engine loads store 1 here, from any thread, for as long as they play something.
extern "C" char videoIsPlaying;

namespace velmo::browser {

/// The browser's end of the datagram sockets through which `client` steers it and hears of it, one JSON
/// object in each datagram. Never waits.
class ControlChannel {
public:
    ControlChannel() = default;
    ~ControlChannel() { ShutdownIPC(); }
    ControlChannel(const ControlChannel &) = delete;
    ControlChannel &operator=(const ControlChannel &) = delete;

    /// Only the master process is obeyed, since any other may come by the peer's name.
    bool CreateIPC(const std::string &ownPath, const std::string &peerPath, pid_t master);
    void ShutdownIPC();
    int descriptor() const { return m_socket; }

    /// Carries out the commands that have come. False when the browser shall end.
    bool ProcessIpcMessages(GOGI_OperaWindow *window);
    /// `client` waits for this report, so it is tried again with each round of commands until it has gone.
    void reportLoadComplete(bool success);
    /// Whether the remote's next Back leaves, which the viewer has to know first.
    void reportBack(bool leaves);

private:
    bool obey(const std::string &text, GOGI_OperaWindow *window);
    bool SendToClient(const std::string &report);
    ssize_t transmit(const std::string &report) const;

    int m_socket = -1;
    std::string m_ownPath;
    sockaddr_un m_peerAddress{};
    pid_t m_master = 0;
    std::optional<std::string> m_unsentReport;
};

} // namespace velmo::browser
