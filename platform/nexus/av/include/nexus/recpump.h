#pragma once

/// A record pump gathers the transport packets of several PID channels, in the order of their arrival.

#include <nexus/pidchannel.h>

using NEXUS_RecpumpHandle = struct NEXUS_Recpump *;

struct NEXUS_RecpumpOpenSettings {
    struct {
        size_t bufferSize = 188 * 8192;
        size_t atomSize = 188;
        /// The data-ready callback comes while at least so many bytes wait.
        size_t dataReadyThreshold = 188 * 256;
    } data;
    /// A PC makes no index.
    struct {
        size_t bufferSize = 48 * 1024;
    } index;
};

struct NEXUS_RecpumpSettings {
    struct {
        NEXUS_CallbackDesc dataReady;
        /// Packets found the buffer full and are lost.
        NEXUS_CallbackDesc overflow;
    } data;
};

struct NEXUS_RecpumpAddPidChannelSettings;

void NEXUS_Recpump_GetDefaultOpenSettings(NEXUS_RecpumpOpenSettings *settings);
NEXUS_RecpumpHandle NEXUS_Recpump_Open(unsigned index, const NEXUS_RecpumpOpenSettings *settings);
void NEXUS_Recpump_Close(NEXUS_RecpumpHandle recpump);

void NEXUS_Recpump_GetSettings(NEXUS_RecpumpHandle recpump, NEXUS_RecpumpSettings *settings);
NEXUS_Error NEXUS_Recpump_SetSettings(NEXUS_RecpumpHandle recpump, const NEXUS_RecpumpSettings *settings);

/// Started or not. The settings are null.
NEXUS_Error NEXUS_Recpump_AddPidChannel(NEXUS_RecpumpHandle recpump, NEXUS_PidChannelHandle channel,
                                        const NEXUS_RecpumpAddPidChannelSettings *settings);
NEXUS_Error NEXUS_Recpump_RemovePidChannel(NEXUS_RecpumpHandle recpump, NEXUS_PidChannelHandle channel);
void NEXUS_Recpump_RemoveAllPidChannels(NEXUS_RecpumpHandle recpump);

NEXUS_Error NEXUS_Recpump_Start(NEXUS_RecpumpHandle recpump);
/// Empties the buffer.
void NEXUS_Recpump_Stop(NEXUS_RecpumpHandle recpump);

/// All that waits; the size is 0 when nothing does. The bytes stay in place until the next call of
/// NEXUS_Recpump_GetDataBuffer, NEXUS_Recpump_Stop or NEXUS_Recpump_Close.
NEXUS_Error NEXUS_Recpump_GetDataBuffer(NEXUS_RecpumpHandle recpump, const void **data, size_t *size);
/// Gives back the first bytes of those.
NEXUS_Error NEXUS_Recpump_DataReadComplete(NEXUS_RecpumpHandle recpump, size_t size);
