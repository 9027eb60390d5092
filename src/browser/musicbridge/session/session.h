#pragma once

#include "audio/audiotrack.h"
#include "audio/player.h"
#include "catalogue/object.h"
#include "spotifyplugin.h"

/// The one session of the process, as pages see it: login, account and playback.
///
/// Its methods run on the engine's thread, the library's callbacks on any. One mutex guards `instance` and
/// `current_track`. A callback holds it for its whole run; the engine's thread never holds it while it calls
/// the library, which may be waiting for a callback.
class Session : public jspp::event_dispatcher {
public:
    explicit Session(opera::shared_ptr<SpotifyPlugin> plugin);
    ~Session() override { detach(); }

    /// From now on the library's callbacks do nothing.
    void detach();
    /// Lets the library work, and reports the position and the end of a track.
    void nativeProcessing();
    /// Playback goes on where the listener left off.
    sp_error pause();
    /// Null until "create".
    sp_session *getSession() const { return lib_wrapper ? lib_wrapper->spotify_session : nullptr; }

    void triggerEndOfTrackEvent() { dispatch_event("EndOfTrack"); }
    void triggerTrackCompleteEvent() { spotify_plugin->triggerTrackCompleteEvent(); }

private:
    template <auto member>
    static void runs(Session &self, jspp::function_context &call)
    {
        (self.*member)(call);
    }
    static const Method<Session> members[];

    void create(jspp::function_context &call);
    void login(jspp::function_context &call);
    void logout(jspp::function_context &call);
    void rememberedUser(jspp::function_context &call);
    void user(jspp::function_context &call);
    void Friend(jspp::function_context &call);
    void Playlistcontainer(jspp::function_context &call);
    void signupGetUnacceptedLicenses(jspp::function_context &call);
    void signupPerformAction(jspp::function_context &call);

    // In playback.cpp.
    void playerLoad(jspp::function_context &call);
    void playerPlay(jspp::function_context &call);
    void playerSeek(jspp::function_context &call);
    void playerPrefetch(jspp::function_context &call);
    int handleMusicDeliveryEvent(const sp_audioformat &format, const void *frames, int count);
    void handleEndOfTrackEvent();

    // In events.cpp.
    static sp_session_callbacks callbacks();
    static void withInstance(const std::function<void(Session &)> &work);
    template <class... Values>
    static void raise(const char *event, const Values &...values);

    static opera::Mutex mutex;
    static Session *instance;

    const opera::shared_ptr<SpotifyPlugin> spotify_plugin;
    opera::shared_ptr<LibWrapper> lib_wrapper;
    std::unique_ptr<AudioIntegration::Player> audio_player;
    std::unique_ptr<AudioIntegration::AudioTrack> current_track;
    std::vector<std::string> license_ids;
};
