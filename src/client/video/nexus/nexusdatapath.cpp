/*
 * Ties one open input to the decoders through a clock, a feed and the PID channels. The steps
 * build on each other: initSTCChannel opens the clock, openFeed passes it to the feed,
 * openPidChannels opens the tracks on that feed, and startVideo and startAudio hand their channels
 * and the clock to the decoders. When the set of PID channels changes, bindClock has the feed
 * describe the clock anew.
 */
#include "nexusdatapath.h"

#include "nexuscall.h"
#include "nexusdecoders.h"
#include "video/inputs/playerinput.h"

namespace velmo {

NexusDataPath::NexusDataPath(PlayerInput &input, NexusDecoders &decoders)
    : m_input(input), m_decoders(decoders), m_feed(NexusFeed::create(input, decoders))
{
}

NexusDataPath::~NexusDataPath()
{
    // The decoders and the feed stop before the PID channels between them are closed. The feed is
    // a member and outlives this body, so closePidChannels can still go through it.
    stop();
    m_input.stop(false);
    if (m_stcChannel)
        NEXUS_StcChannel_Close(m_stcChannel);
    closePidChannels();
    m_input.close();
}

bool NexusDataPath::initSTCChannel()
{
    NEXUS_StcChannelSettings settings;
    NEXUS_StcChannel_GetDefaultSettings(0, &settings);
    settings.timebase = NEXUS_Timebase_e0;
    settings.autoTransportType = NEXUS_TransportType(m_input.transportType());
    // No PID channel is open yet, so the clock gets none here; bindClock adds them later.
    m_feed->describeClock(settings, nullptr, nullptr);
    m_stcChannel = NEXUS_StcChannel_Open(NEXUS_ANY_ID, &settings);
    return succeeded(m_stcChannel, "NEXUS_StcChannel_Open");
}

bool NexusDataPath::openFeed(bool hasVideo, NEXUS_CallbackDesc endOfStream)
{
    return m_feed->open(m_stcChannel, hasVideo, endOfStream);
}

bool NexusDataPath::openPidChannels(const Track &video, const Track &audio)
{
    // Without tracks a live input still passes, with empty channels, so startVideo and startAudio
    // then return false.
    if (!video && !audio) {
        logWarning() << "audio/video was not found";
        return m_input.isLive();
    }
    if (!openTrack(m_videoPid, video, NEXUS_PidType_eVideo) ||
        !openTrack(m_audioPid, audio, NEXUS_PidType_eAudio))
        return false;
    if (const int pcr = m_feed->separatePcrPid())
        m_pcrPid.handle = m_feed->openPid(pcr, NEXUS_PidType_eOther, 0);
    bindClock();
    return true;
}

void NexusDataPath::closePidChannels()
{
    for (PidChannel *channel : {&m_pcrPid, &m_videoPid, &m_audioPid})
        closePid(*channel);
}

bool NexusDataPath::replaceAudioPid(const Track &audio)
{
    // Closing also empties the channel, so a null track ends in no audio and still counts as
    // success.
    closePid(m_audioPid);
    const bool opened = openTrack(m_audioPid, audio, NEXUS_PidType_eAudio);
    bindClock();
    return opened;
}

bool NexusDataPath::openTrack(PidChannel &channel, const Track &track, NEXUS_PidType type)
{
    if (!track)
        return true;
    const bool video = type == NEXUS_PidType_eVideo;
    if (track->id == 0) {
        logError() << (video ? "invalid video pid" : "invalid audio pid");
        return false;
    }
    logInfo() << (video ? "Video pid" : "audio pid") << track->id;
    // Handle and track are set together; startVideo and startAudio rely on the track being there
    // whenever the handle is.
    channel = {m_feed->openPid(track->id, type, track->codec), track};
    return succeeded(channel.handle, video ? "openVideoPID" : "openAudioPID");
}

bool NexusDataPath::carries(const Track &video, const Track &audio) const
{
    const auto same = [](const Track &open, const Track &track) {
        // With 256 and codec 2 open, a track of 256 and codec 2 is the same, while one of 257, or
        // none, is not. Two absent tracks match.
        return open && track ? open->id == track->id && open->codec == track->codec : !open && !track;
    };
    return same(m_videoPid.track, video) && same(m_audioPid.track, audio);
}

void NexusDataPath::closePid(PidChannel &channel)
{
    if (channel.handle)
        m_feed->closePid(channel.handle);
    channel = {};
}

void NexusDataPath::bindClock()
{
    NEXUS_StcChannelSettings settings;
    // Starts from the current settings, so that what describeClock does not set, such as the
    // timebase, stays as initSTCChannel chose it.
    NEXUS_StcChannel_GetSettings(m_stcChannel, &settings);
    m_feed->describeClock(settings, m_videoPid.handle, m_audioPid.handle);
    NEXUS_StcChannel_SetSettings(m_stcChannel, &settings);
}

bool NexusDataPath::startVideo()
{
    return m_videoPid.handle && m_decoders.startVideo(m_videoPid.handle, m_videoPid.track->codec,
                                                      m_input.videoFrameRate(), m_stcChannel);
}

bool NexusDataPath::startAudio()
{
    return m_audioPid.handle &&
           m_decoders.startAudio(m_audioPid.handle, m_audioPid.track->codec, m_stcChannel);
}

void NexusDataPath::stop()
{
    m_decoders.stop();
    m_feed->stop();
}

uint32_t NexusDataPath::stc() const
{
    uint32_t stc = 0;
    NEXUS_StcChannel_GetStc(m_stcChannel, &stc);
    return stc;
}

} // namespace velmo
