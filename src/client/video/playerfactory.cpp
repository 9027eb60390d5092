/*
 * Builds a new PlayerNexus on each call and hands its ownership to the caller.
 */
#include "playerfactory.h"

#include "playernexus.h"

#include <basekit/logger.h>

namespace velmo {

std::unique_ptr<MediaPlayer> PlayerFactory::createPlayer()
{
    logInfo() << "Creating Nexus Video Player...";
    return std::make_unique<PlayerNexus>();
}

} // namespace velmo
