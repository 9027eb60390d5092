#pragma once

#include "video/inputs/playerinputnexus.h"

#include <nexus/bkni.h>
#include <playbackip/playbackip.h>

namespace velmo {

/// A stream from a media server, the web or the cloud, carried by a playback_ip session. The input moves no
/// bytes: it opens the session, decides how the chip is fed, and passes the player's commands on.
///
/// playerinputipnexus.cpp opens and closes it, playerinputipnexuscontrol.cpp steers and watches it.
class PlayerInputIPNexus : public PlayerInputNexus {
public:
    PlayerInputIPNexus() : PlayerInputIPNexus(Kind::Network) {}
    ~PlayerInputIPNexus() override;

    MediaOpenResult::OpenResult open(MediaItem &item) override;
    void stop(bool cancel) override;
    void close() override;
    MediaError::Cause failureCause() override;
    bool endsEarly() const override;

    bool isUsingPlaypump() const override { return m_settings.useNexusPlaypump; }
    bool hasTransportTimeStamps() const override { return m_psi.transportTimeStampEnabled; }
    int separatePcrPid() const override;
    NEXUS_FilePlay *getInputHandle() override { return m_inputHandle; }
    B_PlaybackIp *getPlayerHandle() override { return m_session; }
    void setNexusHandles(const NexusHandles &handles) override;

    bool start() override;
    bool play() override;
    bool pause() override;
    bool seek(qint64 position) override;

    bool isSeekable() const override;
    qint64 duration() const override;
    std::optional<qint64> newestPosition() const override;
    qint64 position() override;
    bool iseof() override;
    bool isDelivered() override;
    int getBufferingSize() override;
    int getBufferingMax() override;
    void setBuffering(bool enabled) override;
    QString getStatusString() override;
    B_PlaybackIpState playbackIPState() const;

protected:
    explicit PlayerInputIPNexus(Kind kind);

    /// Nothing, and a line in the log, when it can't be read.
    std::optional<B_PlaybackIpStatus> status() const;
    /// Takes the DLNA connection id, if the answer has one.
    void readConnectionId(const class HttpResponseHeader &header);

    // What open() asks, in this order.
    virtual void handleOpenFailure(const QString & /*responseHeader*/) {}
    virtual void parseResponseHeader(const QString &text, NEXUS_TransportType &type, bool &timeStamps);
    virtual bool useLiveModeForIpPlayback(const B_PlaybackIpPsiInfo &psi, B_PlaybackIpProtocol protocol,
                                          B_PlaybackIpClockRecoveryMode &mode, bool timeStamps);
    virtual bool useNexusPlaypumpForIpPlayback(const B_PlaybackIpPsiInfo &psi, B_PlaybackIpProtocol protocol);

private:
    MediaOpenResult::OpenResult openAndSetUp(MediaItem &item);
    /// The answer's headers.
    std::optional<QString> openSession(const MediaItem &item);
    std::optional<B_PlaybackIpSessionSetupStatus> setUpSession(NEXUS_TransportType hint);
    /// Repeats the call at each event while it is in progress, unless the open is cancelled or takes too
    /// long.
    B_PlaybackIpError await(const std::function<B_PlaybackIpError()> &call);
    static void playbackIpEventCallback(void *input, B_PlaybackIpEventIds event);

    B_PlaybackIpHandle m_session = nullptr;
    B_PlaybackIpSettings m_settings;
    B_PlaybackIpSessionStartSettings m_startSettings;
    B_PlaybackIpPsiInfo m_psi;
    NEXUS_FilePlayHandle m_inputHandle = nullptr;
    MediaError::Cause m_openFailure = MediaError::UnknownCause;

    // Shared with the session's threads, and with the one that cancels.
    BKNI_EventHandle m_wakeUp = nullptr;
    std::atomic<B_PlaybackIpEventIds> m_lastEvent{B_PlaybackIpEvent_eMax};
    std::atomic<bool> m_aborted{false};
};

} // namespace velmo
