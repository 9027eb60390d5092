#pragma once

/// Tracks, albums, artists and their pictures, and the requests that find them. See api.h for the rules.

#include <musicservice/types.h>

extern "C" {

/// "spotify:KIND:ID", where the kind is track, album, artist or playlist. Null for any other text.
sp_link *sp_link_create_from_string(const char *text);
sp_link *sp_link_create_from_track(sp_track *track, int milliseconds);
sp_link *sp_link_create_from_playlist(sp_playlist *playlist);
void sp_link_release(sp_link *link);
/// The text's whole length; the text is cut to the buffer.
int sp_link_as_string(sp_link *link, char *buffer, int size);
sp_track *sp_link_as_track(sp_link *link);
sp_album *sp_link_as_album(sp_link *link);
sp_artist *sp_link_as_artist(sp_link *link);

void sp_track_add_ref(sp_track *track);
void sp_track_release(sp_track *track);
bool sp_track_is_loaded(sp_track *track);
sp_error sp_track_error(sp_track *track);
const char *sp_track_name(sp_track *track);
sp_album *sp_track_album(sp_track *track);
int sp_track_num_artists(sp_track *track);
sp_artist *sp_track_artist(sp_track *track, int index);
int sp_track_disc(sp_track *track);
/// On its disc, from 1.
int sp_track_index(sp_track *track);
/// In milliseconds.
int sp_track_duration(sp_track *track);
int sp_track_popularity(sp_track *track);
/// A playlist names it, but the catalogue never had it.
bool sp_track_is_placeholder(sp_track *track);
bool sp_track_is_local(sp_session *session, sp_track *track);
sp_track_availability sp_track_get_availability(sp_session *session, sp_track *track);
bool sp_track_is_starred(sp_session *session, sp_track *track);
sp_error sp_track_set_starred(sp_session *session, sp_track *const *tracks, int count, bool star);

void sp_album_add_ref(sp_album *album);
void sp_album_release(sp_album *album);
bool sp_album_is_loaded(sp_album *album);
bool sp_album_is_available(sp_album *album);
const char *sp_album_name(sp_album *album);
sp_artist *sp_album_artist(sp_album *album);
sp_albumtype sp_album_type(sp_album *album);
int sp_album_year(sp_album *album);
/// An image's id, or null. All sizes are the same picture.
const uint8_t *sp_album_cover(sp_album *album, unsigned size);

void sp_artist_add_ref(sp_artist *artist);
void sp_artist_release(sp_artist *artist);
bool sp_artist_is_loaded(sp_artist *artist);
const char *sp_artist_name(sp_artist *artist);
const uint8_t *sp_artist_portrait(sp_artist *artist, unsigned size);

/// Null for an id that the library never gave out.
sp_image *sp_image_create(sp_session *session, const uint8_t *id);
void sp_image_add_ref(sp_image *image);
void sp_image_release(sp_image *image);
void sp_image_add_load_callback(sp_image *image, void (*loaded)(sp_image *, void *), void *userdata);
void sp_image_remove_load_callback(sp_image *image, void (*loaded)(sp_image *, void *), void *userdata);
bool sp_image_is_loaded(sp_image *image);
sp_error sp_image_error(sp_image *image);
sp_imageformat sp_image_format(sp_image *image);
const void *sp_image_data(sp_image *image, size_t *size);
const uint8_t *sp_image_image_id(sp_image *image);

// A request is null unless somebody is logged in. It completes exactly once, even when it has been released,
// and is empty until then.

sp_search *sp_search_create(sp_session *session, const char *query, int trackOffset, int trackCount,
                            int albumOffset, int albumCount, int artistOffset, int artistCount,
                            int playlistOffset, int playlistCount, unsigned type,
                            void (*completed)(sp_search *, void *), void *userdata);
void sp_search_add_ref(sp_search *search);
void sp_search_release(sp_search *search);
bool sp_search_is_loaded(sp_search *search);
sp_error sp_search_error(sp_search *search);
const char *sp_search_query(sp_search *search);
const char *sp_search_did_you_mean(sp_search *search);
int sp_search_total_tracks(sp_search *search);
int sp_search_num_tracks(sp_search *search);
sp_track *sp_search_track(sp_search *search, int index);
int sp_search_total_albums(sp_search *search);
int sp_search_num_albums(sp_search *search);
sp_album *sp_search_album(sp_search *search, int index);
int sp_search_total_artists(sp_search *search);
int sp_search_num_artists(sp_search *search);
sp_artist *sp_search_artist(sp_search *search, int index);
int sp_search_total_playlists(sp_search *search);
int sp_search_num_playlists(sp_search *search);
sp_playlist *sp_search_playlist(sp_search *search, int index);
const char *sp_search_playlist_name(sp_search *search, int index);
const char *sp_search_playlist_uri(sp_search *search, int index);
const char *sp_search_playlist_image_uri(sp_search *search, int index);

sp_albumbrowse *sp_albumbrowse_create(sp_session *session, sp_album *album,
                                      void (*completed)(sp_albumbrowse *, void *), void *userdata);
void sp_albumbrowse_add_ref(sp_albumbrowse *browse);
void sp_albumbrowse_release(sp_albumbrowse *browse);
bool sp_albumbrowse_is_loaded(sp_albumbrowse *browse);
sp_error sp_albumbrowse_error(sp_albumbrowse *browse);
sp_album *sp_albumbrowse_album(sp_albumbrowse *browse);
sp_artist *sp_albumbrowse_artist(sp_albumbrowse *browse);
int sp_albumbrowse_num_tracks(sp_albumbrowse *browse);
sp_track *sp_albumbrowse_track(sp_albumbrowse *browse, int index);
int sp_albumbrowse_num_copyrights(sp_albumbrowse *browse);
const char *sp_albumbrowse_copyright(sp_albumbrowse *browse, int index);

sp_artistbrowse *sp_artistbrowse_create(sp_session *session, sp_artist *artist, sp_artistbrowse_type type,
                                        void (*completed)(sp_artistbrowse *, void *), void *userdata);
void sp_artistbrowse_add_ref(sp_artistbrowse *browse);
void sp_artistbrowse_release(sp_artistbrowse *browse);
bool sp_artistbrowse_is_loaded(sp_artistbrowse *browse);
sp_error sp_artistbrowse_error(sp_artistbrowse *browse);
sp_artist *sp_artistbrowse_artist(sp_artistbrowse *browse);
int sp_artistbrowse_num_albums(sp_artistbrowse *browse);
sp_album *sp_artistbrowse_album(sp_artistbrowse *browse, int index);
int sp_artistbrowse_num_tophit_tracks(sp_artistbrowse *browse);
sp_track *sp_artistbrowse_tophit_track(sp_artistbrowse *browse, int index);

sp_toplistbrowse *sp_toplistbrowse_create(sp_session *session, sp_toplisttype type, sp_toplistregion region,
                                          const char *userName, void (*completed)(sp_toplistbrowse *, void *),
                                          void *userdata);
void sp_toplistbrowse_add_ref(sp_toplistbrowse *browse);
void sp_toplistbrowse_release(sp_toplistbrowse *browse);
bool sp_toplistbrowse_is_loaded(sp_toplistbrowse *browse);
sp_error sp_toplistbrowse_error(sp_toplistbrowse *browse);
int sp_toplistbrowse_num_artists(sp_toplistbrowse *browse);
sp_artist *sp_toplistbrowse_artist(sp_toplistbrowse *browse, int index);
int sp_toplistbrowse_num_albums(sp_toplistbrowse *browse);
sp_album *sp_toplistbrowse_album(sp_toplistbrowse *browse, int index);
int sp_toplistbrowse_num_tracks(sp_toplistbrowse *browse);
sp_track *sp_toplistbrowse_track(sp_toplistbrowse *browse, int index);
}
