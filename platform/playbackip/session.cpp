/*
 * Leads one stream from its first request to playing. open() and setUp() each start a slow step on
 * a thread through begin(), which moves the stage on and then sends the event; the same call made
 * again reads the result. The origin is plain HTTP until examine() finds a playlist and changes to
 * HLS. start() then leaves the reading to a playback or creates a Pump. The mutex guards stage,
 * origins and pump, and is released before an event is sent or a thread is joined.
 */
#include "session.h"

#include "core/thread.h"

#include <streamcatch/text.h>

#include <utility>

namespace velmo::playbackip {

namespace {

std::string urlOf(const B_PlaybackIpSessionOpenSettings &request)
{
    // A colon means an IPv6 address, whose brackets keep its own colons apart from the one before
    // the port.
    const bool isIpv6 = request.host.find(':') != std::string::npos;
    return (request.secure ? "https://" : "http://") + (request.login.empty() ? "" : request.login + '@') +
           (isIpv6 ? '[' + request.host + ']' : request.host) + ':' + std::to_string(request.port) +
           request.uri;
}

bool isPlaylist(std::string_view head)
{
    hls::takePrefix(head, "\xEF\xBB\xBF");
    return hls::trimmed(head).substr(0, 7) == "#EXTM3U";
}

bool isMp4WithIndexAtEnd(std::string_view head)
{
    // A name that isn't found counts as the largest position: "mdat" at 40 without "moov" in the
    // head gives true, neither of them gives false.
    return head.find("mdat") < head.find("moov") && head.find("ftyp") == 4;
}

} // namespace

B_PlaybackIpError Session::open(const B_PlaybackIpSessionOpenSettings &settings,
                                B_PlaybackIpSessionOpenStatus &status)
{
    const Lock lock(m_mutex);
    if (m_stage == Closed || settings.protocol != B_PlaybackIpProtocol_eHttp)
        return B_ERROR_INVALID_PARAMETER;
    if (m_stage == Opening)
        return B_ERROR_IN_PROGRESS;
    if (m_stage != Fresh) {
        status = {m_http->response().status, m_http->response().head};
        return m_stage == Failed ? B_ERROR_SOCKET_ERROR : B_ERROR_SUCCESS;
    }

    // Written once, before the first thread starts, so connect(), becomeHls() and send() can read
    // it without the lock.
    m_request = settings;
    HttpClient::Settings http{settings.userAgent};
    for (std::string_view lines = settings.additionalHeaders; !lines.empty();)
        http.headers.emplace_back(hls::trimmed(hls::takeUntil(lines, '\n')));
    m_http = std::make_unique<HttpOrigin>(std::move(http));
    return begin(Opening, &Session::connect, Open, B_PlaybackIpEvent_eSessionOpenDone);
}

B_PlaybackIpError Session::setUp(B_PlaybackIpSessionSetupStatus &status)
{
    const Lock lock(m_mutex);
    switch (m_stage) {
    case Open:
        return begin(SettingUp, &Session::examine, SetUp, B_PlaybackIpEvent_eSessionSetupDone);
    case SettingUp:
        return B_ERROR_IN_PROGRESS;
    case SetUp:
        status = m_result;
        return B_ERROR_SUCCESS;
    default:
        return m_stage == Failed ? B_ERROR_SOCKET_ERROR : B_ERROR_INVALID_PARAMETER;
    }
}

B_PlaybackIpError Session::begin(Stage during, bool (Session::*step)(), Stage after,
                                 B_PlaybackIpEventIds event)
{
    m_stage = during;
    // The receiver of the first event may call setUp() on the old thread, which can't join itself,
    // so the new one does. This also keeps the second event behind the first one's return. Moving
    // m_step out first matters: assigning to a thread that is still joinable ends the program.
    m_step = nexus::startThread("ip session", [=, previous = std::move(m_step)]() mutable {
        if (previous.joinable())
            previous.join();
        const bool done = (this->*step)();
        Lock lock(m_mutex);
        if (m_stage == Closed)
            return;
        // Set before the event, so that the receiver's repeated call finds the result.
        m_stage = done ? after : Failed;
        lock.unlock();
        send(event);
    });
    return B_ERROR_IN_PROGRESS;
}

bool Session::connect()
{
    return m_http->open(urlOf(m_request));
}

bool Session::examine()
{
    B_PlaybackIpPsiInfo &psi = m_result.psi;
    const HttpClient::Response &response = m_http->response();
    const std::string head = m_http->head(512);
    psi.hlsSessionEnabled = isPlaylist(head);
    psi.liveChannel = !psi.hlsSessionEnabled && !response.length;
    if (psi.hlsSessionEnabled && !becomeHls())
        return false;
    bmedia_probe_config config;
    config.expects_sound = psi.liveChannel && response.header("Content-Type").compare(0, 6, "audio/") == 0;
    const auto probe = [&] {
        m_http->allowSeeking(isMp4WithIndexAtEnd(head));
        return bmedia_probe_parse(m_probe.get(), origin(), &config);
    };
    // Reading may disprove what the server has said, such as a promise of ranges; the stream is
    // then probed once more with what is known now.
    const auto said = std::pair(m_http->knowsRanges(), m_http->size());
    m_result.stream = probe();
    if (said != std::pair(m_http->knowsRanges(), m_http->size()))
        m_result.stream = probe(); // The film's length may follow from that.
    // An unknown container is no failure: set-up succeeds with a null stream and file, and start()
    // refuses it later.
    if (!m_result.stream)
        return status().failure == StreamFailure::None;
    origin()->rewind();
    describe(*m_result.stream, psi);
    m_file.data = origin();
    m_result.file = &m_file;
    return true;
}

bool Session::becomeHls()
{
    m_http->close();
    {
        // close() reaches only the origin it finds. If it came before, no HLS origin may be
        // opened, as nobody would end it; if it comes later, it finds m_hls and ends the opening
        // below, which therefore runs without the lock.
        const Lock lock(m_mutex);
        if (m_stage == Closed)
            return false;
        m_hls = std::make_unique<HlsOrigin>();
    }
    return m_hls->open(urlOf(m_request), m_request.userAgent);
}

void Session::describe(const bmedia_probe_stream &stream, B_PlaybackIpPsiInfo &psi) const
{
    psi.psiValid = true;
    psi.mpegType =
        stream.type == bstream_mpeg_type_ts ? NEXUS_TransportType_eTs : NEXUS_TransportType_eUnknown;
    psi.transportTimeStampEnabled = stream.ts.packet_length == 192;
    psi.avgBitRate = stream.max_bitrate;
    psi.duration = !m_hls                   ? stream.duration
                   : m_hls->canSeekByTime() ? m_hls->duration()
                                            : B_PLAYBACK_IP_LIVE_HLS_DURATION;
    for (const bmedia_probe_track *track = stream.tracks; track; track = track->next) {
        if (track->type == bmedia_track_type_video && psi.videoPid == 0)
            psi.videoPid = track->number;
        else if (track->type == bmedia_track_type_audio && psi.audioPid == 0)
            psi.audioPid = track->number;
    }
    // Follows the first video track, or the first audio track when there is no video: 256 and 257
    // give 256.
    psi.pcrPid = psi.videoPid != 0 ? psi.videoPid : psi.audioPid;
}

B_PlaybackIpError Session::start(const B_PlaybackIpSessionStartSettings &handles)
{
    // Comes before the lock, which it takes itself. The old pump's thread must be gone before
    // another reads the same origin.
    stop();
    const Lock lock(m_mutex);
    if (m_stage != SetUp || !m_result.stream || !handles.nexusHandlesValid || m_pump)
        return B_ERROR_INVALID_PARAMETER;
    m_handles = handles;
    // The stop() above leaves eOpened as it is, so only a first start gives false here and begins
    // at the HLS start time; later ones go on from m_position.
    const bool again = std::exchange(m_state, B_PlaybackIpState_ePlaying) != B_PlaybackIpState_eOpened;
    if (handles.playback)
        return B_ERROR_SUCCESS;

    Origin *from = origin();
    NEXUS_PlaypumpSettings playpump;
    NEXUS_Playpump_GetSettings(handles.playpump, &playpump);
    if (!again && from->canSeekByTime())
        m_position = m_hls->startTime();
    else if (again && playpump.live)
        from->skipToPresent();
    // Runs on the pump's thread: a receiver that stopped the session here would wait for itself.
    m_pump = std::make_unique<Pump>(*from, handles, m_position, [this, from] {
        B_PlaybackIpStatus end;
        from->report(end);
        send(end.failure == StreamFailure::None ? B_PlaybackIpEvent_eServerEndOfStream
                                                : B_PlaybackIpEvent_eErrorDuringStreamPlayback);
    });
    return B_ERROR_SUCCESS;
}

void Session::stop()
{
    // Its thread is waited for without the lock, which an event's receiver may need.
    std::unique_ptr<Pump> pump;
    // Declared after pump and so released before it is destroyed, which is when the thread is
    // joined.
    const Lock lock(m_mutex);
    m_position = position();
    pump = std::move(m_pump);
    if (m_state != B_PlaybackIpState_eOpened)
        m_state = B_PlaybackIpState_eStopped;
}

void Session::close()
{
    Lock lock(m_mutex);
    m_stage = Closed;
    // With the stage already Closed, a step that this wakes from its waiting ends without an
    // event.
    if (origin())
        origin()->close();
    std::thread step = std::move(m_step);
    // The step needs the lock to finish, and stop() takes it as well.
    lock.unlock();
    stop();
    if (step.joinable())
        step.join();
}

B_PlaybackIpError Session::setPaused(bool paused)
{
    const Lock lock(m_mutex);
    const NEXUS_Error error = m_pump   ? NEXUS_Playpump_SetPause(m_handles.playpump, paused)
                              : paused ? NEXUS_Playback_Pause(m_handles.playback)
                                       : NEXUS_Playback_Play(m_handles.playback);
    if (error)
        return B_ERROR_INVALID_PARAMETER;
    m_state = paused ? B_PlaybackIpState_ePaused : B_PlaybackIpState_ePlaying;
    return B_ERROR_SUCCESS;
}

B_PlaybackIpError Session::seek(const B_PlaybackIpTrickModesSettings &target)
{
    const Lock lock(m_mutex);
    // The sum is unsigned and wraps, so a relative step back works too: from 60000, 4294957296
    // (10000 below zero) leads to 50000.
    const uint32_t to = target.seekPosition + (target.seekPositionIsRelative ? position() : 0);
    if (!m_pump)
        return NEXUS_Playback_Seek(m_handles.playback, to) ? B_ERROR_INVALID_PARAMETER : B_ERROR_SUCCESS;
    if (!origin()->canSeekByTime())
        return B_ERROR_NOT_SUPPORTED;
    // The pump's lock is taken inside the session's. The pump's thread calls back with its own
    // released, so the two can't block each other.
    m_pump->seek(to);
    return B_ERROR_SUCCESS;
}

B_PlaybackIpStatus Session::status() const
{
    const Lock lock(m_mutex);
    B_PlaybackIpStatus status{m_state, position()};
    if (origin())
        origin()->report(status);
    // Must follow report(), whose answer it replaces: with a pump, the stream is over only when
    // the playpump has been given the last byte.
    if (m_pump)
        status.serverClosed = m_pump->hasWrittenAll();
    return status;
}

B_PlaybackIpSettings Session::settings() const
{
    const Lock lock(m_mutex);
    return m_settings;
}

void Session::setSettings(const B_PlaybackIpSettings &settings)
{
    const Lock lock(m_mutex);
    m_settings = settings;
}

void Session::send(B_PlaybackIpEventIds event) const
{
    if (m_request.eventCallback)
        m_request.eventCallback(m_request.context, event);
}

Origin *Session::origin() const
{
    // m_http stays after the change to HLS, as open() still reads its response, so m_hls has to be
    // asked first. Null before open().
    return m_hls ? static_cast<Origin *>(m_hls.get()) : m_http.get();
}

uint32_t Session::position() const
{
    // Needs the caller to hold the lock, or stop() could take the pump away. Without a pump or an
    // answer from the playback, the position saved last counts.
    if (m_pump)
        return m_pump->position();
    NEXUS_PlaybackStatus playback;
    return NEXUS_Playback_GetStatus(m_handles.playback, &playback) ? m_position : playback.position;
}

} // namespace velmo::playbackip
