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
/// object in each datagram. Only the peer's socket is listened to. Never waits.
class ControlChannel {
public:
    ControlChannel() = default;
    ~ControlChannel() { ShutdownIPC(); }
    ControlChannel(const ControlChannel &) = delete;
    ControlChannel &operator=(const ControlChannel &) = delete;

    bool CreateIPC(const std::string &ownPath, const std::string &peerPath);
    void ShutdownIPC();
    int descriptor() const { return m_socket; }

    /// Carries out the commands that have come. False when the browser shall end.
    bool ProcessIpcMessages(GOGI_OperaWindow *window);
    /// `client` waits for this report, so it is tried again with each round of commands until it has gone.
    void reportLoadComplete(bool success);

private:
    bool isFromPeer(const sockaddr_un &sender) const;
    bool obey(const std::string &text, GOGI_OperaWindow *window);
    bool SendToClient(const std::string &report);
    ssize_t transmit(const std::string &report) const;

    int m_socket = -1;
    std::string m_ownPath;
    sockaddr_un m_peerAddress{};
    std::optional<std::string> m_unsentReport;
};

} // namespace velmo::browser
