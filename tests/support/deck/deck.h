#pragma once

#include "media.h"

#include <bmedia/probe.h>
#include <nexus/playback.h>

#include <atomic>

namespace velmo::test {

/// For a test that hosts the board itself: offers the decoders and both PCM playbacks.
void offerDecoders(NEXUS_VideoWindowHandle window);

/// The least that plays a file on the chip, in the order of calls that a player keeps: for the tests and
/// benchmarks of the decoders. It acquires both decoders, and needs a running board.
class Deck {
public:
    struct Track {
        unsigned pid = 0;
        int codec = 0;
    };

    Deck();
    Deck(const Deck &) = delete;
    ~Deck();

    /// Probes the file and plays its first tracks; false when the probe fails.
    [[nodiscard]] bool play(const QString &path);
    /// The same with a reader of the caller's, whose tracks are those of the file.
    [[nodiscard]] bool play(const QString &path, bfile_io_read *reader);

    void startDecoders();
    void stopDecoders();
    void changeAudioTrack(size_t index);
    void seek(int milliseconds) { EXPECT_EQ(NEXUS_Playback_Seek(playback, milliseconds), NEXUS_SUCCESS); }
    void pause() { EXPECT_EQ(NEXUS_Playback_Pause(playback), NEXUS_SUCCESS); }
    void resume() { EXPECT_EQ(NEXUS_Playback_Play(playback), NEXUS_SUCCESS); }

    NEXUS_VideoDecoderStatus videoStatus() const;
    NEXUS_AudioDecoderStatus audioStatus() const;
    /// The playback's, in milliseconds.
    int position() const;
    /// Until the leading decoder reports a time stamp; answers it as a position, or -1 when none comes.
    int waitForPts() const;
    [[nodiscard]] bool waitForEnd() const;

    const NEXUS_SimpleVideoDecoderHandle video;
    const NEXUS_SimpleAudioDecoderHandle audio;
    const NEXUS_StcChannelHandle stc;
    const NEXUS_PlaypumpHandle playpump;
    const NEXUS_PlaybackHandle playback;
    /// For a source other than the playback, set these before startDecoders().
    Track videoTrack, audioTrack;
    NEXUS_PidChannelHandle videoChannel = nullptr;
    NEXUS_PidChannelHandle audioChannel = nullptr;
    std::atomic<int> ends = 0;

private:
    bool probe(const QString &path);
    bool start();

    std::vector<Track> m_audioTracks;
    NEXUS_FilePlay m_ownFile;
    NEXUS_FilePlayHandle m_file = nullptr;
};

} // namespace velmo::test
