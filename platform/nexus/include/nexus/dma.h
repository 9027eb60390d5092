#pragma once

/// The engine that copies memory. Works without a board.

#include <nexus/types.h>

using NEXUS_DmaHandle = struct NEXUS_Dma *;
using NEXUS_DmaJobHandle = struct NEXUS_DmaJob *;

constexpr NEXUS_Error NEXUS_DMA_QUEUED = 0x01000001;

/// Both must be 0: bytes are copied as they are.
struct NEXUS_DmaSettings {
    unsigned endianMode = 0;
    unsigned swapMode = 0;
};

void NEXUS_Dma_GetDefaultSettings(NEXUS_DmaSettings *settings);
NEXUS_DmaHandle NEXUS_Dma_Open(unsigned index, const NEXUS_DmaSettings *settings);
/// Lets the queued jobs finish and report, then destroys the channel's jobs.
void NEXUS_Dma_Close(NEXUS_DmaHandle dma);

struct NEXUS_DmaJobSettings {
    /// The most blocks that one ProcessBlocks takes.
    unsigned numBlocks = 1;
    NEXUS_CallbackDesc completionCallback;
};

struct NEXUS_DmaJobBlockSettings {
    const void *source = nullptr;
    void *destination = nullptr;
    size_t blockSize = 0;
};

enum NEXUS_DmaJobState : int {
    NEXUS_DmaJobState_eComplete,
    NEXUS_DmaJobState_eInProgress,
    NEXUS_DmaJobState_eFailed
};

struct NEXUS_DmaJobStatus {
    NEXUS_DmaJobState currentState = NEXUS_DmaJobState_eFailed;
};

void NEXUS_DmaJob_GetDefaultSettings(NEXUS_DmaJobSettings *settings);
NEXUS_DmaJobHandle NEXUS_DmaJob_Create(NEXUS_DmaHandle dma, const NEXUS_DmaJobSettings *settings);
/// Also from the job's own callback. A queued copy is dropped, a running one ends first.
void NEXUS_DmaJob_Destroy(NEXUS_DmaJobHandle job);
void NEXUS_DmaJob_GetDefaultBlockSettings(NEXUS_DmaJobBlockSettings *settings);
/// A job without a callback is done on return (0). One with a callback is queued (NEXUS_DMA_QUEUED), and
/// its callback runs exactly once, on the channel's thread, maybe before this returns.
NEXUS_Error NEXUS_DmaJob_ProcessBlocks(NEXUS_DmaJobHandle job, const NEXUS_DmaJobBlockSettings *blocks,
                                       unsigned count);
NEXUS_Error NEXUS_DmaJob_GetStatus(NEXUS_DmaJobHandle job, NEXUS_DmaJobStatus *status);
