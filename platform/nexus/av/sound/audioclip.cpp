/*
 * Decodes one track of a file into a single array of stereo frames: the demuxer yields packets,
 * and the sound maker hands finished blocks back to the lambda, which appends them.
 */
#include <nexus/audioclip.h>

#include "sound/soundmaker.h"
#include "sources/demuxer.h"

using namespace velmo::nexus;

std::vector<NEXUS_AudioClipFrame> NEXUS_AudioClip_Decode(bfile_io_read *file, unsigned track, size_t most,
                                                         const std::function<bool()> &isCancelled)
{
    static_assert(NEXUS_AUDIO_CLIP_RATE == soundRate);
    std::vector<NEXUS_AudioClipFrame> clip;
    // The file names the codec; this only says that it is one for sound.
    SoundMaker maker(AV_CODEC_ID_MP3, [&](const SoundMaker::Block &block) {
        for (const SoundFrame &frame : block.frames)
            clip.push_back({frame.left, frame.right});
    });
    Demuxer demuxer(file, isCancelled);
    demuxer.seek({track}, Demuxer::firstTime);
    // The limit is checked between packets, and finish may add more, so the clip can end up longer
    // than it.
    while (clip.size() < most && !isCancelled()) {
        const std::optional<Packet> packet = demuxer.read();
        if (!packet)
            break;
        maker.decode(*packet);
    }
    maker.finish();
    return clip;
}
