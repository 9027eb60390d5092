#include "factory.h"

#include "items.h"
#include "playlist.h"
#include "playlistcontainer.h"
#include "requests.h"
#include "spimage.h"

#include <utility>

Factory *Factory::getInstance()
{
    static Factory *const instance = new Factory;
    return instance;
}

sp_session *Factory::getSession() const
{
    if (!lib_wrapper)
        throw std::runtime_error("Spotify is not initialized");
    return lib_wrapper->spotify_session;
}

Factory::Made Factory::track(Made wrapper)
{
    if (m_wrappers.size() >= m_nextSweep) {
        m_wrappers.erase(std::remove_if(m_wrappers.begin(), m_wrappers.end(),
                                        [](const auto &entry) { return entry.expired(); }),
                         m_wrappers.end());
        m_nextSweep = 2 * m_wrappers.size() + 64;
    }
    m_wrappers.push_back(wrapper);
    return wrapper;
}

void Factory::clearObjects()
{
    for (const auto &entry : std::exchange(m_wrappers, {})) {
        if (const Made wrapper = entry.lock())
            wrapper->release();
    }
}

Factory::Made Factory::create(sp_playlist *playlist, opera::shared_ptr<jspp::interface> container)
{
    return track(std::make_shared<Playlist>(playlist, lib_wrapper, std::move(container)));
}

Factory::Made Factory::create(sp_playlistcontainer *container)
{
    return std::make_shared<Playlistcontainer>(container, lib_wrapper);
}

// clang-format off
Factory::Made Factory::create(sp_album *handle) { return track(std::make_shared<Album>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_albumbrowse *handle) { return track(std::make_shared<Albumbrowse>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_artist *handle) { return track(std::make_shared<Artist>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_artistbrowse *handle) { return track(std::make_shared<Artistbrowse>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_image *handle) { return track(std::make_shared<SpImage>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_search *handle) { return track(std::make_shared<Search>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_toplistbrowse *handle) { return track(std::make_shared<Toplistbrowse>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_track *handle) { return track(std::make_shared<Track>(handle, lib_wrapper)); }
Factory::Made Factory::create(sp_user *handle) { return track(std::make_shared<User>(handle, lib_wrapper)); }
// clang-format on
