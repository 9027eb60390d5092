/*
 * Gives pages a playlist to read and change, and tells them when it changes. A page's call goes
 * through the members table to a library function on the wrapper's handle. In the other direction
 * the library calls an entry of the callbacks table, which raises an event on the wrapper that was
 * registered as user data. The constructor registers these callbacks and hands the base a function
 * that removes them, which the release runs while the handle is still held.
 */
#include "playlist.h"

#include "items.h"
#include "methods.h"

namespace {

void create(jspp::function_context &call)
{
    // Held by name so that the link lasts until the playlist has been created from it, and is
    // released on return or on a throw.
    const Created<sp_link> link = linkOf(call);
    call.return_interface(
        adopt(sp_playlist_create(Factory::getInstance()->getSession(), link.get()), sp_playlist_release));
}

void getImage(Playlist &self, jspp::function_context &call)
{
    uint8_t id[SP_IMAGE_ID_SIZE];
    // When the library answers false it has no picture to give and id is not filled in, so it must
    // not be encoded; the page gets empty text.
    call.return_string(sp_playlist_get_image(self.handle(), id) ? imageIdText(id) : "");
}

void subscribers(Playlist &self, jspp::function_context &call)
{
    // The record is the library's allocation. The holder frees it on leaving, also when making the
    // array throws.
    const Created<sp_subscribers> record(required(sp_playlist_subscribers(self.handle())),
                                         sp_playlist_subscribers_free);
    call.return_interface(std::make_shared<string_array>(record->subscribers, record->count));
}

void addTracks(Playlist &self, jspp::function_context &call)
{
    const auto added = call.interface<Track>(0);
    const int position = call.integer(1);
    // The handle is null when the page passes the Track class object instead of a track, which
    // ends the call here. The local "added" keeps the wrapper, and with it the handle, until the
    // library has been called.
    sp_track *const track = required(added->handle());
    sp_playlist_add_tracks(self.handle(), &track, 1, position, self.getSession());
}

void placeholderUri(Playlist &self, jspp::function_context &call)
{
    sp_track *const track = required(sp_playlist_track(self.handle(), call.integer(0)));
    const Created<sp_link> link(required(sp_link_create_from_track(track, 0)), sp_link_release);
    char text[100];
    // The library returns the full length even when it had to cut the text. A link of 99
    // characters fits with its terminator; one of 100 would be cut, so the page gets empty text
    // and not a broken link.
    call.return_string(sp_link_as_string(link.get(), text, sizeof text) < int(sizeof text) ? text : "");
}

// Wrappers keep references to these rows and search them by name at each lookup, so the table has
// to last as long as any wrapper. The order of the rows does not matter as long as names are
// unique.
const Method<Playlist> members[] = {
    {"isInRam", "", answers<sp_playlist_is_in_ram>},
    {"getImage", "", getImage},
    {"trackCreateTime", "n", answers<sp_playlist_track_create_time>},
    {"hasPendingChanges", "", answers<sp_playlist_has_pending_changes>},
    {"track", "n", answers<sp_playlist_track>},
    {"numSubscribers", "", answers<sp_playlist_num_subscribers>},
    {"updateSubscribers", "", performs<sp_playlist_update_subscribers>},
    {"getDescription", "", answers<sp_playlist_get_description>},
    {"trackSeen", "n", answers<sp_playlist_track_seen>},
    {"numTracks", "", answers<sp_playlist_num_tracks>},
    {"setAutolinkTracks", "b", performs<sp_playlist_set_autolink_tracks>},
    {"trackCreator", "n", answers<sp_playlist_track_creator>},
    {"subscribers", "", subscribers},
    {"setInRam", "b", performs<sp_playlist_set_in_ram>},
    {"owner", "", answers<sp_playlist_owner>},
    {"trackSetSeen", "nb", performs<sp_playlist_track_set_seen>},
    {"isLoaded", "", answers<sp_playlist_is_loaded>},
    {"isCollaborative", "", answers<sp_playlist_is_collaborative>},
    {"trackMessage", "n", answers<sp_playlist_track_message>},
    {"name", "", answers<sp_playlist_name>},
    {"addTracks", "", addTracks},
    {"placeholderUri", "", placeholderUri},
    {"release", "", releaseDummy},
};

void tracks_added(sp_playlist *, sp_track *const *tracks, int count, int position, void *self)
{
    raiseOn(self, "TracksAddedEvent", [&](jspp::call_parameters &arguments) {
        const auto added = std::make_shared<Playlist::track_array>();
        // Wrapping happens inside the function given to raiseOn, so no wrappers are made for a
        // playlist that has stopped listening, and a failure is caught there. Two tracks added at
        // position 5 give the event the playlist, an array of two tracks, and 5.
        std::transform(tracks, tracks + count, std::back_inserter(added->elements), wrap<sp_track>);
        arguments.add(added);
        arguments.add(position);
    });
}

void track_created_changed(sp_playlist *, int position, sp_user *user, int time, void *self)
{
    raiseOn(self, "TrackCreatedChanged", [&](jspp::call_parameters &arguments) {
        // The user can be missing; the page then gets null in the first place after the playlist,
        // so the position and time keep their places.
        arguments.add(user ? wrap(user) : nullptr);
        arguments.add(position);
        arguments.add(time);
    });
}

auto numbers(const int *positions, int count)
{
    return std::make_shared<jspp::number_array>(positions, count);
}

// The order is that of the library's struct. Several entries have the same parameters, such as
// those for renaming and for new metadata, so swapping them would still compile and raise the
// wrong event. The table's address is also what identifies the registration when it is removed, so
// it has to stay the same for the whole life of a wrapper.
const sp_playlist_callbacks callbacks = {
    tracks_added,
    [](sp_playlist *, const int *positions, int count, void *self) {
        raiseEvent(self, "TracksRemoved", numbers(positions, count));
    },
    [](sp_playlist *, const int *positions, int count, int to, void *self) {
        raiseEvent(self, "TracksMoved", numbers(positions, count), to);
    },
    [](sp_playlist *, void *self) { raiseEvent(self, "PlaylistRenamed"); },
    [](sp_playlist *, void *self) { raiseEvent(self, "PlaylistStateChanged"); },
    [](sp_playlist *, bool done, void *self) { raiseEvent(self, "PlaylistUpdateInProgress", done); },
    [](sp_playlist *, void *self) { raiseEvent(self, "PlaylistMetadataUpdated"); },
    track_created_changed,
    [](sp_playlist *, int position, bool seen, void *self) {
        raiseEvent(self, "TrackSeenChanged", position, seen);
    },
    [](sp_playlist *, const char *text, void *self) { raiseEvent(self, "DescriptionChanged", text); },
    [](sp_playlist *, const uint8_t *id, void *self) { raiseEvent(self, "ImageChanged", imageIdText(id)); },
    [](sp_playlist *, int position, const char *text, void *self) {
        raiseEvent(self, "TrackMessageChanged", position, text);
    },
    [](sp_playlist *, void *self) { raiseEvent(self, "SubscribersChanged"); },
};

// The null marks the end of the list and has to stay last.
constexpr const char *eventAttributes[] = {
    "onSubscribersChanged",
    "onPlaylistRenamed",
    "onPlaylistUpdateInProgress",
    "onTracksMoved",
    "onDescriptionChanged",
    "onTrackCreatedChanged",
    "onTracksRemoved",
    "onPlaylistStateChanged",
    "onTrackSeenChanged",
    "onTracksAdded",
    "onPlaylistMetadataUpdated",
    "onImageChanged",
    "onTrackMessageChanged",
    nullptr,
};

} // namespace

Playlist::Playlist() : Wrapper(create) {}

Playlist::Playlist(sp_playlist *handle, opera::shared_ptr<LibWrapper> library,
                   opera::shared_ptr<jspp::interface> container)
    : Wrapper(handle, std::move(library), members), m_container(std::move(container))
{
    _event_attributes(eventAttributes);
    // raiseOn casts the user data back to Object and looks that address up in the set. A Playlist
    // pointer turned straight into void * need not be the same address.
    Object *const self = this;
    sp_playlist_add_callbacks(handle, &callbacks, self);
    // Removing takes the same three values as adding, so they are captured by value.
    listensUntilRelease([=] { sp_playlist_remove_callbacks(handle, &callbacks, self); });
}
