#include "playerinput.h"

namespace velmo {

void PlayerInput::cancel()
{
    m_canceled = true;
    stop(true);
}

std::optional<MediaTrackInfo> PlayerInput::getTrackInfo(int id) const
{
    const auto track = m_tracks.find(id);
    return track == m_tracks.end() ? std::nullopt : std::optional(*track);
}

} // namespace velmo
