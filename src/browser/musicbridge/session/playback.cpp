// The session's player.

#include "session.h"

#include "catalogue/items.h"

using namespace AudioIntegration;

void Session::playerLoad(jspp::function_context &call)
{
    trace("Session::playerLoad");
    sp_track *const track = required(call.interface<Track>(0)->handle());
    const sp_error error = sp_session_player_load(getSession(), track);
    auto next = TrackFactory::getInstance()->createTrack(track);
    {
        const opera::MutexScopedLock lock(mutex);
        current_track = std::move(next);
    }
    audio_player->playTrack(current_track.get());
    call.return_number(error);
}

void Session::playerPlay(jspp::function_context &call)
{
    trace("Session::playerPlay");
    const bool play = call.boolean(0);
    call.return_number(play ? sp_session_player_play(getSession(), true) : pause());
}

sp_error Session::pause()
{
    if (!getSession())
        return SP_ERROR_OK;
    const sp_error error = sp_session_player_play(getSession(), false);
    if (current_track) {
        std::unique_lock lock(mutex);
        const double heard = current_track->pause();
        lock.unlock();
        // What was queued but not heard is delivered again.
        sp_session_player_seek(getSession(), truncated<int>(std::round(heard * 1000)));
    }
    return error;
}

void Session::playerSeek(jspp::function_context &call)
{
    const int milliseconds = call.integer(0);
    if (const opera::MutexScopedLock lock(mutex); current_track)
        current_track->continuesAt(milliseconds / 1000.0);
    sp_session_player_seek(getSession(), milliseconds);
}

void Session::playerPrefetch(jspp::function_context &call)
{
    call.return_number(
        sp_session_player_prefetch(getSession(), required(call.interface<Track>(0)->handle())));
}

void Session::nativeProcessing()
{
    if (!getSession())
        return;
    int nextTimeout = 0;
    sp_session_process_events(getSession(), &nextTimeout);
    audio_player->handleEventQueue();
    const opera::MutexScopedLock lock(mutex);
    if (!current_track)
        return;
    spotify_plugin->triggerTrackProgress(current_track->getPosition());
    if (current_track->hasJustEnded())
        triggerEndOfTrackEvent();
}

int Session::handleMusicDeliveryEvent(const sp_audioformat &format, const void *frames, int count)
{
    if (!current_track)
        return 0;
    if (!current_track->isInitialized())
        current_track->initialize({format.sample_type, format.sample_rate, format.channels, 0});
    return int(current_track->write(frames, unsigned(std::max(count, 0))));
}

void Session::handleEndOfTrackEvent()
{
    if (current_track)
        current_track->setLoaded();
}
