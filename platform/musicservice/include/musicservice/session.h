#pragma once

/// The session: login, account and player. See api.h for the rules.

#include <musicservice/types.h>

/// The samples are interleaved.
struct sp_audioformat {
    sp_sampletype sample_type;
    int sample_rate;
    int channels;
};

/// Any may be null.
struct sp_session_callbacks {
    void (*logged_in)(sp_session *, sp_error);
    void (*logged_out)(sp_session *);
    void (*metadata_updated)(sp_session *);
    void (*connection_error)(sp_session *, sp_error);
    void (*message_to_user)(sp_session *, const char *);
    void (*notify_main_thread)(sp_session *);
    /// Answers how many frames it took; the rest comes again. It must not block or call the library.
    int (*music_delivery)(sp_session *, const sp_audioformat *, const void *frames, int count);
    void (*play_token_lost)(sp_session *);
    void (*log_message)(sp_session *, const char *);
    void (*end_of_track)(sp_session *);
    void (*streaming_error)(sp_session *, sp_error);
    void (*userinfo_updated)(sp_session *);
    void *reserved12[3];
    void (*offline_status_updated)(sp_session *);
    void (*offline_error)(sp_session *, sp_error);
    void (*credentials_blob_updated)(sp_session *, const char *blob);
    void *reserved18[2];
    void (*show_signup_page)(sp_session *, sp_signup_page, bool isLoading, int features,
                             const char *userName);
    void (*show_signup_error_page)(sp_session *, sp_signup_page, sp_error);
    void (*connect_to_facebook)(sp_session *, const char **permissions, int count);
    void (*show_trial_welcome)(sp_session *, unsigned days);
    void *reserved24[2];
};

struct sp_session_config {
    int api_version;
    const char *cache_location;
    /// An existing folder, for the remembered login.
    const char *settings_location;
    const void *application_key;
    size_t application_key_size;
    const char *user_agent;
    const sp_session_callbacks *callbacks;
    void *userdata;
    bool compress_playlists;
    bool dont_save_metadata_for_playlists;
    bool initially_unload_playlists;
    const char *device_id;
    const char *proxy;
    const char *proxy_username;
    const char *proxy_password;
    const char *ca_certs_filename;
    const char *tracefile;
};

/// The data of SP_SIGNUP_ACTION_MERGE_WITH_ACCOUNT.
struct sp_signup_account {
    const char *name;
    const char *password;
};

/// The data of SP_SIGNUP_ACTION_ACCEPT_LICENSES.
struct sp_signup_licenses {
    const char *const *ids;
    int count;
};

extern "C" {

const char *sp_build_id();
const char *sp_error_message(sp_error error);
/// How many references the program has taken and not given back: shows a leak.
long sp_references_held();

sp_error sp_session_create(const sp_session_config *config, sp_session **session);
void sp_session_release(sp_session *session);
/// Also notices a changed catalogue.
sp_error sp_session_process_events(sp_session *session, int *nextTimeout);
sp_error sp_session_set_cache_size(sp_session *session, int megabytes);

/// The outcome comes by logged_in. A blob, if not null, stands in for the password.
sp_error sp_session_login(sp_session *session, const char *name, const char *password, bool remember,
                          const char *blob);
sp_error sp_session_relogin(sp_session *session);
sp_error sp_session_logout(sp_session *session);
sp_error sp_session_forget_me(sp_session *session);
/// The name's whole length, or -1. The text is cut to the buffer.
int sp_session_remembered_user(sp_session *session, char *buffer, size_t size);
sp_connectionstate sp_session_connectionstate(sp_session *session);

/// Answers how many there are.
int sp_session_signup_get_unaccepted_licenses(sp_session *session, const char **ids, int room);
sp_error sp_session_signup_perform_action(sp_session *session, sp_signup_action action, const void *data);

sp_user *sp_session_user(sp_session *session);
/// Two letters, the first in the higher byte.
int sp_session_user_country(sp_session *session);
int sp_session_num_friends(sp_session *session);
sp_user *sp_session_friend(sp_session *session, int index);

void sp_user_add_ref(sp_user *user);
void sp_user_release(sp_user *user);
bool sp_user_is_loaded(sp_user *user);
const char *sp_user_canonical_name(sp_user *user);
const char *sp_user_display_name(sp_user *user);
const char *sp_user_full_name(sp_user *user);
const char *sp_user_picture(sp_user *user);
sp_relation_type sp_user_relation_type(sp_session *session, sp_user *user);

/// A loaded track is paused at its start. Once one of these calls has returned, no frame from before it is
/// delivered.
sp_error sp_session_player_load(sp_session *session, sp_track *track);
sp_error sp_session_player_play(sp_session *session, bool play);
sp_error sp_session_player_seek(sp_session *session, int milliseconds);
sp_error sp_session_player_unload(sp_session *session);
sp_error sp_session_player_prefetch(sp_session *session, sp_track *track);
}
