#pragma once

#include "playerinput.h"

#include <functional>
#include <memory>

namespace velmo {

/// Chooses the input for an item by its address, content type and flags alone; nothing is opened.
struct PlayerInputFactory {
    /// None when no input can read the item.
    static PlayerInput::Kind inputKind(const MediaItem &item);
    /// Null when no input can read the item.
    static std::unique_ptr<PlayerInput> createPlayerInput(const MediaItem &item);

    using Maker = std::function<std::unique_ptr<PlayerInput>()>;
    /// Other rooms bring the inputs of their kind, before anything is played.
    static void registerInput(PlayerInput::Kind kind, Maker maker);
};

} // namespace velmo
