#pragma once

/// The handles and numbers of the music service's client library.

#include <cstddef>
#include <cstdint>

constexpr int SPOTIFY_API_VERSION = 12;
constexpr size_t SP_APPLICATION_KEY_SIZE = 321;
constexpr size_t SP_IMAGE_ID_SIZE = 20;

struct sp_album;
struct sp_albumbrowse;
struct sp_artist;
struct sp_artistbrowse;
struct sp_image;
struct sp_link;
struct sp_playlist;
struct sp_playlistcontainer;
struct sp_search;
struct sp_session;
struct sp_toplistbrowse;
struct sp_track;
struct sp_user;

/// Name, number and text of each error.
#define SP_ERRORS(X)                                                                                         \
    X(OK, 0, "No error")                                                                                     \
    X(BAD_API_VERSION, 1, "The library is of another version")                                               \
    X(API_INITIALIZATION_FAILED, 2, "The library could not start")                                           \
    X(TRACK_NOT_PLAYABLE, 3, "This track can't be played")                                                   \
    X(BAD_APPLICATION_KEY, 5, "The application key is not valid")                                            \
    X(BAD_USERNAME_OR_PASSWORD, 6, "Wrong name or password")                                                 \
    X(USER_BANNED, 7, "This account is closed")                                                              \
    X(UNABLE_TO_CONTACT_SERVER, 8, "The service can't be reached")                                           \
    X(CLIENT_TOO_OLD, 9, "This client is too old")                                                           \
    X(OTHER_PERMANENT, 10, "Something failed for good")                                                      \
    X(BAD_USER_AGENT, 11, "The user agent is not valid")                                                     \
    X(MISSING_CALLBACK, 12, "A callback is missing")                                                         \
    X(INVALID_INDATA, 13, "The input is not valid")                                                          \
    X(INDEX_OUT_OF_RANGE, 14, "The index is out of range")                                                   \
    X(USER_NEEDS_PREMIUM, 15, "This takes a paid account")                                                   \
    X(OTHER_TRANSIENT, 16, "Something failed; try again")                                                    \
    X(IS_LOADING, 17, "Still loading")                                                                       \
    X(NO_STREAM_AVAILABLE, 18, "There is no stream to play")                                                 \
    X(PERMISSION_DENIED, 19, "This is not permitted")                                                        \
    X(INBOX_IS_FULL, 20, "The inbox is full")                                                                \
    X(NO_CACHE, 21, "There is no cache")                                                                     \
    X(NO_SUCH_USER, 22, "There is no such user")                                                             \
    X(NO_CREDENTIALS, 23, "No login is remembered")                                                          \
    X(NETWORK_DISABLED, 24, "The network is switched off")                                                   \
    X(INVALID_DEVICE_ID, 25, "The device's id is not valid")                                                 \
    X(CANT_OPEN_TRACE_FILE, 26, "The trace file can't be opened")                                            \
    X(APPLICATION_BANNED, 27, "This application is barred")                                                  \
    X(HOST_NOT_FOUND, 28, "The host was not found")                                                          \
    X(TIMEOUT, 29, "No answer came in time")                                                                 \
    X(ACCESS_DENIED, 30, "Access was denied")                                                                \
    X(OFFLINE_TOO_MANY_TRACKS, 31, "Too many tracks are kept offline")                                       \
    X(OFFLINE_DISK_CACHE, 32, "The offline cache is full")                                                   \
    X(OFFLINE_EXPIRED, 33, "The offline tracks have expired")                                                \
    X(OFFLINE_NOT_ALLOWED, 34, "This account can't listen offline")                                          \
    X(OFFLINE_LICENSE_LOST, 35, "The offline licence is lost")                                               \
    X(OFFLINE_LICENSE_ERROR, 36, "The offline licence is not valid")

enum sp_error : int {
#define SP_ENUMERATOR(name, number, text) SP_ERROR_##name = number,
    SP_ERRORS(SP_ENUMERATOR)
#undef SP_ENUMERATOR
};

enum sp_connectionstate : int { SP_CONNECTION_STATE_LOGGED_OUT, SP_CONNECTION_STATE_LOGGED_IN };
enum sp_sampletype : int { SP_SAMPLETYPE_INT16_NATIVE_ENDIAN };
enum sp_signup_page : int {
    SP_SIGNUP_PAGE_NONE,
    SP_SIGNUP_PAGE_FACEBOOK_LOGIN,
    SP_SIGNUP_PAGE_ENTER_CREDENTIALS,
    SP_SIGNUP_PAGE_MERGING_ACCOUNTS,
    SP_SIGNUP_PAGE_SPOTIFY_LOGIN,
    SP_SIGNUP_PAGE_POST_TO_OPENGRAPH_OPTION,
    SP_SIGNUP_PAGE_DONE
};
enum sp_signup_feature : int {
    SP_SIGNUP_FEATURE_CONNECT_TO_FACEBOOK = 1,
    SP_SIGNUP_FEATURE_MERGE_ACCOUNT = 2,
    SP_SIGNUP_FEATURE_SHOW_LICENSES = 4,
    SP_SIGNUP_FEATURE_SHOW_POST_OG_OPTION = 8
};
enum sp_signup_action : int {
    SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK,
    SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK_COMPLETED,
    SP_SIGNUP_ACTION_LOGIN_WITH_SPOTIFY,
    SP_SIGNUP_ACTION_ACCEPT,
    SP_SIGNUP_ACTION_CANCEL_FACEBOOK_CONNECT,
    SP_SIGNUP_ACTION_MERGE_WITH_ACCOUNT,
    SP_SIGNUP_ACTION_GO_BACK,
    SP_SIGNUP_ACTION_CANCEL_SIGNUP,
    SP_SIGNUP_ACTION_ACCEPT_LICENSES
};
enum sp_playlist_type : int {
    SP_PLAYLIST_TYPE_PLAYLIST,
    SP_PLAYLIST_TYPE_START_FOLDER,
    SP_PLAYLIST_TYPE_END_FOLDER,
    SP_PLAYLIST_TYPE_PLACEHOLDER
};
enum sp_track_availability : int {
    SP_TRACK_AVAILABILITY_UNAVAILABLE,
    SP_TRACK_AVAILABILITY_AVAILABLE,
    SP_TRACK_AVAILABILITY_NOT_STREAMABLE,
    SP_TRACK_AVAILABILITY_BANNED_BY_ARTIST
};
enum sp_artistbrowse_type : int {
    SP_ARTISTBROWSE_FULL,
    SP_ARTISTBROWSE_NO_TRACKS,
    SP_ARTISTBROWSE_NO_ALBUMS
};
enum sp_albumtype : int {
    SP_ALBUMTYPE_ALBUM,
    SP_ALBUMTYPE_SINGLE,
    SP_ALBUMTYPE_COMPILATION,
    SP_ALBUMTYPE_UNKNOWN
};
enum sp_imageformat : int { SP_IMAGE_FORMAT_UNKNOWN = -1, SP_IMAGE_FORMAT_JPEG };
enum sp_relation_type : int {
    SP_RELATION_TYPE_UNKNOWN,
    SP_RELATION_TYPE_NONE,
    SP_RELATION_TYPE_UNIDIRECTIONAL,
    SP_RELATION_TYPE_BIDIRECTIONAL
};
enum sp_toplisttype : int { SP_TOPLIST_TYPE_ARTISTS, SP_TOPLIST_TYPE_ALBUMS, SP_TOPLIST_TYPE_TRACKS };
enum sp_toplistregion : int { SP_TOPLIST_REGION_EVERYWHERE, SP_TOPLIST_REGION_USER };
