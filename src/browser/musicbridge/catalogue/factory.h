#pragma once

#include "object.h"

/// Turns the library's handles into wrappers, a new one each time, and releases them all at a logout.
/// One in a process, never destroyed; on the engine's thread.
class Factory {
public:
    using Made = opera::shared_ptr<Object>;

    static Factory *getInstance();

    void setLibWrapper(opera::shared_ptr<LibWrapper> library) { lib_wrapper = std::move(library); }
    /// Throws until the session has been created.
    sp_session *getSession() const;

    Made create(sp_album *album);
    Made create(sp_albumbrowse *browse);
    Made create(sp_artist *artist);
    Made create(sp_artistbrowse *browse);
    Made create(sp_image *image);
    /// The container that it was read from, if any, lives as long as the playlist.
    Made create(sp_playlist *playlist, opera::shared_ptr<jspp::interface> container = nullptr);
    Made create(sp_search *search);
    Made create(sp_toplistbrowse *browse);
    Made create(sp_track *track);
    Made create(sp_user *user);
    /// A container is not released at a logout.
    Made create(sp_playlistcontainer *container);

    void clearObjects();

private:
    Made track(Made wrapper);

    opera::shared_ptr<LibWrapper> lib_wrapper;
    std::vector<opera::weak_ptr<Object>> m_wrappers;
    size_t m_nextSweep = 0;
};

template <class Handle>
Factory::Made wrap(Handle *handle)
{
    return Factory::getInstance()->create(required(handle));
}

/// The wrapper of what a `_create` has answered, whose reference goes back to the library.
template <class Handle>
Factory::Made adopt(Handle *handle, void (*release)(Handle *))
{
    return wrap(Created<Handle>(handle, release).get());
}
