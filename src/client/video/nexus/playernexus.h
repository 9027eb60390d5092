#pragma once

#include "nexusdatapath.h"
#include "nexusdecoders.h"
#include "video/player/bufferingrule.h"
#include "video/player/mediaclock.h"
#include "video/player/mediaplayerbase.h"
#include "video/player/playerstatustext.h"

#include <QTimer>

#include <atomic>

namespace velmo {

/// The player that shows and sounds through the chip's decoders. All of it runs on the player's thread
/// (see MediaPlayerBase), except the playback's callback, which only queues a reaction.
///
/// playernexus.cpp opens and closes an item, playernexuscontrol.cpp steers it, playernexusmonitor.cpp
/// watches it.
class PlayerNexus : public MediaPlayerBase {
public:
    PlayerNexus();
    ~PlayerNexus() override;

private:
    struct Failure {
        MediaError::Error code;
        const char *message;
        MediaError::Cause cause = MediaError::UnknownCause;
    };
    static const Failure undecodable;

    void onMediaChanged(const MediaItem &item) override;
    std::optional<Failure> nexusOpen(MediaItem &item);
    std::optional<Failure> openChip();
    void beginPlaying(const MediaItem &item);
    void stopAndClose(bool endOfStream = false);
    void fail(const Failure &failure);
    void onEndOfStream();
    static void endOfStreamCallback(void *player, int);

    void onMediaStateChanged(MediaState::State state) override;
    void onPositionChanged(quint64 position) override;
    void onAudioTrackIdChanged() override;
    void onMutedChanged(bool muted) override;
    void onStopPlayback() override;
    void onResumePlayback() override;
    void onProgramChanged(uint program) override;
    void onInputIdChanged(int id) override;
    bool nexusOpenPIDChannels();
    void startDecoders();
    void nexusPlay();
    void nexusPause();

    void monitor();
    ChipStatus readChipStatus();
    /// Leaves out the tracks of which nothing decodes. False when it had to close the item or begin anew.
    bool checkDecoders(const ChipStatus &status);
    void updatePosition(const ChipStatus &status);
    /// It grows with a playlist.
    void updateLength();
    /// When a server turns out to know no ranges after all, a seek leads back to where it came from: then
    /// true.
    bool updateSeekable();
    void updateBufferingStatus(const ChipStatus &status);
    /// For live TV, which is looked at once a second.
    void watchForSilence(const ChipStatus &status);
    void updateInfo(const ChipStatus &status);

    NexusDecoders m_decoders;
    std::optional<NexusDataPath> m_path; ///< There while an item is open.
    QTimer m_monitorTimer;

    // Of the open item.
    bool m_suppressErrors = false;
    std::atomic<bool> m_playedOut{false};
    std::optional<quint64> m_pendingSeek;
    /// The position before a seek that is under way.
    quint64 m_played = 0;
    MediaClock m_clock;
    BufferingRule m_bufferingRule;
    uint64_t m_bytesDecoded = 0;
    int m_secondsInSilence = 0;
    PlayerStatusText m_statusText;
};

} // namespace velmo
