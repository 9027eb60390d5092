// What any host of the home network may send: after an 's' a datagram of the search protocol, else a whole
// request to the renderer.

#include "../support/peer.h"

#include <bdlna/dmp.h>
#include <bdlna/dmr.h>

#include <string_view>

using namespace velmo::fuzz;

namespace {

constexpr int port = 54321;

bool start()
{
    const BDlna_OpenSettings settings;
    BDlna_Initialize(&settings);
    const BDlna_DmpSettings events;
    BDlna_DmrSettings renderer;
    const BDlna_MmiSettings interface;
    renderer.mmi = BDlna_Mmi_Create(&interface);
    renderer.deviceInfo.udn = "uuid:fuzz";
    renderer.dial = true;
    if (!BDlna_Dmp_Create(&events) || !BDlna_Dmr_Create(&renderer) || BDlna_Start() != BDlna_Error_eSuccess)
        std::abort();
    return true;
}

} // namespace

/// GUPnP loses some memory with each fault.
extern "C" const char *__asan_default_options()
{
    return "detect_leaks=0";
}

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static const bool started = start();
    static const int speaker = bound(SOCK_DGRAM);
    if (size && data[0] == 's') {
        const sockaddr_in group = addressOf("239.255.255.250", 1900);
        sendto(speaker, data + 1, size - 1, 0, reinterpret_cast<const sockaddr *>(&group), sizeof group);
        usleep(300);
        return !started;
    }
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = addressOf(boxAddress, port);
    if (TEMP_FAILURE_RETRY(connect(connection, reinterpret_cast<const sockaddr *>(&address), sizeof address)))
        std::abort();
    send(connection, data, size, MSG_NOSIGNAL);
    shutdown(connection, SHUT_WR);
    receiveMessage(connection);
    const linger atOnce{1, 0};
    setsockopt(connection, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    close(connection);
    return 0;
}
