#pragma once

#include <memory>

namespace velmo {

class AudioPlayer;

struct AudioPlayerFactory {
    /// A stopped player with the box's sound output.
    static std::unique_ptr<AudioPlayer> createAudioPlayer();
};

} // namespace velmo
