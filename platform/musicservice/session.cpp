#include "session.h"

#include <cstring>
#include <utility>

using namespace velmo::music;

sp_session *sp_session::current = nullptr;

sp_session::sp_session(const sp_session_config &config)
    : callbacks(config.callbacks ? *config.callbacks : sp_session_callbacks()),
      loginFile(config.settings_location + std::string("/login")),
      catalogue([this](std::function<void()> task) { post(std::move(task)); }),
      player(this, callbacks)
{
    // The first reading is no news.
    catalogue.refresh();
    m_tasks.clear();
}

void sp_session::post(std::function<void()> task)
{
    m_tasks.push_back(std::move(task));
    if (m_tasks.size() == 1 && current == this)
        call(&sp_session_callbacks::notify_main_thread);
}

void sp_session::processEvents()
{
    const Catalogue::News news = catalogue.refresh();
    if (user && news.ofMusic)
        call(&sp_session_callbacks::metadata_updated);
    if (user && news.ofPeople)
        call(&sp_session_callbacks::userinfo_updated);
    if (user && !user->isListed) {
        call(&sp_session_callbacks::connection_error, SP_ERROR_USER_BANNED);
        sp_session_logout(this);
    }
    for (const auto &task : std::exchange(m_tasks, {}))
        task();
}

const char *sp_build_id()
{
    return "local catalogue 1";
}

const char *sp_error_message(sp_error error)
{
    switch (error) {
#define SP_CASE(name, number, text)                                                                          \
    case SP_ERROR_##name:                                                                                    \
        return text;
        SP_ERRORS(SP_CASE)
#undef SP_CASE
    }
    return "Unknown error";
}

sp_error sp_session_create(const sp_session_config *config, sp_session **session)
{
    if (config->api_version != SPOTIFY_API_VERSION)
        return SP_ERROR_BAD_API_VERSION;
    if (!config->application_key || config->application_key_size != SP_APPLICATION_KEY_SIZE)
        return SP_ERROR_BAD_APPLICATION_KEY;
    if (!config->user_agent || strlen(config->user_agent) > 255)
        return SP_ERROR_BAD_USER_AGENT;
    if (sp_session::current || !config->settings_location)
        return SP_ERROR_API_INITIALIZATION_FAILED;
    *session = sp_session::current = new sp_session(*config);
    return SP_ERROR_OK;
}

void sp_session_release(sp_session *session)
{
    delete session;
    sp_session::current = nullptr;
}

sp_error sp_session_process_events(sp_session *session, int *nextTimeout)
{
    session->processEvents();
    *nextTimeout = 250;
    return SP_ERROR_OK;
}

sp_error sp_session_set_cache_size(sp_session *, int megabytes)
{
    return megabytes < 0 ? SP_ERROR_INVALID_INDATA : SP_ERROR_OK;
}

sp_error sp_session_player_prefetch(sp_session *session, sp_track *track)
{
    if (!session->user)
        return SP_ERROR_PERMISSION_DENIED;
    return sp_track_get_availability(session, track) == SP_TRACK_AVAILABILITY_AVAILABLE
               ? SP_ERROR_OK
               : SP_ERROR_TRACK_NOT_PLAYABLE;
}

sp_error sp_session_player_load(sp_session *session, sp_track *track)
{
    const sp_error error = sp_session_player_prefetch(session, track);
    session->hasTrack = error == SP_ERROR_OK;
    session->player.load(session->hasTrack ? pathOf(track->file) : "");
    return error;
}

sp_error sp_session_player_play(sp_session *session, bool play)
{
    session->player.play(play);
    return session->hasTrack ? SP_ERROR_OK : SP_ERROR_NO_STREAM_AVAILABLE;
}

sp_error sp_session_player_seek(sp_session *session, int milliseconds)
{
    session->player.seek(milliseconds);
    return session->hasTrack ? SP_ERROR_OK : SP_ERROR_NO_STREAM_AVAILABLE;
}

sp_error sp_session_player_unload(sp_session *session)
{
    session->hasTrack = false;
    session->player.load({});
    return SP_ERROR_OK;
}
