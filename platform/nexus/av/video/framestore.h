#pragma once

#include "core/memorypool.h"
#include "pipeline/libav.h"

#include <map>

namespace velmo::nexus {

/// Frames in memory that the board can read, so that a picture is never copied on its way from the codec to
/// the screen. For any thread; it must outlast its frames.
class FrameStore {
public:
    /// Has a codec that is not yet open decode into the store, as far as it can.
    void supply(AVCodecContext &codec);
    /// An empty frame in YUV 4:2:0 with all else that is known of the model; null when there is no room.
    AvFrame makeLike(const AVFrame &model, int width, int height);
    /// Null unless the frame is the store's, and the board can show it as it is.
    const SharedMemory *memoryOf(const AVFrame &frame) const;

private:
    static int getBuffer(AVCodecContext *codec, AVFrame *frame, int flags);
    static void release(void *store, uint8_t *data);
    bool allocate(AVFrame &frame, int width, int height);

    MemoryPool m_memory;
    mutable std::mutex m_mutex;
    /// What frames use, by where it begins.
    std::map<const uint8_t *, std::shared_ptr<SharedMemory>> m_inUse;
};

} // namespace velmo::nexus
