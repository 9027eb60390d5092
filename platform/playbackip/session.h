#pragma once

#include "core/handles.h"
#include "hlsorigin.h"
#include "httporigin.h"
#include "pump.h"

namespace velmo::playbackip {

/// What a handle stands for. Its functions are those of playbackip.h, and may come from any thread.
class Session : public nexus::Object {
public:
    B_PlaybackIpError open(const B_PlaybackIpSessionOpenSettings &settings,
                           B_PlaybackIpSessionOpenStatus &status);
    B_PlaybackIpError setUp(B_PlaybackIpSessionSetupStatus &status);
    B_PlaybackIpError start(const B_PlaybackIpSessionStartSettings &handles);
    void stop();
    void close() override;

    B_PlaybackIpError setPaused(bool paused);
    B_PlaybackIpError seek(const B_PlaybackIpTrickModesSettings &target);
    B_PlaybackIpStatus status() const;

    B_PlaybackIpSettings settings() const;
    void setSettings(const B_PlaybackIpSettings &settings);

private:
    using Lock = std::unique_lock<std::mutex>;
    enum Stage { Fresh, Opening, Open, SettingUp, SetUp, Failed, Closed };

    /// Runs the step on a thread, then enters the stage or fails, and sends the event.
    B_PlaybackIpError begin(Stage during, bool (Session::*step)(), Stage after, B_PlaybackIpEventIds event);
    bool connect();
    bool examine();
    bool becomeHls();
    void describe(const bmedia_probe_stream &stream, B_PlaybackIpPsiInfo &psi) const;
    void send(B_PlaybackIpEventIds event) const;
    Origin *origin() const;
    uint32_t position() const;

    /// Constant once it opens; the result, once it is set up.
    B_PlaybackIpSessionOpenSettings m_request;
    B_PlaybackIpSessionSetupStatus m_result;
    NEXUS_FilePlay m_file;
    std::unique_ptr<bmedia_probe, void (*)(bmedia_probe_t)> m_probe{bmedia_probe_create(),
                                                                    bmedia_probe_destroy};

    mutable std::mutex m_mutex; ///< Guards the rest.
    Stage m_stage = Fresh;
    std::thread m_step;
    B_PlaybackIpSettings m_settings;
    /// Once made, each stays until the handle is gone. HLS takes over from HTTP.
    std::unique_ptr<HttpOrigin> m_http;
    std::unique_ptr<HlsOrigin> m_hls;
    B_PlaybackIpSessionStartSettings m_handles;
    B_PlaybackIpState m_state = B_PlaybackIpState_eOpened;
    std::unique_ptr<Pump> m_pump;
    /// While no pump runs.
    uint32_t m_position = 0;
};

} // namespace velmo::playbackip
