#include "player.h"

#include "base/logger.h"

namespace AudioIntegration {

namespace {

class DummyPlayer : public Player {
public:
    DummyPlayer() { trace("DummyPlayer::DummyPlayer", "Creating audio player"); }
    ~DummyPlayer() override { trace("DummyPlayer::~DummyPlayer", "Destroying audio player"); }

    void playTrack(AudioTrack *) override { trace("DummyPlayer::playTrack", "Starting to play given track"); }
    void releaseTrack() override { trace("DummyPlayer::releaseTrack", "Releasing current track"); }
    void pause() override { trace("DummyPlayer::pause", "Pausing playback"); }
    void resume() override { trace("DummyPlayer::resume", "Resuming playback"); }
};

} // namespace

std::unique_ptr<Player> createAudioPlayer()
{
    return std::make_unique<DummyPlayer>();
}

} // namespace AudioIntegration
