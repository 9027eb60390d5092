#include "ipc.h"

#include "keycodes.h"

#include <browserengine/opera.h>
#include <cjson/cJSON.h>
#include <host/log.h>

#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>
#include <utility>

char videoIsPlaying;

namespace velmo::browser {

namespace {

constexpr ssize_t maxCommandBytes = 8192;

std::optional<sockaddr_un> addressOf(const std::string &path)
{
    sockaddr_un address{};
    if (path.size() >= sizeof address.sun_path) {
        LOG_ERROR("Socket path is too long: %s", path.c_str());
        return std::nullopt;
    }
    address.sun_family = AF_UNIX;
    path.copy(address.sun_path, path.size());
    return address;
}

/// As the kernel attests it; 0 for none.
pid_t senderOf(msghdr &message)
{
    const cmsghdr *attached = CMSG_FIRSTHDR(&message);
    ucred sender{};
    if (attached && attached->cmsg_level == SOL_SOCKET && attached->cmsg_type == SCM_CREDENTIALS)
        std::memcpy(&sender, CMSG_DATA(attached), sizeof sender);
    return sender.pid;
}

std::string report(const char *name, bool value)
{
    return format(R"({"%s":%s})", name, value ? "true" : "false");
}

void HandleKeyCmd(GOGI_KeyEvent event, int key, uint8_t modifier)
{
    const int engineKey = TranslateGogiKey(key, modifier);
    LOG_NOTE("key %s even, key *** modifier %d", event == GOGI_KEY_PRESSED ? "down" : "up", modifier);
    if (gogi_keyboard_evt(event, engineKey, modifier) != GOGI_OK)
        LOG_NOTE("key up cmd failed");
}

} // namespace

bool ControlChannel::CreateIPC(const std::string &ownPath, const std::string &peerPath, pid_t master)
{
    const std::optional<sockaddr_un> own = addressOf(ownPath);
    const std::optional<sockaddr_un> peer = addressOf(peerPath);
    if (!own || !peer)
        return false;

    m_socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (m_socket < 0) {
        LOG_ERROR("Cannot open socket: %s", std::strerror(errno));
        return false;
    }
    const int on = 1;
    setsockopt(m_socket, SOL_SOCKET, SO_PASSCRED, &on, sizeof on);
    // The file takes its mode from the socket.
    fchmod(m_socket, S_IRUSR | S_IWUSR);
    unlink(ownPath.c_str());
    if (bind(m_socket, reinterpret_cast<const sockaddr *>(&*own), sizeof *own) != 0) {
        LOG_ERROR("Cannot bind socket: %s", std::strerror(errno));
        close(std::exchange(m_socket, -1));
        return false;
    }
    m_ownPath = ownPath;
    m_peerAddress = *peer;
    m_master = master;
    return true;
}

void ControlChannel::ShutdownIPC()
{
    if (m_socket < 0)
        return;
    unlink(m_ownPath.c_str());
    close(std::exchange(m_socket, -1));
}

bool ControlChannel::ProcessIpcMessages(GOGI_OperaWindow *window)
{
    if (m_unsentReport && transmit(*m_unsentReport) >= 0)
        m_unsentReport.reset();

    for (;;) {
        char text[maxCommandBytes];
        iovec content{text, sizeof text};
        alignas(cmsghdr) char control[CMSG_SPACE(sizeof(ucred))];
        msghdr message{nullptr, 0, &content, 1, control, sizeof control, 0};
        // MSG_TRUNC asks for the true length.
        const ssize_t length = recvmsg(m_socket, &message, MSG_DONTWAIT | MSG_TRUNC | MSG_CMSG_CLOEXEC);
        if (length == 0 || (length < 0 && errno == EAGAIN))
            return true;
        if (length < 0) {
            LOG_ERROR("Error in recvfrom: %s", std::strerror(errno));
            return false;
        }
        if (senderOf(message) != m_master)
            continue;

        LOG_NOTE("received %zd bytes", length);
        if (length > maxCommandBytes)
            LOG_NOTE("error parsing response of server: %s", withoutSecrets({text, sizeof text}).c_str());
        else if (!obey({text, size_t(length)}, window))
            return false;
    }
}

bool ControlChannel::obey(const std::string &text, GOGI_OperaWindow *window)
{
    const std::unique_ptr<cJSON, void (*)(cJSON *)> object(cJSON_Parse(text.c_str()), cJSON_Delete);
    if (!cJSON_IsObject(object.get())) {
        LOG_NOTE("error parsing response of server: %s", withoutSecrets(text).c_str());
        return true;
    }
    // Keys would spell out a password that is typed into a page.
    const bool hasKey = cJSON_HasObjectItem(cJSON_GetObjectItem(object.get(), "args"), "key");
    LOG_NOTE("successfully parsed cmd %zu %s", text.size(), hasKey ? "***" : withoutSecrets(text).c_str());
    const char *name = cJSON_GetStringValue(cJSON_GetObjectItem(object.get(), "cmd"));
    if (!name) {
        LOG_ERROR("parsing of response failed");
        return true;
    }
    LOG_NOTE("Got cmd: %s", name);

    const std::string_view cmd = name;
    const cJSON *args = cJSON_GetObjectItem(object.get(), "args");
    if (cmd == "quit") {
        LOG_NOTE("received quit cmd");
        return false;
    }
    if (cmd == "KeyPressed" || cmd == "KeyReleased") {
        LOG_NOTE("received key %s cmd", name);
        const cJSON *key = cJSON_GetObjectItem(args, "key");
        const cJSON *modifier = cJSON_GetObjectItem(args, "modifier");
        if (cJSON_IsNumber(key) && cJSON_IsNumber(modifier)) {
            HandleKeyCmd(cmd == "KeyPressed" ? GOGI_KEY_PRESSED : GOGI_KEY_RELEASED, key->valueint,
                         uint8_t(modifier->valueint));
        }
    } else if (cmd == "VideoStatus") {
        SendToClient(report("VideoIsPlaying", __atomic_exchange_n(&videoIsPlaying, 0, __ATOMIC_RELAXED)));
    } else if (cmd == "SetUrl") {
        LOG_NOTE("received set url %s cmd", name);
        if (const char *url = cJSON_GetStringValue(cJSON_GetObjectItem(args, "url"))) {
            LOG_NOTE("set url to %s", withoutSecrets(url).c_str());
            op_open_url(window, url);
        }
    }
    return true;
}

void ControlChannel::reportLoadComplete(bool success)
{
    if (const std::string text = report("LoadComplete", success); !SendToClient(text))
        m_unsentReport = text;
}

void ControlChannel::reportBack(bool leaves)
{
    SendToClient(report("BackLeaves", leaves));
}

bool ControlChannel::SendToClient(const std::string &report)
{
    const ssize_t sent = transmit(report);
    if (sent < 0)
        LOG_ERROR("Error sending request to the client: %s", std::strerror(errno));
    LOG_NOTE("wrote %zd bytes to socket, cmd was %s", sent, report.c_str());
    return sent >= 0;
}

ssize_t ControlChannel::transmit(const std::string &report) const
{
    return sendto(m_socket, report.c_str(), report.size() + 1, 0,
                  reinterpret_cast<const sockaddr *>(&m_peerAddress), sizeof m_peerAddress);
}

} // namespace velmo::browser
