/*
 * Carries each C call over to the Session behind its handle: with() looks the handle up, runs the
 * matching Session method and turns the outcome into an error code. No state is kept here, and
 * locking is left to the Session. A handle that isn't found gives B_ERROR_INVALID_PARAMETER before
 * a settings or status pointer is touched; past that point those that are used must not be null.
 */
#include "session.h"

using velmo::playbackip::Session;
namespace handles = velmo::nexus::handles;

namespace {

/// Runs action(Session &), which may answer an error.
template <class Action>
B_PlaybackIpError with(B_PlaybackIpHandle handle, Action action)
{
    // Held until the action has returned, so the Session can't be destroyed under a call when
    // another thread closes its handle.
    const std::shared_ptr<Session> session = handles::find<Session>(handle);
    if (!session)
        return B_ERROR_INVALID_PARAMETER;
    // Returning a void call as an error code wouldn't compile, so the choice has to fall at
    // compile time.
    if constexpr (std::is_void_v<decltype(action(*session))>) {
        action(*session);
        return B_ERROR_SUCCESS;
    } else {
        return action(*session);
    }
}

} // namespace

B_PlaybackIpHandle B_PlaybackIp_Open()
{
    return handles::add<B_PlaybackIpHandle>(std::make_shared<Session>());
}

B_PlaybackIpError B_PlaybackIp_Close(B_PlaybackIpHandle handle)
{
    return with(handle, [=](Session &) { handles::closeObject(handle); });
}

B_PlaybackIpError B_PlaybackIp_GetSettings(B_PlaybackIpHandle handle, B_PlaybackIpSettings *settings)
{
    return with(handle, [=](Session &self) { *settings = self.settings(); });
}

B_PlaybackIpError B_PlaybackIp_SetSettings(B_PlaybackIpHandle handle, const B_PlaybackIpSettings *settings)
{
    return with(handle, [=](Session &self) { self.setSettings(*settings); });
}

B_PlaybackIpError B_PlaybackIp_GetStatus(B_PlaybackIpHandle handle, B_PlaybackIpStatus *status)
{
    return with(handle, [=](Session &self) { *status = self.status(); });
}

B_PlaybackIpError B_PlaybackIp_SessionOpen(B_PlaybackIpHandle handle,
                                           const B_PlaybackIpSessionOpenSettings *settings,
                                           B_PlaybackIpSessionOpenStatus *status)
{
    // The caller's status is written only by a call that finds the opening over, not by the one
    // that starts it.
    return with(handle, [=](Session &self) { return self.open(*settings, *status); });
}

B_PlaybackIpError B_PlaybackIp_SessionSetup(B_PlaybackIpHandle handle,
                                            const B_PlaybackIpSessionSetupSettings *,
                                            B_PlaybackIpSessionSetupStatus *status)
{
    // The hint goes unread, so its pointer may be null.
    return with(handle, [=](Session &self) { return self.setUp(*status); });
}

B_PlaybackIpError B_PlaybackIp_SessionStart(B_PlaybackIpHandle handle,
                                            const B_PlaybackIpSessionStartSettings *settings)
{
    return with(handle, [=](Session &self) { return self.start(*settings); });
}

B_PlaybackIpError B_PlaybackIp_SessionStop(B_PlaybackIpHandle handle)
{
    return with(handle, [](Session &self) { self.stop(); });
}

B_PlaybackIpError B_PlaybackIp_SessionClose(B_PlaybackIpHandle handle)
{
    return with(handle, [](Session &self) { self.close(); });
}

B_PlaybackIpError B_PlaybackIp_GetTrickModeSettings(B_PlaybackIpHandle handle,
                                                    B_PlaybackIpTrickModesSettings *settings)
{
    // Passed on to B_PlaybackIp_Seek() unchanged, these settings lead to where the stream is: at
    // 5000 ms they hold 5000, and seekPositionIsRelative keeps its default of false.
    return with(handle, [=](Session &self) {
        *settings = {B_PlaybackIpPauseMethod_eStall, self.status().position};
    });
}

B_PlaybackIpError B_PlaybackIp_Play(B_PlaybackIpHandle handle)
{
    return with(handle, [](Session &self) { return self.setPaused(false); });
}

B_PlaybackIpError B_PlaybackIp_Pause(B_PlaybackIpHandle handle, const B_PlaybackIpTrickModesSettings *)
{
    return with(handle, [](Session &self) { return self.setPaused(true); });
}

B_PlaybackIpError B_PlaybackIp_Seek(B_PlaybackIpHandle handle, const B_PlaybackIpTrickModesSettings *settings)
{
    return with(handle, [=](Session &self) { return self.seek(*settings); });
}
