#include "audioplayerfactory.h"

#include "audioplayer.h"

namespace velmo {

std::unique_ptr<AudioPlayer> AudioPlayerFactory::createAudioPlayer()
{
    struct Silent : AudioPlayer {
        ~Silent() override { endThread(); }
        void onNewAudioSample() override { flush(); }
    };
    return std::make_unique<Silent>();
}

} // namespace velmo
