#pragma once

#include "object.h"

/// A user's playlists and folders, in order, with events for their changes. It has no class object.
class Playlistcontainer
    : public Wrapper<sp_playlistcontainer, sp_playlistcontainer_add_ref, sp_playlistcontainer_release> {
public:
    Playlistcontainer(sp_playlistcontainer *handle, opera::shared_ptr<LibWrapper> library);
};
