#pragma once

/// Short sounds need none of the chip's decoders: the processor decodes them into memory.

#include <bmedia/bfile.h>

#include <cstdint>
#include <functional>
#include <vector>

/// Stereo at 48 kHz, as a simple audio playback takes it.
struct NEXUS_AudioClipFrame {
    int16_t left = 0;
    int16_t right = 0;
};

constexpr int NEXUS_AUDIO_CLIP_RATE = 48000;

/// Decodes a file's track on the caller's thread, for as long as it has fewer frames than `most` and isn't
/// cancelled. Empty when nothing of it can be decoded.
std::vector<NEXUS_AudioClipFrame> NEXUS_AudioClip_Decode(bfile_io_read *file, unsigned track, size_t most,
                                                         const std::function<bool()> &isCancelled);
