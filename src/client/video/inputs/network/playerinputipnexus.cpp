// Opening and closing the session.

#include "playerinputipnexus.h"

#include "http/httpresponseheader.h"
#include "video/mediaitem.h"

#include <basekit/logger.h>

#include <QDeadlineTimer>
#include <QRegularExpression>

namespace velmo {

namespace {

// HTTP over TLS runs under this value too; requestFor() sets secure for it.
constexpr auto protocolUsed = B_PlaybackIpProtocol_eHttp;
// Counts for each await(), so opening and setting up may together take 180 seconds.
constexpr int callLimitMs = 90000;

// The match is exact, upper and lower case included, which is why one playlist type stands here in
// two spellings. The result is only a hint for the session's setup.
const struct {
    const char *contentType;
    int transportType;
} mimeTypes[] = {
    {"video/MP2T", NEXUS_TransportType_eTs},
    {"video/m2ts", NEXUS_TransportType_eTs},
    {"video/mpeg", NEXUS_TransportType_eTs},
    {"audio/mpeg", NEXUS_TransportType_eTs},
    {"audio/mp4", NEXUS_TransportType_eTs},
    {"application/vnd.apple.mpegurl", NEXUS_TransportType_eTs},
    {"application/x-mpegurl", NEXUS_TransportType_eTs},
    {"application/x-mpegURL", NEXUS_TransportType_eTs},
    {"video/vnd.dlna.mpeg-tts", NEXUS_TransportType_eTs},
    {"video/x-ms-vob", NEXUS_TransportType_eVob},
    {"video/x-ms-asf", NEXUS_TransportType_eAsf},
    {"video/x-msvideo", NEXUS_TransportType_eAvi},
    {"video/quicktime", NEXUS_TransportType_eMp4},
    {"video/mp4", NEXUS_TransportType_eMp4},
    {"video/x-m4v", NEXUS_TransportType_eMp4},
    {"video/x-flv", NEXUS_TransportType_eFlv},
    {"video/x-matroska", NEXUS_TransportType_eMkv},
    {"audio/vnd.wave", NEXUS_TransportType_eWav},
    {"video/x-pn-realvideo", NEXUS_TransportType_eRmff},
    {"audio/ogg", NEXUS_TransportType_eOgg},
    {"video/ogg", NEXUS_TransportType_eOgg},
    {"audio/flac", NEXUS_TransportType_eFlac},
    {"audio/x-aiff", NEXUS_TransportType_eAiff},
    {"audio/ape", NEXUS_TransportType_eAiff},
};

bool isOverHttp(B_PlaybackIpProtocol protocol)
{
    return protocol == B_PlaybackIpProtocol_eHttp || protocol == B_PlaybackIpProtocol_eHttpViaRtsp;
}

// An https address without a port gets 443, another gets 80. The uri keeps path and query but
// neither scheme nor host.
B_PlaybackIpSessionOpenSettings requestFor(const MediaItem &item)
{
    const QUrl url = item.url();
    B_PlaybackIpSessionOpenSettings request;
    request.host = url.host(QUrl::FullyEncoded).toStdString();
    request.secure = url.scheme() == "https";
    request.port = url.port(request.secure ? 443 : 80);
    request.login = url.userInfo(QUrl::FullyEncoded).toStdString();
    request.protocol = protocolUsed;
    // Addresses from a media server's listing may still be escaped for XML.
    request.uri =
        url.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority).replace("&amp;", "&").toStdString();
    request.additionalHeaders = "transferMode.dlna.org: Streaming\r\n";
    request.userAgent = item.userAgent().toStdString();
    logInfo() << "Session info:"
              << "address:" << url.host() << "port:" << request.port
              << "url: " << url.path(QUrl::FullyEncoded) << "userAgent:" << item.userAgent();
    return request;
}

// For the log. The whole line goes, whatever its case: Set-Cookie: id=5 becomes Set-Cookie: ***.
QString withoutCookies(QString header)
{
    return header.replace(QRegularExpression("(?im)^(set-cookie2?:).*$"), "\\1 ***");
}

} // namespace

PlayerInputIPNexus::PlayerInputIPNexus(Kind kind) : PlayerInputNexus(kind)
{
    logInfo() << "Player Input: HTTP Nexus";
    BKNI_CreateEvent(&m_wakeUp);
}

PlayerInputIPNexus::~PlayerInputIPNexus()
{
    // The session goes first, because its threads may still set the event through the callback.
    B_PlaybackIp_Close(m_session);
    BKNI_DestroyEvent(m_wakeUp);
}

