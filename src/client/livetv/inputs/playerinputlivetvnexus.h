#pragma once

#include "livetv/tuner/transponder.h"
#include "video/inputs/playerinput.h"

namespace velmo {

/// The input for "livetv://". It moves no bytes: it names the tuner on whose parser band the player opens its
/// PID channels, and lists the streams of the playing programme as tracks.
class PlayerInputLiveTVNexus : public PlayerInput {
public:
    PlayerInputLiveTVNexus();

    /// Succeeds without tracks too; they come when the tuner has read the programme's map.
    MediaOpenResult::OpenResult open(MediaItem &item) override;
    void stop(bool cancel) override;
    void close() override {}

    int getInputId() const override { return m_inputId; }
    int getParseband() const override;
    QString getStatusString() override;

private:
    void onInputIdChanged(int id);
    void onPlayingProgramChanged(int tuner, uint program);
    void updateTracks(uint program);

    int m_inputId = -1;
};

/// The NEXUS_VideoCodec or NEXUS_AudioCodec for a programme map's stream type; 0 for what live TV can't play.
int PSIVideoToNexus(int streamType);
int PSIAudioToNexus(int streamType);

/// The programmes that a tuner has found; when there are none, the log says why.
std::vector<Service> servicesOfTuner(int id);
MediaTracks tracksOf(const Service &service);

} // namespace velmo
