#pragma once

#include "engine/webkit.h"
#include "media/player.h"

#include <list>

namespace velmo::web {

/// What all media elements share: the video backend, which is loaded when the first one needs it, the chip's
/// one pair of decoders, and room for what is loaded. Owned by the engine, on its thread.
class Stage {
public:
    Stage(std::string backendPath, const WebKit &webKit);
    ~Stage();

    bool canPlay(const std::string &type, const std::vector<const char *> &codecs);

    /// Null without a backend. It waits for its turn to load, unless it is wanted at once. `evict` must
    /// destroy the player.
    std::unique_ptr<Player> open(const std::string &url, bool isAudio, bool isWanted,
                                 Player::Listener listener, std::function<void()> evict);
    /// Another page opens, which may find them changed.
    void forgetFiles() { m_files.clear(); }
    /// Takes the decoders from any other, if it needs them.
    bool play(Player &player);
    /// Once a player has loaded: evicts those that have rested longest, if there are too many, and lets
    /// others load.
    void tidyLater();
    /// It is about to be destroyed.
    void leave(const Player &player);

private:
    struct Guest {
        Player *player;
        std::function<void()> evict;
    };

    /// False when there is no backend.
    bool load();
    void beginUnless(Player &player, int tooMany);
    template <typename Predicate>
    void evictIf(Predicate predicate);

    const std::string m_path;
    const WebKit &m_webKit;
    bool m_triedToLoad = false;
    VideoBackend m_backend = {};
    decltype(&VideoCanPlayType) m_canPlayType = nullptr;
    decltype(&VideoShutdown) m_shutDown = nullptr;
    Owned<SoupSession> m_session;
    SmallFiles m_files;
    /// The one that was opened or played last at the end.
    std::list<Guest> m_guests;
    Source m_tidying;
};

} // namespace velmo::web
