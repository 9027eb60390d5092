#pragma once

#include "audioplayer.h"

#include <nexus/audioplayback.h>

namespace velmo {

/// Interface sounds through one of the chip's audio playbacks, held from start to stop.
class AudioPlayerNexus : public AudioPlayer {
public:
    ~AudioPlayerNexus() override;

    using AudioPlayer::start;
    bool start(SampleSettings settings) override;
    bool stop(bool immediately) override;
    bool flush() override;
    void setVolume(int volume) override;

private:
    void onNewAudioSample() override;
    static void onPlaybackDataReady(void *player, int);
    /// False when the playback is full and the sample not yet through.
    bool write(const QByteArray &data);
    void abandonUnlessSpaceComes();
    void dropOldestSample();
    void playOut();

    NEXUS_SimpleAudioPlaybackHandle m_playback = nullptr;
    size_t m_written = 0;    ///< Of the oldest sample in the queue.
    unsigned m_progress = 0; ///< Counts what ends a wait for space.
};

} // namespace velmo
