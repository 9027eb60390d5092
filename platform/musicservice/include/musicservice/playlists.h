#pragma once

/// Playlists, and the containers in which users keep them. See api.h for the rules.
/// A change shows at once; its callbacks follow, and each position in them counts after the one before.

#include <musicservice/types.h>

struct sp_playlist_callbacks {
    void (*tracks_added)(sp_playlist *, sp_track *const *tracks, int count, int position, void *);
    void (*tracks_removed)(sp_playlist *, const int *positions, int count, void *);
    void (*tracks_moved)(sp_playlist *, const int *positions, int count, int newPosition, void *);
    void (*playlist_renamed)(sp_playlist *, void *);
    void (*playlist_state_changed)(sp_playlist *, void *);
    void (*playlist_update_in_progress)(sp_playlist *, bool done, void *);
    void (*playlist_metadata_updated)(sp_playlist *, void *);
    void (*track_created_changed)(sp_playlist *, int position, sp_user *, int time, void *);
    void (*track_seen_changed)(sp_playlist *, int position, bool seen, void *);
    void (*description_changed)(sp_playlist *, const char *, void *);
    void (*image_changed)(sp_playlist *, const uint8_t *id, void *);
    void (*track_message_changed)(sp_playlist *, int position, const char *, void *);
    void (*subscribers_changed)(sp_playlist *, void *);
};

struct sp_playlistcontainer_callbacks {
    void (*playlist_added)(sp_playlistcontainer *, sp_playlist *, int position, void *);
    void (*playlist_removed)(sp_playlistcontainer *, sp_playlist *, int position, void *);
    void (*playlist_moved)(sp_playlistcontainer *, sp_playlist *, int position, int newPosition, void *);
    void (*container_loaded)(sp_playlistcontainer *, void *);
};

struct sp_subscribers {
    unsigned count;
    char **subscribers;
};

extern "C" {

/// These are null unless somebody is logged in.
sp_playlist *sp_playlist_create(sp_session *session, sp_link *link);
sp_playlist *sp_session_inbox_create(sp_session *session);
sp_playlist *sp_session_starred_create(sp_session *session);
sp_playlist *sp_session_starred_for_user_create(sp_session *session, const char *userName);
sp_playlistcontainer *sp_session_playlistcontainer(sp_session *session);
sp_playlistcontainer *sp_session_publishedcontainer_for_user_create(sp_session *session,
                                                                    const char *userName);

void sp_playlist_add_ref(sp_playlist *playlist);
void sp_playlist_release(sp_playlist *playlist);
/// The record must last until it is removed.
void sp_playlist_add_callbacks(sp_playlist *playlist, const sp_playlist_callbacks *callbacks, void *userdata);
void sp_playlist_remove_callbacks(sp_playlist *playlist, const sp_playlist_callbacks *callbacks,
                                  void *userdata);
bool sp_playlist_is_loaded(sp_playlist *playlist);
bool sp_playlist_is_collaborative(sp_playlist *playlist);
bool sp_playlist_has_pending_changes(sp_playlist *playlist);
const char *sp_playlist_name(sp_playlist *playlist);
/// Null when it has none.
const char *sp_playlist_get_description(sp_playlist *playlist);
bool sp_playlist_get_image(sp_playlist *playlist, uint8_t *id);
sp_user *sp_playlist_owner(sp_playlist *playlist);
bool sp_playlist_is_in_ram(sp_session *session, sp_playlist *playlist);
sp_error sp_playlist_set_in_ram(sp_session *session, sp_playlist *playlist, bool inRam);
sp_error sp_playlist_set_autolink_tracks(sp_playlist *playlist, bool link);

int sp_playlist_num_tracks(sp_playlist *playlist);
sp_track *sp_playlist_track(sp_playlist *playlist, int index);
sp_user *sp_playlist_track_creator(sp_playlist *playlist, int index);
int sp_playlist_track_create_time(sp_playlist *playlist, int index);
const char *sp_playlist_track_message(sp_playlist *playlist, int index);
bool sp_playlist_track_seen(sp_playlist *playlist, int index);
sp_error sp_playlist_track_set_seen(sp_playlist *playlist, int index, bool seen);
sp_error sp_playlist_add_tracks(sp_playlist *playlist, sp_track *const *tracks, int count, int position,
                                sp_session *session);

unsigned sp_playlist_num_subscribers(sp_playlist *playlist);
sp_error sp_playlist_update_subscribers(sp_session *session, sp_playlist *playlist);
sp_subscribers *sp_playlist_subscribers(sp_playlist *playlist);
void sp_playlist_subscribers_free(sp_subscribers *subscribers);

void sp_playlistcontainer_add_ref(sp_playlistcontainer *container);
void sp_playlistcontainer_release(sp_playlistcontainer *container);
void sp_playlistcontainer_add_callbacks(sp_playlistcontainer *container,
                                        const sp_playlistcontainer_callbacks *callbacks, void *userdata);
void sp_playlistcontainer_remove_callbacks(sp_playlistcontainer *container,
                                           const sp_playlistcontainer_callbacks *callbacks, void *userdata);
bool sp_playlistcontainer_is_loaded(sp_playlistcontainer *container);
sp_user *sp_playlistcontainer_owner(sp_playlistcontainer *container);
int sp_playlistcontainer_num_playlists(sp_playlistcontainer *container);
/// The start and the end of a folder are empty playlists.
sp_playlist *sp_playlistcontainer_playlist(sp_playlistcontainer *container, int index);
sp_playlist_type sp_playlistcontainer_playlist_type(sp_playlistcontainer *container, int index);
sp_error sp_playlistcontainer_playlist_folder_name(sp_playlistcontainer *container, int index, char *buffer,
                                                   int size);
uint64_t sp_playlistcontainer_playlist_folder_id(sp_playlistcontainer *container, int index);
/// Null when it is there already, or the container is somebody else's.
sp_playlist *sp_playlistcontainer_add_playlist(sp_playlistcontainer *container, sp_link *link);
}
