#pragma once

/// The player: finds the network's media servers, reads what they hold and calls their actions.
///
/// What asks a server waits for its answer, for some seconds at most, so keep it off threads that must not
/// wait. Several threads may ask at once, and a device may be destroyed meanwhile.

#include "didl.h"
#include "stack.h"

using BDlna_DmpHandle = struct BDlna_Dmp *;
struct BUPnPRemoteDevice;

struct BDlna_DmpSettings {
    /// Only for a server that offers Browse and GetProtocolInfo.
    void (*serverAdded)(void *context, const char *udn) = nullptr;
    /// The server has said goodbye, or has stopped answering.
    void (*serverRemoved)(void *context, const char *udn) = nullptr;
    void (*propertyChanged)(void *context, const char *udn, const char *service,
                            const char *variable) = nullptr;
    void *context = nullptr;
};

void BDlna_Dmp_GetDefaultSettings(BDlna_DmpSettings *settings);
/// Searches while the stack is started. Null unless it is initialised, and while there is a player already.
BDlna_DmpHandle BDlna_Dmp_Create(const BDlna_DmpSettings *settings);
int BDlna_Dmp_GetSettings(BDlna_DmpHandle dmp, BDlna_DmpSettings *settings);
int BDlna_Dmp_SetSettings(BDlna_DmpHandle dmp, const BDlna_DmpSettings *settings);
void BDlna_Dmp_Destroy(BDlna_DmpHandle dmp);

// Nothing of this group waits for the network.

/// Forgets every server, and reports each as removed.
void BDlna_Dmc_RemoveAllDevices();
void BDlna_Dmc_SearchDevices();
/// Null for a server that isn't known.
BUPnPRemoteDevice *BDlna_Dmp_CreateDevice(const char *udn);
void BDlna_Dmp_DestroyDevice(BUPnPRemoteDevice *device);
int BDlna_Dmp_GetDeviceInfo(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, BUPnPDeviceInfo *info);
int BDlna_Dmp_GetDeviceIpAddress(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, char *buffer, size_t size);
int BDlna_Dmp_GetIconCount(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned *count);
int BDlna_Dmp_GetDeviceIconInfo(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned index,
                                BUPnPIconInfo *icon);
/// Changes of the server's content are reported from now on.
int BDlna_Dmp_SubscribeServer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device);

// Content.

/// Asks page after page until it has `count` entries, or all that there are. A listing comes without
/// resources, which are most of its weight: BDlna_Dmp_BrowseMetaData has them.
int BDlna_Dmp_BrowseDirectChildren(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId,
                                   unsigned start, unsigned count, unsigned *returned, unsigned *total,
                                   unsigned *updateId, BDlna_Didl *didl);
/// Replaces `count` by the number of the root's children, where the server tells it.
int BDlna_Dmp_GetRootContainer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned *count);
int BDlna_Dmp_BrowseRootContainer(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, unsigned start,
                                  unsigned count, unsigned *returned, unsigned *total, unsigned *updateId,
                                  BDlna_Didl *didl);
/// The object becomes entry 0.
int BDlna_Dmp_BrowseMetaData(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const char *objectId,
                             BDlna_Didl *didl);

// Actions.

/// Calls "Tune" of the service "ViewPrimaryOutputPort". 0 whenever the device has answered, also with a
/// refusal; at most `*length` bytes of the answer's status line and headers are copied, unterminated.
int BDlna_Dmp_VpopTune(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, int channel, int connectionId,
                       int *httpStatus, char *header, size_t *length);

/// An action as its service describes it. A plain value: fill in the arguments that go in, and invoke it.
struct BUPnPAction {
    struct Argument {
        std::string name;
        bool isOutput = false;
        std::string value;
    };
    std::string name;
    std::vector<Argument> arguments;
    std::string serviceType;
};

struct BUPnPService {
    std::string type;
    std::vector<BUPnPAction> actions;
};

/// By the name within its type, "ConnectionManager" for one. Doesn't wait for the network.
int BUPnPControlPoint_GetService(BUPnPRemoteDevice *device, const char *name, BUPnPService *service);
/// Null when the service has none of that name.
BUPnPAction *BUPnPService_GetAction(BUPnPService *service, const char *name);
/// Fills in the arguments that come out.
int BUPnPControlPoint_Invoke2(BUPnPRemoteDevice *device, BUPnPAction *action);
int BUPnPAction_GetStringArgument(const BUPnPAction *action, unsigned index, std::string *value);
