// A media server's description, the description of its services, or its answer to an action: as the first
// byte says, 'd', 's' or any other. What the input doesn't bring is sound.

#include "../support/peer.h"

#include <bdlna/dmp.h>

#include <atomic>
#include <mutex>
#include <utility>

using namespace velmo::fuzz;

namespace {

constexpr char type[] = "urn:schemas-upnp-org:device:MediaServer:1";
constexpr char udn[] = "uuid:fuzz";

// Guards `document` and `replaced`, which the fuzzer sets while the server may be answering.
std::mutex mutex;
/// Never freed: the player may still ask when the program ends.
std::string &document = *new std::string;
char replaced;
// Counted by the server without the lock and watched by `announce` to tell whether the player is
// still asking.
std::atomic<int> requests;

// The "/s" before the name is what lets `answer` tell a service's description from the other
// requests.
std::string serviceEntry(const std::string &name)
{
    return "<service><serviceType>urn:schemas-upnp-org:service:" + name + ":1</serviceType><SCPDURL>/s" +
           name + "</SCPDURL><controlURL>/a</controlURL><eventSubURL>/e</eventSubURL></service>";
}

// Sorts a request by its first line: "GET /s" is a service's description, any other GET the
// device's, and the rest, such as a POST to /a, an action. The narrower test has to come first,
// since "GET /" fits both.
std::string answer(const std::string &request)
{
    ++requests;
    const bool isDirectory = request.find("/sContentDirectory") != request.npos;
    const char kind = request.find("GET /s") == 0 ? 's' : request.find("GET /") == 0 ? 'd' : 'a';
    const std::lock_guard lock(mutex);
    // The input takes the place of one kind only. An action that isn't replaced gets the device's
    // description.
    const std::string body = kind == replaced ? document
                             : kind == 's'
                                 ? std::string("<scpd><actionList><action><name>") +
                                       (isDirectory ? "Browse" : "GetProtocolInfo") +
                                       "</name></action></actionList></scpd>"
                                 : std::string("<root><device><deviceType>") + type + "</deviceType><UDN>" +
                                       udn + "</UDN><serviceList>" + serviceEntry("ContentDirectory") +
                                       serviceEntry("ConnectionManager") + "</serviceList></device></root>";
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

BDlna_DmpHandle startPlayer()
{
    const BDlna_OpenSettings settings;
    const BDlna_DmpSettings events;
    BDlna_Initialize(&settings);
    const BDlna_DmpHandle player = BDlna_Dmp_Create(&events);
    if (!player || BDlna_Start() != BDlna_Error_eSuccess)
        std::abort();
    return player;
}

/// Waits until the player knows the server, or has asked nothing for a while.
BUPnPRemoteDevice *announce(const std::string &url)
{
    static const int speaker = bound(SOCK_DGRAM);
    const std::string text =
        "NOTIFY * HTTP/1.1\r\nHOST: 239.255.255.250:1900\r\nCACHE-CONTROL: max-age=1800\r\n"
        "LOCATION: " +
        url + "\r\nNT: " + type + "\r\nNTS: ssdp:alive\r\nUSN: " + udn + "::" + type + "\r\n\r\n";
    const sockaddr_in group = addressOf("239.255.255.250", 1900);
    sendto(speaker, text.data(), text.size(), 0, reinterpret_cast<const sockaddr *>(&group), sizeof group);
    BUPnPRemoteDevice *device = nullptr;
    // Each round takes a millisecond, and every new request sets the count back. So it gives up
    // only after some thirty milliseconds without a request, however long the whole exchange
    // takes.
    for (int quiet = 0, heard = requests; !device && quiet < 30; ++quiet) {
        usleep(1000);
        if (std::exchange(heard, requests) != heard)
            quiet = 0;
        device = BDlna_Dmp_CreateDevice(udn);
    }
    return device;
}

} // namespace

/// GUPnP loses some memory with each fault in a service's description.
extern "C" const char *__asan_default_options()
{
    return "detect_leaks=0";
}

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static const Server server(answer);
    static const BDlna_DmpHandle player = startPlayer();
    {
        const std::lock_guard lock(mutex);
        // "sabc" makes "abc" the description of both services, while "xabc" makes it the answer to
        // actions. An empty input has no first byte to read and becomes an empty answer to
        // actions.
        replaced = size && (data[0] == 'd' || data[0] == 's') ? data[0] : 'a';
        document.assign(data + (size ? 1 : 0), size - (size ? 1 : 0));
    }
    // Descriptions are fetched when a device is found, so the player has to forget it before it
    // reads new ones. For actions the known device is kept, which saves the announcement. No lock
    // is needed to read `replaced`, since only this thread writes it.
    if (replaced != 'a') {
        const BDlna_DmpSettings events;
        BDlna_Dmc_RemoveAllDevices();
        BDlna_Dmp_SetSettings(player, &events); // Waits until they are removed.
    }
    BUPnPRemoteDevice *device = BDlna_Dmp_CreateDevice(udn);
    // With a broken description the player may never accept the device; that is a normal end for
    // an input.
    if (!device && !(device = announce(server.url())))
        return 0;

    BUPnPDeviceInfo info;
    BDlna_Dmp_GetDeviceInfo(player, device, &info);
    BDlna_Didl *listing = BDlna_Didl_Create();
    unsigned returned = 0, total = 0, updateId = 0;
    // Both requests reach `answer` as actions, so the input is read once as a list of children and
    // once as a single object.
    BDlna_Dmp_BrowseDirectChildren(player, device, "0", 0, 10, &returned, &total, &updateId, listing);
    BDlna_Dmp_BrowseMetaData(player, device, "1", listing);
    BDlna_Didl_Destroy(listing);
    BDlna_Dmp_DestroyDevice(device);
    return 0;
}
