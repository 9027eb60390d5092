#pragma once

#include "video/inputs/network/playerinputipnexus.h"

#include <QElapsedTimer>

namespace velmo {

class Edta;

/// The live stream of the tuning adapter. It stays open from channel to channel: the adapter's tuner reads
/// the tables in its playpump, and each programme that it finds replaces the tracks.
class PlayerInputEdtaNexus : public PlayerInputIPNexus {
public:
    PlayerInputEdtaNexus();
    ~PlayerInputEdtaNexus() override;

    void setNexusHandles(const NexusHandles &handles) override;
    bool start() override;
    void stop(bool cancel) override;
    /// Emits noBytesConsumed() each time while the stream has been dry for more than five seconds.
    qint64 position() override;
    bool iseof() override;

protected:
    void handleOpenFailure(const QString &responseHeader) override;
    void parseResponseHeader(const QString &text, NEXUS_TransportType &type, bool &timeStamps) override;
    bool useLiveModeForIpPlayback(const B_PlaybackIpPsiInfo &, B_PlaybackIpProtocol,
                                  B_PlaybackIpClockRecoveryMode &mode, bool) override;
    bool useNexusPlaypumpForIpPlayback(const B_PlaybackIpPsiInfo &, B_PlaybackIpProtocol) override
    {
        return true;
    }

private:
    void onPlayingProgramChanged(int tuner, uint program);
    void updateTracks(uint program);

    Edta &m_edta;
    uint64_t m_lastByteCount = 0;
    QElapsedTimer m_watchdog;
    bool m_stallReported = false;
};

} // namespace velmo
