// What a DLNA controller sends the renderer: a line with the service and the action, then the request's body.

#include "../support/peer.h"

#include <bdlna/dmr.h>

#include <string_view>

using namespace velmo::fuzz;

namespace {

constexpr int port = 54321;

// Runs once per process; the returned interface keeps its state from one input to the next.
BDlna_Mmi *startRenderer()
{
    const BDlna_OpenSettings settings;
    BDlna_Initialize(&settings);
    BDlna_DmrSettings renderer;
    const BDlna_MmiSettings interface;
    renderer.mmi = BDlna_Mmi_Create(&interface);
    renderer.deviceInfo.udn = "uuid:fuzz";
    if (!BDlna_Dmr_Create(&renderer) || BDlna_Start() != BDlna_Error_eSuccess)
        std::abort();
    return renderer.mmi;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static BDlna_Mmi *const interface = startRenderer();
    const std::string_view input(data, size);
    // `find` gives `npos` when there is no newline, and `min` turns that into the end of the
    // input: all of it is then the first line, and the body is empty. The blank is treated the
    // same way.
    const size_t end = std::min(input.find('\n'), size);
    const size_t blank = std::min(input.find(' '), end);
    const std::string service(input.substr(0, blank));
    // Still begins with the blank: "A B\nC" gives the service "A", the action " B" and the body
    // "\nC".
    const std::string action(input.substr(blank, end - blank));
    const std::string body(input.substr(end));
    const std::string request = "POST /" + service + "/control HTTP/1.1\r\nHost: " + boxAddress + ':' +
                                std::to_string(port) +
                                "\r\nSOAPAction: \"urn:schemas-upnp-org:service:" + service + ":1#" +
                                action.substr(action.empty() ? 0 : 1) +
                                "\"\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;

    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = addressOf(boxAddress, port);
    // The fuzzer's clock interrupts.
    if (TEMP_FAILURE_RETRY(connect(connection, reinterpret_cast<const sockaddr *>(&address), sizeof address)))
        std::abort();
    // If the renderer has already closed the connection, the flag makes this an error instead of a
    // signal that ends the process.
    send(connection, request.data(), request.size(), MSG_NOSIGNAL);
    receiveMessage(connection);
    const linger atOnce{1, 0}; // Else the box soon has no port left.
    setsockopt(connection, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    close(connection);

    BDlna_Mmi_ItemIsImage(interface);
    // Plays the part of the player, which would report that the film has started. Without this,
    // later inputs would meet the renderer still in transition.
    if (BDlna_Mmi_GetState(interface) == BDlna_MediaState_eTransitioning)
        BDlna_Mmi_UpdateState(interface, BDlna_MediaState_ePlaying);
    return 0;
}
