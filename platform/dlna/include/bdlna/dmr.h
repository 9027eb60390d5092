#pragma once

/// The renderer: the device that controllers find, and the media interface through which their commands
/// reach the application, which does all the playing. stack.h has the rules for threads and handles.

#include "stack.h"

#include <cstdint>

using BDlna_DmrHandle = struct BDlna_Dmr *;
struct BDlna_Mmi;

enum BDlna_MediaState {
    BDlna_MediaState_eNoMediaPresent,
    BDlna_MediaState_eStopped,
    BDlna_MediaState_ePlaying,
    BDlna_MediaState_ePaused,
    BDlna_MediaState_eTransitioning,
};

struct BDlna_MediaStatus {
    /// Milliseconds.
    std::uint32_t position = 0;
    std::uint32_t duration = 0;
    BDlna_MediaState state = BDlna_MediaState_eNoMediaPresent;
};

struct BDlna_PlaybackOperations {
    /// Goes on after a pause; the state turns to playing afterwards.
    void (*play)(void *context) = nullptr;
    /// Before the state turns to stopped at a controller's request.
    void (*stop)(void *context) = nullptr;
    void (*status)(void *context, BDlna_MediaStatus *status) = nullptr;
    void (*seek)(void *context, int seconds) = nullptr;
};

/// A first address moves the state to stopped. Play then prepares the playback and moves it to transitioning,
/// where it stays until the application tells the outcome with BDlna_Mmi_UpdateState.
struct BDlna_MmiSettings {
    void (*uriChanged)(BDlna_Mmi *mmi, void *context, const char *uri) = nullptr;
    void (*stateChanged)(BDlna_Mmi *mmi, void *context, BDlna_MediaState state) = nullptr;
    void (*preparePlayback)(BDlna_Mmi *mmi, void *context, const char *uri) = nullptr;
    BDlna_PlaybackOperations playbackOps;
    void *context = nullptr;
};

void BDlna_Mmi_GetDefaultSettings(BDlna_MmiSettings *settings);
BDlna_Mmi *BDlna_Mmi_Create(const BDlna_MmiSettings *settings);
int BDlna_Mmi_GetSettings(BDlna_Mmi *mmi, BDlna_MmiSettings *settings);
/// Does what a controller's Stop does.
int BDlna_Mmi_PlaybackStop(BDlna_Mmi *mmi);
void BDlna_Mmi_Destroy(BDlna_Mmi *mmi);

std::string BDlna_Mmi_GetUri(BDlna_Mmi *mmi);
/// The text of the DIDL-Lite element "item" that came with the address, if any.
std::string BDlna_Mmi_GetMetadata(BDlna_Mmi *mmi);
/// By the item's protocol info, else by its class, else by the ending of its address.
bool BDlna_Mmi_ItemIsImage(BDlna_Mmi *mmi);
BDlna_MediaState BDlna_Mmi_GetState(BDlna_Mmi *mmi);
/// Tells the controllers, and calls `stateChanged` on the calling thread.
int BDlna_Mmi_UpdateState(BDlna_Mmi *mmi, BDlna_MediaState state);
/// Updates the state to stopped, and tells that the medium can't be played.
int BDlna_Mmi_ReportFailure(BDlna_Mmi *mmi);

struct BDlna_DmrSettings {
    BUPnPDeviceInfo deviceInfo;
    BDlna_Mmi *mmi = nullptr;
    /// Whether DIAL clients find the device too.
    bool dial = false;
    /// What the renderer takes, separated by commas; empty for the kit's own list.
    std::string protocolInfo;
    /// Made for the descriptions, and deleted with all that it holds when the renderer starts and ends.
    std::string folder = "/tmp/renderer";
};

void BDlna_Dmr_GetDefaultSettings(BDlna_DmrSettings *settings);
/// On the network while the stack is started. Null unless that is initialised, and while there is one
/// already.
BDlna_DmrHandle BDlna_Dmr_Create(const BDlna_DmrSettings *settings);
/// Says goodbye to the network, for good.
int BDlna_Dmr_Stop(BDlna_DmrHandle dmr);
void BDlna_Dmr_Destroy(BDlna_DmrHandle dmr);
