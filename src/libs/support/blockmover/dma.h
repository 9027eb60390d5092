#pragma once

#include <nexus/dma.h>

namespace velmo {

/// One copy. The caller owns it and keeps it valid until the copy is complete.
struct DmaJob {
    int size = 0;
    /// Wait for the copy; otherwise `callback`, which may be null, reports its end on a thread of the
    /// platform.
    bool blocking = true;
    void (*callback)(void *userData, int userParam) = nullptr;
    void *userData = nullptr;
    int userParam = 0;
    const void *source = nullptr;
    void *destination = nullptr;
};

/// Copies blocks of memory with the chip's DMA engine, whose channel it holds for as long as it lives.
class Dma {
public:
    Dma();
    virtual ~Dma();
    Dma(const Dma &) = delete;
    Dma &operator=(const Dma &) = delete;

    bool init();
    /// Returns after the copies that are under way have reported.
    void uninit();

    /// True when the copy was accepted and, for a blocking job, has succeeded.
    bool kick(DmaJob *job);

private:
    static void dmaJobComplete(void *context, int param);

    NEXUS_DmaHandle m_dmaHandle = nullptr;
};

} // namespace velmo