// A cancel outweighs any result, success too. Whatever isn't a success stops the session, but its
// handle stays until the destructor closes it.
MediaOpenResult::OpenResult PlayerInputIPNexus::open(MediaItem &item)
{
    MediaOpenResult::OpenResult result = openAndSetUp(item);
    if (m_aborted) {
        logInfo() << "B_PlaybackIp_SessionOpen canceled";
        result = MediaOpenResult::OpenAborted;
    }
    if (result != MediaOpenResult::OpenSuccess)
        stop(false);
    return result;
}

// The headers come first because they yield the hint that the setup needs; the setup's stream
// information then decides duration, seeking and how the chip is fed.
MediaOpenResult::OpenResult PlayerInputIPNexus::openAndSetUp(MediaItem &item)
{
    m_session = B_PlaybackIp_Open();
    const std::optional<QString> header = openSession(item);
    if (!header)
        return MediaOpenResult::OpenFailed;
    NEXUS_TransportType hint = NEXUS_TransportType_eUnknown;
    bool timeStamps = false;
    parseResponseHeader(*header, hint, timeStamps);

    const std::optional<B_PlaybackIpSessionSetupStatus> setup = setUpSession(hint);
    if (!setup)
        return MediaOpenResult::OpenFailed;
    m_psi = setup->psi;
    m_inputHandle = setup->file;
    // A live playlist is known by a special duration, which must not reach m_duration: that
    // becomes 0. Otherwise the session's own value counts, or the item's where the session says 0.
    const bool isLiveHls = m_psi.hlsSessionEnabled && m_psi.duration == B_PLAYBACK_IP_LIVE_HLS_DURATION;
    m_duration = isLiveHls ? 0 : m_psi.duration != 0 ? m_psi.duration : item.duration();
    m_seekable = m_seekable && !m_psi.liveChannel && !isLiveHls;
    // A finished playlist sent as text/plain without Accept-Ranges leaves m_seekable false above,
    // and gets it here.
    if (m_psi.hlsSessionEnabled && !isLiveHls && !isLive())
        m_seekable = true; // Whatever type the server gives its playlists.

    if (!setup->stream || !parseBMediaStream(setup->stream, item)) {
        logError() << (setup->stream ? "parseBMediaStream failed" : "stream data is empty");
        m_openFailure = MediaError::UnsupportedFormat;
        return MediaOpenResult::OpenNoMedia;
    }

    // Only the mode it writes matters here, not the answer. Both choices go into m_settings and
    // are handed over together in the one SetSettings call.
    useLiveModeForIpPlayback(m_psi, protocolUsed, m_settings.ipMode, timeStamps);
    logInfo() << "playback ip clock recovery mode" << int(m_settings.ipMode);
    m_settings.useNexusPlaypump = useNexusPlaypumpForIpPlayback(m_psi, protocolUsed);
    B_PlaybackIp_SetSettings(m_session, &m_settings);
    return MediaOpenResult::OpenSuccess;
}

std::optional<QString> PlayerInputIPNexus::openSession(const MediaItem &item)
{
    B_PlaybackIpSessionOpenSettings request = requestFor(item);
    // Needed for a call that doesn't finish at once: the callback is what wakes await(), and
    // context leads it back to this input.
    request.eventCallback = playbackIpEventCallback;
    request.context = this;
    B_PlaybackIpSessionOpenStatus answer;
    emit debugInfo("Open HTTP session");
    // request and answer live here, outside the call, because await() may repeat it with the same
    // two.
    const B_PlaybackIpError result =
        await([&] { return B_PlaybackIp_SessionOpen(m_session, &request, &answer); });
    if (m_aborted)
        return std::nullopt;

    const QString header = QString::fromStdString(answer.responseHeaders);
    if (result != B_ERROR_SUCCESS) {
        emit debugInfo("HTTP open failed");
        logError() << "Session Open call failed:" << int(result) << "HTTP Status" << answer.statusCode;
        handleOpenFailure(header);
        return std::nullopt;
    }
    emit debugInfo("HTTP session open");
    logInfo() << "Session Open call succeeded, HTTP status code" << answer.statusCode;
    logInfo() << "Response Header is... " << withoutCookies(header);
    return header;
}

std::optional<B_PlaybackIpSessionSetupStatus> PlayerInputIPNexus::setUpSession(NEXUS_TransportType hint)
{
    const B_PlaybackIpSessionSetupSettings settings{hint};
    B_PlaybackIpSessionSetupStatus setup;
    const B_PlaybackIpError result =
        await([&] { return B_PlaybackIp_SessionSetup(m_session, &settings, &setup); });
    if (result == B_ERROR_SUCCESS)
        return setup;
    if (!m_aborted)
        logError() << "Session Setup call failed: rc " << int(result);
    return std::nullopt;
}

