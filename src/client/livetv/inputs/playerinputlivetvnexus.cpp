/*
 * Turns what a tuner has read about its transponder into tracks for the player. open() takes the
 * playing tuner and lists the tracks at once if that tuner is already on the channel's frequency;
 * otherwise they come with playingProgramChanged, which the constructor connects. Both paths ask
 * isOutdated() first, to drop what belongs to a station being left, and then call updateTracks().
 * That reads the tuner named by m_inputId, so the id must be set before. The service helpers at
 * namespace level also serve the tuning adapter's input.
 */
#include "playerinputlivetvnexus.h"

#include "application.h"
#include "livetv/control/tunecontrol.h"
#include "livetv/livetv.h"
#include "livetv/tuner/tvtuner.h"
#include "video/mediaitem.h"

#include <basekit/logger.h>
#include <nexus/codecs.h>

namespace velmo {

namespace {

const QMap<int, int> videoCodecs{
    {0x02, NEXUS_VideoCodec_eMpeg2}, {0x80, NEXUS_VideoCodec_eMpeg2}, {0x1B, NEXUS_VideoCodec_eH264},
    {0x1F, NEXUS_VideoCodec_eH264},  {0x20, NEXUS_VideoCodec_eH264},
};

const QMap<int, int> audioCodecs{
    {0x11, NEXUS_AudioCodec_eAac},
    {0x81, NEXUS_AudioCodec_eAc3},
    {0x84, NEXUS_AudioCodec_eAc3Plus},
    {0x87, NEXUS_AudioCodec_eAc3Plus},
};

LiveTV &liveTV()
{
    return *Application::instance()->liveTV();
}

MediaTrackInfo track(MediaTrackType::Type type, int pid, int codec, const QString &language = {})
{
    MediaTrackInfo track;
    track.type = type;
    track.id = pid;
    track.codec = codec;
    track.lang = language;
    return track;
}

/// The tuner has been given another channel since it announced this programme.
bool isOutdated(const TVTuner *tuner, uint program)
{
    // Without a tuner or a stored channel there is nothing to compare, and the programme counts as
    // current. Otherwise number and frequency must both match: programme 3 on another frequency is
    // another station's.
    const auto wanted = tuner ? liveTV().getServiceByVirtualId(tuner->virtualId()) : nullptr;
    return wanted &&
           (wanted->programNumber != program || wanted->frequency != tuner->transponder().frequency);
}

} // namespace

int PSIVideoToNexus(int streamType)
{
    // A stream type that isn't in the table gives 0, because QMap::value() falls back to a
    // default-constructed int.
    return videoCodecs.value(streamType);
}

int PSIAudioToNexus(int streamType)
{
    return audioCodecs.value(streamType);
}

std::vector<Service> servicesOfTuner(int id)
{
    const TVTuner *tuner = liveTV().getTuner(id);
    std::vector<Service> services = tuner ? tuner->transponder().services : std::vector<Service>();
    if (services.empty())
        logError() << (tuner ? "transponder has no services" : "invalid tuner");
    return services;
}

MediaTracks tracksOf(const Service &service)
{
    const auto &audioChannels = service.audioChannels;
    logDebug() << "video pid" << service.videoPid << "audio pid"
               << (audioChannels.empty() ? 0 : audioChannels.begin()->first);
    // The video track comes first and is added even when its stream type isn't in the table; its
    // codec is then 0.
    MediaTracks tracks{
        track(MediaTrackType::TRACK_TYPE_VIDEO, service.videoPid, PSIVideoToNexus(service.videoStreamType))};
    for (const auto &[pid, audio] : audioChannels)
        tracks << track(MediaTrackType::TRACK_TYPE_AUDIO, pid, PSIAudioToNexus(audio.streamType),
                        audio.language);
    return tracks;
}

PlayerInputLiveTVNexus::PlayerInputLiveTVNexus() : PlayerInput(Kind::LiveTv)
{
    using Self = PlayerInputLiveTVNexus;
    m_transportType = NEXUS_TransportType_eTs;
    connect(liveTV().tuneControl(), &TuneControl::playingProgramChanged, this,
            &Self::onPlayingProgramChanged);
    connect(liveTV().tuneControl(), &TuneControl::playingTunerChanged, this, &Self::onInputIdChanged);
}

MediaOpenResult::OpenResult PlayerInputLiveTVNexus::open(MediaItem &item)
{
    logDebug() << "Address:" << item.url();
    if (item.url().scheme() != "livetv")
        return MediaOpenResult::OpenFailed;
    const TVTuner *tuner = liveTV().getPlayingTuner();
    if (!tuner) {
        logError() << "no playing tuner";
        return MediaOpenResult::OpenFailed;
    }
    m_inputId = tuner->getID();

    // A tuner that is still on another station may know another programme by the same number.
    const auto service = liveTV().getServiceByVirtualId(tuner->virtualId());
    // In each case open() succeeds. The programme number compared here is the channel's own, so it
    // is the frequency that decides whether the tracks can be listed yet.
    if (!service)
        logWarning() << "invalid service";
    else if (!isOutdated(tuner, service->programNumber))
        updateTracks(service->programNumber);
    return MediaOpenResult::OpenSuccess;
}

void PlayerInputLiveTVNexus::stop(bool)
{
    liveTV().stop();
}

int PlayerInputLiveTVNexus::getParseband() const
{
    const TVTuner *tuner = liveTV().getTuner(m_inputId);
    return tuner ? tuner->getParseband() : -1;
}

QString PlayerInputLiveTVNexus::getStatusString()
{
    return liveTV().getStatusString();
}

void PlayerInputLiveTVNexus::onInputIdChanged(int id)
{
    logDebug() << "tuner" << id;
    m_inputId = id;
    emit inputIdChanged(id);
}

void PlayerInputLiveTVNexus::onPlayingProgramChanged(int tuner, uint program)
{
    logDebug() << "tuner" << tuner << "program:" << program;
    // Stored before the check, so getParseband() follows the tuner even when the programme is
    // outdated and the tracks stay as they were.
    m_inputId = tuner;
    if (isOutdated(liveTV().getTuner(tuner), program))
        return;
    updateTracks(program);
    emit programChanged(program);
}

void PlayerInputLiveTVNexus::updateTracks(uint program)
{
    logDebug() << "program" << program;
    removeAllTracks();
    const std::vector<Service> services = servicesOfTuner(m_inputId);
    if (services.empty())
        return;
    // Searched from the back, so the last of several services with one number wins: among 1, 3, 3
    // the third is taken for programme 3.
    const auto service = std::find_if(services.rbegin(), services.rend(),
                                      [&](const Service &each) { return each.programNumber == program; });
    // Programme 0 is refused even if a service bears that number. The old tracks are already
    // removed, so the list stays empty.
    if (service == services.rend() || program == 0) {
        logError() << "current channel has no program";
        return;
    }

    for (const MediaTrackInfo &track : tracksOf(*service))
        addTrack(track);
    emit audioTracksChanged();
}

} // namespace velmo
