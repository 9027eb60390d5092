#include "spotify.h"

#include "catalogue/items.h"
#include "catalogue/playlist.h"
#include "catalogue/requests.h"
#include "catalogue/spimage.h"
#include "enumerations.h"
#include "session/session.h"
#include "session/sessionconfig.h"

Spotify::Spotify()
{
    trace("Spotify::Spotify", "Initializing the Spotify object");
    const auto plugin = std::make_shared<SpotifyPlugin>();
    m_session = std::make_shared<Session>(plugin);

    _enum("SPOTIFY_API_VERSION", SPOTIFY_API_VERSION);
    _enum("SPOTIFY_JS_API_VERSION", "12.4");
    offer("Session", m_session);
    offer("SessionConfig", std::make_shared<SessionConfig>());
    offer("SpotifyPlugin", plugin);
    offer("Search", std::make_shared<Search>());
    offer("Albumbrowse", std::make_shared<Albumbrowse>());
    offer("Artistbrowse", std::make_shared<Artistbrowse>());
    offer("Toplistbrowse", std::make_shared<Toplistbrowse>());
    offer("SpImage", std::make_shared<SpImage>());
    offer("Track", std::make_shared<Track>());
    offer("Album", std::make_shared<Album>());
    offer("Artist", std::make_shared<Artist>());
    offer("Playlist", std::make_shared<Playlist>());
    for (const auto &[name, enumeration] : makeEnumerations())
        offer(name, enumeration);
    _function(
        "errorMessage",
        [](jspp::function_context &call) { call.return_string(sp_error_message(sp_error(call.integer(0)))); },
        "");
}

Spotify::~Spotify()
{
    // A page that is still open when the process ends holds the session too.
    m_session->detach();
}

void Spotify::offer(const std::string &name, opera::shared_ptr<jspp::interface> member)
{
    _attribute_get(name, [member](jspp::result_context &result) { result.return_interface(member); });
}

void Spotify::nativeProcessing()
{
    m_session->nativeProcessing();
}

void Spotify::pause()
{
    m_session->pause();
}