// The call runs at least once, and again after each wake-up, by event, cancel or timeout. The
// limit spans all rounds: after an event at 30 seconds, at most 60 are left to wait.
B_PlaybackIpError PlayerInputIPNexus::await(const std::function<B_PlaybackIpError()> &call)
{
    const QDeadlineTimer limit(callLimitMs);
    B_PlaybackIpError result = call();
    while (result == B_ERROR_IN_PROGRESS && !m_aborted && !limit.hasExpired()) {
        BKNI_WaitForEvent(m_wakeUp, int(limit.remainingTime()));
        result = call();
    }
    if (result == B_ERROR_IN_PROGRESS)
        m_openFailure = MediaError::NoAnswer;
    return result;
}

// Runs on the session's threads, so it only touches the atomic m_lastEvent, which iseof() reads,
// and the event that await() sleeps on. The value is stored before the wake-up.
void PlayerInputIPNexus::playbackIpEventCallback(void *input, B_PlaybackIpEventIds event)
{
    logDebug() << "event" << int(event);
    auto *self = static_cast<PlayerInputIPNexus *>(input);
    self->m_lastEvent = event;
    BKNI_SetEvent(self->m_wakeUp);
}

// Sets both outputs and can only turn m_seekable on. A type that isn't in the table is logged and
// stays unknown, without failing the open. timeStamps is always false here; an override may say
// otherwise.
void PlayerInputIPNexus::parseResponseHeader(const QString &text, NEXUS_TransportType &type, bool &timeStamps)
{
    const HttpResponseHeader header(text);
    const QString contentType = header.value("Content-Type");
    // With a part of the file, most servers don't say any more that they serve parts.
    if (header.value("Accept-Ranges") == "bytes" || header.hasKey("Content-Range") ||
        contentType == "application/x-mpegURL" || contentType == "application/vnd.apple.mpegurl") {
        logInfo() << "Stream is seekable";
        m_seekable = true;
    }
    readConnectionId(header);

    timeStamps = false;
    type = NEXUS_TransportType_eUnknown;
    for (const auto &row : mimeTypes) {
        if (contentType == row.contentType)
            type = NEXUS_TransportType(row.transportType);
    }
    if (type == NEXUS_TransportType_eUnknown)
        logError() << "COULD not find nexus transport type for" << contentType << "should we add it?";
}

void PlayerInputIPNexus::readConnectionId(const HttpResponseHeader &header)
{
    if (!header.hasKey("scid.dlna.org"))
        return;
    logInfo() << "connection id" << header.value("scid.dlna.org");
    m_connectionId = header.value("scid.dlna.org").toInt();
}

// Anything but a transport stream is pulled. Over HTTP, a live channel is pushed, by PCR without
// transport time stamps and by time stamps with them; other transport streams are pulled unless
// timeStamps is set. The answer is true for the push modes.
bool PlayerInputIPNexus::useLiveModeForIpPlayback(const B_PlaybackIpPsiInfo &psi,
                                                  B_PlaybackIpProtocol protocol,
                                                  B_PlaybackIpClockRecoveryMode &mode, bool timeStamps)
{
    if (psi.mpegType != NEXUS_TransportType_eTs)
        mode = B_PlaybackIpClockRecoveryMode_ePull;
    else if (!isOverHttp(protocol) || (psi.liveChannel && !psi.transportTimeStampEnabled))
        mode = B_PlaybackIpClockRecoveryMode_ePushWithPcr;
    else
        mode = psi.liveChannel || timeStamps ? B_PlaybackIpClockRecoveryMode_ePushWithTimeStamps
                                             : B_PlaybackIpClockRecoveryMode_ePull;
    return mode != B_PlaybackIpClockRecoveryMode_ePull;
}

// Over HTTP, a plain file with fewer than two play speed entries answers false; HLS, DASH and live
// channels answer true.
bool PlayerInputIPNexus::useNexusPlaypumpForIpPlayback(const B_PlaybackIpPsiInfo &psi,
                                                       B_PlaybackIpProtocol protocol)
{
    return !isOverHttp(protocol) || psi.numPlaySpeedEntries >= 2 || psi.hlsSessionEnabled ||
           psi.mpegDashSessionEnabled || psi.liveChannel;
}

// Two separate jobs. With cancel, which may come from another thread, it leaves the session alone
// and sets the flag before the wake-up, so that await() finds it. The flag is not lowered again,
// so a later open() is aborted too. Without cancel it stops the session.
void PlayerInputIPNexus::stop(bool cancel)
{
    if (cancel) {
        m_aborted = true;
        BKNI_SetEvent(m_wakeUp);
    } else if (m_session) {
        logDebug() << "B_PlaybackIp_SessionStop. state" << int(playbackIPState());
        B_PlaybackIp_SessionStop(m_session);
    }
}

// Ends the session but keeps the handle, which the destructor closes.
void PlayerInputIPNexus::close()
{
    B_PlaybackIp_SessionClose(m_session);
}

} // namespace velmo
