/*
 * Sets up a playpump, opens PID channels on it and has the input's session deliver the stream into
 * it. open() comes first, since the channels and start() need the pump. Whether the input is live
 * decides where play, pause and seek go: to the pump, to the session or nowhere.
 */
#include "playpumpfeed.h"

#include "nexuscall.h"
#include "video/inputs/playerinputnexus.h"

namespace velmo {

bool PlaypumpFeed::open(NEXUS_StcChannelHandle clock, bool, NEXUS_CallbackDesc)
{
    if (!openPlaypump(clock))
        return false;
    // The current settings are read first, so that the fields not set here keep their values.
    NEXUS_PlaypumpSettings settings;
    NEXUS_Playpump_GetSettings(m_playpump, &settings);
    settings.transportType = transportType();
    settings.maxDataRate = 0;
    settings.live = m_input.isLive();
    if (m_input.hasTransportTimeStamps()) {
        settings.timestampType = NEXUS_TransportTimestampType_e32Binary;
        settings.timestampPacing = false;
    }
    return succeeded(NEXUS_Playpump_SetSettings(m_playpump, &settings), "NEXUS_Playpump_SetSettings");
}

NEXUS_PidChannelHandle PlaypumpFeed::openPid(int pid, NEXUS_PidType type, int codec)
{
    const NEXUS_PlaypumpOpenPidChannelSettings settings = pidSettings(type, codec);
    return NEXUS_Playpump_OpenPidChannel(m_playpump, pid, &settings);
}

void PlaypumpFeed::closePid(NEXUS_PidChannelHandle channel)
{
    NEXUS_Playpump_ClosePidChannel(m_playpump, channel);
}

bool PlaypumpFeed::start()
{
    // The pump runs before the session begins to deliver; if it fails to start, the session isn't
    // started.
    return succeeded(NEXUS_Playpump_Start(m_playpump), "NEXUS_Playpump_Start") && startSession(nullptr);
}

void PlaypumpFeed::stop()
{
    // Does nothing unless the pump is running, so it may be called before open() or twice. The
    // session stops first, so that it doesn't deliver into a stopped pump.
    if (const auto status = playpumpStatus(); status && status->started) {
        m_input.stop(false);
        NEXUS_Playpump_Stop(m_playpump);
    }
}

// The session of a broadcast goes on whatever the player does, so there only the playpump is held.

bool PlaypumpFeed::play()
{
    if (m_input.isLive())
        NEXUS_Playpump_SetPause(m_playpump, false);
    else
        m_input.play();
    return true;
}

bool PlaypumpFeed::pause()
{
    if (m_input.isLive())
        NEXUS_Playpump_SetPause(m_playpump, true);
    else
        m_input.pause();
    return true;
}

// A live input ignores the seek without an error.
void PlaypumpFeed::seek(uint32_t position)
{
    if (!m_input.isLive())
        m_input.seek(position);
}

std::optional<NEXUS_PlaypumpStatus> PlaypumpFeed::playpumpStatus() const
{
    if (!m_playpump)
        return std::nullopt;
    NEXUS_PlaypumpStatus status;
    succeeded(NEXUS_Playpump_GetStatus(m_playpump, &status), "NEXUS_Playpump_GetStatus", LOG_LEVEL_WARNING);
    return status;
}

} // namespace velmo
