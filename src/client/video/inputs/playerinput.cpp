/*
 * Cancels an input and looks up or changes its tracks by id.
 */
#include "playerinput.h"

namespace velmo {

void PlayerInput::cancel()
{
    // Set first, so that code woken by stop(true) finds it.
    m_canceled = true;
    stop(true);
}

std::optional<MediaTrackInfo> PlayerInput::getTrackInfo(int id) const
{
    const auto track = m_tracks.find(id);
    return track == m_tracks.end() ? std::nullopt : std::optional(*track);
}

void PlayerInput::markUndecodable(int id)
{
    if (const auto track = m_tracks.find(id); track != m_tracks.end())
        track->codec = 0;
}

} // namespace velmo

#include "moc_playerinput.cpp"
