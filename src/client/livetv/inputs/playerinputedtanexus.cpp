/*
 * Ties an IP stream to the tuning adapter's client. The base class does the streaming, while the
 * response header, connection id, playpump, player state and end of stream are passed on to the
 * shared Edta object. A programme announced by the tune control replaces the tracks. Stalls are
 * found by polling: position() compares byte counts against a watchdog, which the constructor and
 * each parsed response header start.
 */
#include "playerinputedtanexus.h"

#include "application.h"
#include "http/httpresponseheader.h"
#include "livetv/adapter/edta.h"
#include "livetv/control/tunecontrol.h"
#include "livetv/control/tunerset.h"
#include "livetv/livetv.h"
#include "playerinputlivetvnexus.h"

#include <basekit/logger.h>

#include <utility>

namespace velmo {

namespace {

constexpr qint64 longestDroughtMs = 5000;

} // namespace

PlayerInputEdtaNexus::PlayerInputEdtaNexus()
    : PlayerInputIPNexus(Kind::TuningAdapter), m_edta(*Application::instance()->edta())
{
    connect(Application::instance()->liveTV()->tuneControl(), &TuneControl::playingProgramChanged, this,
            &PlayerInputEdtaNexus::onPlayingProgramChanged);
    // The flag is never cleared, so the adapter hears of one stall at most in the life of this
    // input, however often the signal comes.
    connect(this, &PlayerInput::noBytesConsumed, this, [this] {
        if (!std::exchange(m_stallReported, true))
            m_edta.onNoBytesConsumed();
    });
    m_watchdog.start();
}

PlayerInputEdtaNexus::~PlayerInputEdtaNexus()
{
    m_edta.setConnectionId(-1);
}

void PlayerInputEdtaNexus::handleOpenFailure(const QString &responseHeader)
{
    const HttpResponseHeader header(responseHeader);
    m_edta.httpStatusAndReasonPhrase(false, header.statusCode(), header.reasonPhrase());
}

void PlayerInputEdtaNexus::parseResponseHeader(const QString &text, NEXUS_TransportType &, bool &timeStamps)
{
    timeStamps = false;
    const HttpResponseHeader header(text);
    m_edta.httpStatusAndReasonPhrase(true, header.statusCode(), header.reasonPhrase());
    readConnectionId(header);
    m_edta.setConnectionId(connectionId());
    // The time spent on opening must not count as drought.
    m_watchdog.start();
}

bool PlayerInputEdtaNexus::useLiveModeForIpPlayback(const B_PlaybackIpPsiInfo &, B_PlaybackIpProtocol,
                                                    B_PlaybackIpClockRecoveryMode &mode, bool)
{
    mode = B_PlaybackIpClockRecoveryMode_ePull;
    return false;
}

void PlayerInputEdtaNexus::setNexusHandles(const NexusHandles &handles)
{
    m_edta.setPlaypump(handles.playpump);
    PlayerInputIPNexus::setNexusHandles(handles);
}

bool PlayerInputEdtaNexus::start()
{
    if (!PlayerInputIPNexus::start())
        return false;
    m_edta.edtaPlayerStateChanged(true);
    return true;
}

void PlayerInputEdtaNexus::stop(bool cancel)
{
    logInfo() << Q_FUNC_INFO;
    // The adapter is handed null before the base class stops, so it doesn't hold the playpump
    // while playback is torn down.
    m_edta.setPlaypump(nullptr);
    m_edta.edtaPlayerStateChanged(false);
    PlayerInputIPNexus::stop(cancel);
}

qint64 PlayerInputEdtaNexus::position()
{
    const auto now = status();
    // Without a status the result is -1 if there is a player handle, else 0.
    if (!now)
        return getPlayerHandle() ? -1 : 0;
    // A changed count restarts the watchdog. After 5000 ms without change nothing happens yet,
    // after 5001 the signal goes out, and again at each later call until bytes come.
    if (std::exchange(m_lastByteCount, now->totalConsumed) != now->totalConsumed) {
        m_watchdog.start();
    } else if (m_watchdog.elapsed() > longestDroughtMs) {
        logInfo() << "no bytes received" << m_watchdog.elapsed() << quint64(m_lastByteCount);
        emit noBytesConsumed();
    }
    return now->position;
}

bool PlayerInputEdtaNexus::iseof()
{
    const bool ended = PlayerInputIPNexus::iseof();
    if (ended)
        m_edta.onStreamEnded();
    return ended;
}

void PlayerInputEdtaNexus::onPlayingProgramChanged(int tuner, uint program)
{
    logDebug() << "tuner" << tuner << "program:" << program;
    updateTracks(program);
    emit programChanged(program);
}

void PlayerInputEdtaNexus::updateTracks(uint program)
{
    logDebug() << "program" << program;
    removeAllTracks();
    // The tracks come from the adapter's first service; the programme number is just logged.
    // Without services the list stays empty.
    const std::vector<Service> services = servicesOfTuner(TunerSet::adapterId);
    if (services.empty())
        return;
    for (const MediaTrackInfo &track : tracksOf(services.front()))
        addTrack(track);
    emit audioTracksChanged();
}

} // namespace velmo
