#pragma once

#include "jspp/arrays.h"
#include "object.h"

/// A playlist, with events for its changes. Each wrapper of one playlist raises its own.
class Playlist : public Wrapper<sp_playlist, sp_playlist_add_ref, sp_playlist_release> {
public:
    using track_array = jspp::array<opera::shared_ptr<Object>>;

    Playlist();
    Playlist(sp_playlist *handle, opera::shared_ptr<LibWrapper> library,
             opera::shared_ptr<jspp::interface> container);

private:
    const opera::shared_ptr<jspp::interface> m_container;
};
