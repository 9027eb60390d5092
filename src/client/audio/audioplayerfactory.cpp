/*
 * Ties callers, who see only AudioPlayer, to the NEXUS implementation.
 */
#include "audioplayerfactory.h"

#include "audioplayernexus.h"

namespace velmo {

std::unique_ptr<AudioPlayer> AudioPlayerFactory::createAudioPlayer()
{
    return std::make_unique<AudioPlayerNexus>();
}

} // namespace velmo
