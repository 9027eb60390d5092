/*
 * Chooses the feed for an input: the parser band for live TV and for whatever is not a
 * PlayerInputNexus, otherwise a playpump if the input uses one, and a playback for the rest.
 */
#include "nexusfeed.h"

#include "parserbandfeed.h"
#include "playbackfeed.h"
#include "playpumpfeed.h"
#include "video/inputs/playerinputnexus.h"

#include <basekit/logger.h>

namespace velmo {

std::unique_ptr<NexusFeed> NexusFeed::create(PlayerInput &input, NexusDecoders &decoders)
{
    auto *container = qobject_cast<PlayerInputNexus *>(&input);
    const bool usePlaypump = container && container->isUsingPlaypump();
    logInfo() << "Nexus loop: Playpump" << usePlaypump;
    // Tested first, so live TV gets the parser band even if its input reports a playpump.
    if (!container || input.kind() == PlayerInput::Kind::LiveTv)
        return std::make_unique<ParserBandFeed>(input, decoders);
    if (usePlaypump)
        return std::make_unique<PlaypumpFeed>(*container, decoders);
    return std::make_unique<PlaybackFeed>(*container, decoders);
}

} // namespace velmo
