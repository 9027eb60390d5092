#pragma once

#include "avhost/mixer.h"
#include "avhost/slots.h"
#include "avhost/speaker.h"
#include "board/console.h"
#include "core/observed.h"

namespace velmo::nexus {

class Board;

/// The board's side of audio and video: it lends the decoders out, and takes the pictures and the sound
/// that they make in the process of their holder. Owned by the board; any thread may use it.
class AvHost {
public:
    explicit AvHost(Board &board);

    Slots videoDecoders{1};
    Slots audioDecoders{1};
    Slots audioPlaybacks{2};

private:
    TvAnswer record(const Console::Words &words);

    Mixer m_mixer;
    std::unique_ptr<Speaker> m_speaker;
    Subscription m_muting;
};

} // namespace velmo::nexus
