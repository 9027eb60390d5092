// The library's session callbacks, and the events that they raise.

#include "session.h"

#include "jspp/arrays.h"

void Session::withInstance(const std::function<void(Session &)> &work)
{
    const opera::MutexScopedLock lock(mutex);
    try {
        if (instance)
            work(*instance);
    } catch (const std::exception &error) {
        trace("Session::withInstance", error.what());
    }
}

template <class... Values>
void Session::raise(const char *event, const Values &...values)
{
    trace(event);
    withInstance([&](Session &self) { self.dispatch_event(event, values...); });
}

sp_session_callbacks Session::callbacks()
{
    sp_session_callbacks on = {};
    on.logged_in = [](sp_session *, sp_error error) { raise("LoggedIn", error); };
    on.logged_out = [](sp_session *) { raise("LoggedOut"); };
    on.metadata_updated = [](sp_session *) { raise("MetadataUpdated"); };
    on.connection_error = [](sp_session *, sp_error error) { raise("ConnectionError", error); };
    on.message_to_user = [](sp_session *, const char *text) { raise("MessageToUser", text); };
    on.play_token_lost = [](sp_session *) { raise("PlayTokenLost"); };
    on.log_message = [](sp_session *, const char *text) { raise("LogMessage", text); };
    on.streaming_error = [](sp_session *, sp_error error) { raise("StreamingError", error); };
    on.userinfo_updated = [](sp_session *) { raise("UserinfoUpdated"); };
    on.offline_status_updated = [](sp_session *) { raise("OfflineStatusUpdated"); };
    on.offline_error = [](sp_session *, sp_error error) { raise("OfflineError", error); };
    on.credentials_blob_updated = [](sp_session *, const char *blob) {
        raise("CredentialsBlobUpdated", blob);
    };
    on.show_trial_welcome = [](sp_session *, unsigned days) { raise("ShowTrialWelcome", days); };
    on.show_signup_page = [](sp_session *, sp_signup_page page, bool flag, int number, const char *text) {
        raise("ShowSignupPage", page, flag, number, text);
    };
    on.show_signup_error_page = [](sp_session *, sp_signup_page page, sp_error error) {
        raise("ShowSignupErrorPage", page, error);
    };
    on.connect_to_facebook = [](sp_session *, const char **permissions, int count) {
        raise("ConnectToFacebook", std::make_shared<string_array>(permissions, count));
    };

    // The poll comes by itself.
    on.notify_main_thread = [](sp_session *) {};
    on.end_of_track = [](sp_session *) { withInstance(&Session::handleEndOfTrackEvent); };
    on.music_delivery = [](sp_session *, const sp_audioformat *format, const void *frames, int count) {
        int taken = 0;
        withInstance([&](Session &self) { taken = self.handleMusicDeliveryEvent(*format, frames, count); });
        return taken;
    };
    return on;
}
