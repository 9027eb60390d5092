#pragma once

#include <memory>

namespace AudioIntegration {

class AudioTrack;

/// Is told what the session does with its tracks. The sound doesn't pass through it.
class Player {
public:
    virtual ~Player() = default;
    virtual void playTrack(AudioTrack *) {}
    virtual void releaseTrack() {}
    virtual double getPosition() { return 0; }
    virtual void pause() {}
    virtual void resume() {}
    virtual void handleEventQueue() {}
};

/// One that only logs.
std::unique_ptr<Player> createAudioPlayer();

} // namespace AudioIntegration
