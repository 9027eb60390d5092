#pragma once

#include "engine/webkit.h"
#include "media/player.h"

namespace velmo::web {

/// What all media elements share: the video backend, which is loaded when the first one needs it, and the
/// right to the decoders, which one holds at a time. Owned by the engine, on its thread.
class Stage {
public:
    class Holder {
    public:
        /// Another takes the stage: destroy the player.
        virtual void evict() = 0;

    protected:
        ~Holder() = default;
    };

    Stage(std::string backendPath, const WebKit &webKit);
    ~Stage();

    bool canPlay(const std::string &type, const std::vector<const char *> &codecs);

    bool isTaken() const { return m_holder; }
    /// Null without a backend.
    std::unique_ptr<Player> take(Holder &holder, const std::string &url, bool isAudio,
                                 Player::Listener listener);
    void leave(const Holder &holder);

private:
    /// False when there is no backend.
    bool load();

    const std::string m_path;
    const WebKit &m_webKit;
    bool m_triedToLoad = false;
    VideoBackend m_backend = {};
    decltype(&VideoCanPlayType) m_canPlayType = nullptr;
    decltype(&VideoShutdown) m_shutDown = nullptr;
    Owned<SoupSession> m_session;
    Holder *m_holder = nullptr;
};

} // namespace velmo::web
