#pragma once

/// The UPnP stack of a process, on which a player (dmp.h) and a renderer (dmr.h) stand.
///
/// Any thread may call. Handles are checked: a null or stale one gives BDlna_Error_eInvalidHandle. Texts are
/// UTF-8. Callbacks come on the kit's one thread with none of its locks held, and must not wait: they may
/// call the kit, but neither ask a server nor destroy their owner. Destroying a handle waits for its running
/// callback, and none follows.

#include <string>
#include <vector>

/// Where a device has answered with a fault, the result is its UPnP error code (400 to 899) instead.
enum BDlna_Error : int {
    BDlna_Error_eSuccess = 0,
    BDlna_Error_eNoSuchAction = 0x3000,
    BDlna_Error_eNoSuchService,
    BDlna_Error_eInvalidHandle,
    BDlna_Error_eInvalidState,
    /// No answer came in time.
    BDlna_Error_eUnreachable,
    BDlna_Error_eBadAnswer,
    /// The answer went on above 8 MB.
    BDlna_Error_eTooLong,
};

struct BUPnPIconInfo {
    int width = 0;
    int height = 0;
    int depth = 0;
    /// Of a renderer's own icon: the path of its file, which is also the path at which it is served.
    std::string url;
    std::string mimeType;
};

struct BUPnPDeviceInfo {
    std::string friendlyName;
    std::string manufacturer;
    std::string manufacturerUrl;
    std::string modelDescription;
    std::string modelName;
    std::string modelNumber;
    std::string serialNumber;
    std::string udn;
    std::string upc;
    std::vector<BUPnPIconInfo> icons;
    /// Where a renderer tells DIAL clients to ask for its applications.
    std::string dialServiceUrl;
    int dialServicePort = 0;
};

struct BDlna_OpenSettings {
    /// None stands for every interface but the loopback.
    std::vector<std::string> interfaces;
    /// Of the HTTP server; another is taken where it is in use.
    int port = 54321;
    /// Seconds from one search for servers to the next; 0 leaves that to the kit.
    int refreshPeriod = 0;
    /// Whether BDlna_Stop returns only when the stack has left the network.
    bool waitOnStop = false;
    /// Whether the stack follows interfaces that gain, change or lose their address.
    bool followAddresses = true;
};

void BDlna_GetDefaultOpenSettings(BDlna_OpenSettings *settings);
/// Refused while the stack is initialised.
int BDlna_Initialize(const BDlna_OpenSettings *settings);
/// Goes on the network, without waiting for it.
int BDlna_Start();
/// The settings, with the interfaces that are in use.
int BDlna_GetSettings(BDlna_OpenSettings *settings);
/// Calls that wait for a server return at once with an error.
int BDlna_Stop();
void BDlna_Uninitialize();
