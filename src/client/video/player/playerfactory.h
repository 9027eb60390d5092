#pragma once

#include <memory>

namespace velmo {

class MediaPlayer;

struct PlayerFactory {
    /// The player for the box's decoders.
    static std::unique_ptr<MediaPlayer> createPlayer();
};

} // namespace velmo
