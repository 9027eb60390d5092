/*
 * Tells the server over a Unix datagram socket, in JSON, where the video picture belongs, and
 * reports whether it agreed. placeVideoWindow() drops a repeated wish and builds the request;
 * requestVideoWindow() opens a socket for that one exchange and closes it again. lastPlaced is the
 * state kept between calls. It changes only after the server's consent, so a failed wish is sent
 * again when it is next made.
 */
#include "videowindow.h"

#include "trace.h"

#include <json/json.h>

#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstring>
#include <optional>

namespace velmo::videoplane {

namespace {

constexpr sockaddr_un OwnAddress = {AF_UNIX, "/tmp/velmo-opera.sock"};
constexpr sockaddr_un ServerAddress = {AF_UNIX, "/tmp/velmo-server.sock"};
constexpr std::chrono::milliseconds AnswerTime(500);
constexpr size_t MaxAnswerSize = 8192;
constexpr int FrameWidth = 1280, FrameHeight = 720;
constexpr int SmallestDisplay = 5, SmallestClip = 6;

// Display, then clip, each as x, y, width and height, as the server last accepted them.
std::array<int, 8> lastPlaced = {};

const sockaddr *generic(const sockaddr_un &address)
{
    return reinterpret_cast<const sockaddr *>(&address);
}

std::optional<std::string> receiveAnswer(int socket)
{
    using namespace std::chrono;
    const auto deadline = steady_clock::now() + AnswerTime;
    // Rounded up, so that a last 0.3 ms still gives poll() 1 ms instead of ending the wait early.
    // The 500 ms cover the whole wait: a stray datagram after 200 leaves 300.
    for (milliseconds left = AnswerTime; left.count() > 0;
         left = ceil<milliseconds>(deadline - steady_clock::now())) {
        pollfd readable = {socket, POLLIN, 0};
        poll(&readable, 1, int(left.count()));
        // The extra zero byte ends the text even when the answer fills all 8192.
        char answer[MaxAnswerSize + 1] = {};
        sockaddr_un sender = {};
        socklen_t senderSize = sizeof sender;
        if (recvfrom(socket, answer, MaxAnswerSize, 0, reinterpret_cast<sockaddr *>(&sender), &senderSize) >=
                0 &&
            std::strncmp(sender.sun_path, ServerAddress.sun_path, sizeof sender.sun_path) == 0)
            return answer;
    }
    TRACE("recvfrom no data received: %s", std::strerror(errno));
    return std::nullopt;
}

std::optional<std::string> exchange(int socket, const std::string &request)
{
    // A socket's file outlives its socket, and bind() fails on a path that exists.
    unlink(OwnAddress.sun_path);
    fchmod(socket, 0600); // The file takes its mode from the socket.
    // Without an address of its own the socket could not be answered.
    if (bind(socket, generic(OwnAddress), sizeof OwnAddress) != 0) {
        TRACE("bind error: %s", std::strerror(errno));
        return std::nullopt;
    }
    if (sendto(socket, request.c_str(), request.size() + 1, 0, generic(ServerAddress), sizeof ServerAddress) <
        0)
        return std::nullopt;
    return receiveAnswer(socket);
}

bool requestVideoWindow(const Json::Value &request)
{
    // Nonblocking, so that recvfrom() returns after a poll() that timed out.
    const int descriptor = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (descriptor < 0) {
        TRACE("socket error %s", std::strerror(errno));
        return false;
    }
    const std::optional<std::string> text = exchange(descriptor, Json::FastWriter().write(request));
    close(descriptor);
    if (!text)
        return false;

    Json::Value answer;
    try {
        // A missing member reads as null and a 1 is no boolean, so both count as a refusal.
        if (Json::Reader().parse(*text, answer) && answer.isObject())
            return answer["success"] == true;
    } catch (const Json::Exception &) { // Nested too deep.
    }
    TRACE("error parsing response of server: %s", text->c_str());
    return false;
}

void addRect(Json::Value &request, const std::string &prefix, const GOGI_Rect &rect)
{
    request[prefix + "_x"] = rect.x;
    request[prefix + "_y"] = rect.y;
    request[prefix + "_width"] = rect.width;
    request[prefix + "_height"] = rect.height;
}

} // namespace

bool placeVideoWindow(const GOGI_Rect &display, const GOGI_Rect &clip)
{
    const std::array wanted = {display.x, display.y, display.width, display.height,
                               clip.x,    clip.y,    clip.width,    clip.height};
    if (wanted == lastPlaced)
        return true;
    // The shorter side decides: a clip of 1280 by 5 hides the picture, and then the display's size
    // is not looked at.
    const bool visible = std::min(clip.width, clip.height) >= SmallestClip;
    if (visible && std::min(display.width, display.height) < SmallestDisplay)
        return false;

    Json::Value request;
    request["action"] = "set_video_window";
    request["visible"] = visible;
    if (visible) {
        addRect(request, "rect", display);
        addRect(request, "clip", clip);
        request["fb_width"] = FrameWidth;
        request["fb_height"] = FrameHeight;
    }
    if (!requestVideoWindow(request))
        return false;
    lastPlaced = wanted;
    return true;
}

} // namespace velmo::videoplane
