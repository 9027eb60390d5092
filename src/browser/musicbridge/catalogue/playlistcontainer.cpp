/*
 * Gives pages the list of a user's playlists and folders, addressed by position, and raises events
 * when it changes. Playlists are handed out as wrappers that can hold on to this container, and
 * are added by way of a link. Callbacks are registered in the constructor and removed at release,
 * before the handle is given back.
 */
#include "playlistcontainer.h"

#include "methods.h"
#include "playlist.h"

namespace {

void playlist(Playlistcontainer &self, jspp::function_context &call)
{
    sp_playlist *const found = required(sp_playlistcontainer_playlist(self.handle(), call.integer(0)));
    // Goes to the factory directly and not through wrap, in order to pass this wrapper along as
    // the playlist's container.
    call.return_interface(Factory::getInstance()->create(found, self.shared_from_this()));
}

void playlistFolderName(Playlistcontainer &self, jspp::function_context &call)
{
    // Zeroed first, so that the page gets empty text if the library writes nothing. There is room
    // for 49 bytes and the terminator.
    char name[50] = {};
    sp_playlistcontainer_playlist_folder_name(self.handle(), call.integer(0), name, sizeof name);
    call.return_string(name);
}

void addPlaylist(Playlistcontainer &self, jspp::function_context &call)
{
    sp_playlist *const added = required(call.interface<Playlist>(0)->handle());
    // The library adds by link and not by handle, so one is made for the length of this call.
    const Created<sp_link> link(required(sp_link_create_from_playlist(added)), sp_link_release);
    sp_playlistcontainer_add_playlist(self.handle(), link.get());
}

const Method<Playlistcontainer> members[] = {
    {"playlist", "n", playlist},
    {"playlistType", "n", answers<sp_playlistcontainer_playlist_type>},
    {"numPlaylists", "", answers<sp_playlistcontainer_num_playlists>},
    {"playlistFolderName", "n", playlistFolderName},
    {"isLoaded", "", answers<sp_playlistcontainer_is_loaded>},
    {"playlistFolderId", "n", answers<sp_playlistcontainer_playlist_folder_id>},
    {"owner", "", answers<sp_playlistcontainer_owner>},
    {"addPlaylist", "-", addPlaylist},
    {"release", "", releaseDummy},
};

// The playlist is wrapped only once raiseOn has found the listener, and inside its try block. A
// move from 4 to 1 gives the event the container, the playlist, 4 and 1.
template <class... Positions>
void raiseWith(void *self, const char *event, sp_playlist *playlist, Positions... positions)
{
    raiseOn(self, event, [&](jspp::call_parameters &arguments) {
        arguments.add(wrap(playlist));
        (arguments.add(positions), ...);
    });
}

const sp_playlistcontainer_callbacks callbacks = {
    [](sp_playlistcontainer *, sp_playlist *playlist, int position, void *self) {
        raiseWith(self, "PlaylistAdded", playlist, position);
    },
    [](sp_playlistcontainer *, sp_playlist *playlist, int position, void *self) {
        raiseWith(self, "PlaylistRemoved", playlist, position);
    },
    [](sp_playlistcontainer *, sp_playlist *playlist, int from, int to, void *self) {
        raiseWith(self, "PlaylistMoved", playlist, from, to);
    },
    [](sp_playlistcontainer *, void *self) { raiseEvent(self, "ContainerLoaded"); },
};

constexpr const char *eventAttributes[] = {"onPlaylistAdded", "onContainerLoaded", "onPlaylistRemoved",
                                           nullptr};

} // namespace

Playlistcontainer::Playlistcontainer(sp_playlistcontainer *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), members)
{
    _event_attributes(eventAttributes);
    // This name is not among the event attributes above, so reading it gives null; the callback
    // for moves raises its event all the same.
    _attribute_get("onPlaylistMoved", [](jspp::result_context &result) { result.return_null(); });
    Object *const self = this;
    sp_playlistcontainer_add_callbacks(handle, &callbacks, self);
    listensUntilRelease([=] { sp_playlistcontainer_remove_callbacks(handle, &callbacks, self); });
}
