#include "dma.h"

#include <basekit/logger.h>
#include <nexus/bkni.h>

#include <memory>
#include <utility>

namespace velmo {

namespace {

/// Lives from a kick to the end of its copy.
struct DmaKickContext {
    ~DmaKickContext() { NEXUS_DmaJob_Destroy(handle); }

    const DmaJob *job = nullptr;
    NEXUS_DmaJobHandle handle = nullptr;
};

bool waitForCopy(NEXUS_DmaJobHandle handle)
{
    NEXUS_DmaJobStatus status;
    while (NEXUS_DmaJob_GetStatus(handle, &status) == NEXUS_SUCCESS) {
        if (status.currentState == NEXUS_DmaJobState_eComplete)
            return true;
        if (status.currentState != NEXUS_DmaJobState_eInProgress)
            break;
        BKNI_Sleep(1);
    }
    logError() << "dma copy failed";
    return false;
}

} // namespace

Dma::Dma()
{
    init();
}

Dma::~Dma()
{
    uninit();
}

bool Dma::init()
{
    if (m_dmaHandle)
        return true;
    NEXUS_DmaSettings settings;
    NEXUS_Dma_GetDefaultSettings(&settings);
    settings.endianMode = 0;
    settings.swapMode = 0;
    m_dmaHandle = NEXUS_Dma_Open(0, &settings);
    if (!m_dmaHandle)
        logAt(LOG_LEVEL_ERROR, "dma", 43) << "Unable to open DMA";
    return m_dmaHandle;
}

void Dma::uninit()
{
    if (m_dmaHandle)
        NEXUS_Dma_Close(std::exchange(m_dmaHandle, nullptr));
}

bool Dma::kick(DmaJob *job)
{
    if (!job->source || !job->destination) {
        logAt(LOG_LEVEL_ERROR, "dma", 69) << "invalid src/dest address";
        return false;
    }
    if (job->size < 0) {
        logError() << "invalid size" << job->size;
        return false;
    }

    const bool blocking = job->blocking;
    auto context = std::make_unique<DmaKickContext>();
    NEXUS_DmaJobSettings settings;
    NEXUS_DmaJob_GetDefaultSettings(&settings);
    settings.numBlocks = 1;
    if (!blocking)
        settings.completionCallback = {dmaJobComplete, context.get()};
    context->job = job;
    context->handle = m_dmaHandle ? NEXUS_DmaJob_Create(m_dmaHandle, &settings) : nullptr;
    if (!context->handle) {
        logError() << "failed to create dma job";
        return false;
    }

    NEXUS_DmaJobBlockSettings block;
    NEXUS_DmaJob_GetDefaultBlockSettings(&block);
    block.source = job->source;
    block.destination = job->destination;
    block.blockSize = job->size;
    const NEXUS_Error result = NEXUS_DmaJob_ProcessBlocks(context->handle, &block, 1);
    if (result != NEXUS_SUCCESS && result != NEXUS_DMA_QUEUED) {
        logAt(LOG_LEVEL_ERROR, "dma", 115) << "failed to kick dma, rc" << unsigned(result);
        return false;
    }
    if (blocking)
        return waitForCopy(context->handle);

    // The callback owns the context, and both it and the job may be gone already.
    std::ignore = context.release();
    return true;
}

void Dma::dmaJobComplete(void *context, int)
{
    const std::unique_ptr<DmaKickContext> kick(static_cast<DmaKickContext *>(context));
    if (kick->job->callback)
        kick->job->callback(kick->job->userData, kick->job->userParam);
}

} // namespace velmo
