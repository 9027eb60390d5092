#pragma once

/// A session fetches one stream over HTTP and finds out what it holds. A file of known length is then read by
/// a playback; a live stream, or HLS, is pushed into a playpump.
///
/// Opening and setting up take their time: the first call answers B_ERROR_IN_PROGRESS, an event follows, and
/// the same call then gives the result. Events come on the session's threads; none follows its closing.

#include <bmedia/probe.h>
#include <nexus/playback.h>
#include <streamcatch/streamfailure.h>

#include <optional>
#include <string>

using B_PlaybackIpHandle = struct B_PlaybackIp *;

enum B_PlaybackIpError {
    B_ERROR_SUCCESS = 0,
    B_ERROR_INVALID_PARAMETER = 2,
    B_ERROR_NOT_SUPPORTED = 6,
    B_ERROR_SOCKET_ERROR = 10,
    B_ERROR_IN_PROGRESS = 12,
};

enum B_PlaybackIpEventIds {
    B_PlaybackIpEvent_eSessionOpenDone = 0,
    B_PlaybackIpEvent_eSessionSetupDone = 1,
    /// These two come when a playpump has played all that there was. A playback tells its end itself.
    B_PlaybackIpEvent_eServerEndOfStream = 8,
    B_PlaybackIpEvent_eErrorDuringStreamPlayback = 9,
    B_PlaybackIpEvent_eMax = 15,
};

enum B_PlaybackIpState {
    B_PlaybackIpState_eOpened = 0,
    B_PlaybackIpState_eStopped = 6,
    B_PlaybackIpState_ePlaying = 7,
    B_PlaybackIpState_ePaused = 9,
    B_PlaybackIpState_eMax = 14,
};

enum B_PlaybackIpProtocol { B_PlaybackIpProtocol_eHttp = 3, B_PlaybackIpProtocol_eHttpViaRtsp = 6 };

enum B_PlaybackIpClockRecoveryMode {
    B_PlaybackIpClockRecoveryMode_ePull = 0,
    B_PlaybackIpClockRecoveryMode_ePushWithPcr = 1,
    B_PlaybackIpClockRecoveryMode_ePushWithTimeStamps = 2,
};

/// Kept for the caller: a PC's clock follows the data, and the handles given at the start tell who reads.
struct B_PlaybackIpSettings {
    B_PlaybackIpClockRecoveryMode ipMode = B_PlaybackIpClockRecoveryMode_ePull;
    bool useNexusPlaypump = false;
    bool enableBuffering = false;
};

struct B_PlaybackIpSessionOpenSettings {
    /// An IPv6 address without brackets.
    std::string host;
    unsigned port = 80;
    /// "name:password", percent-encoded; empty for none.
    std::string login;
    B_PlaybackIpProtocol protocol = B_PlaybackIpProtocol_eHttp;
    /// TLS, with the server's certificate checked.
    bool secure = false;
    /// Path and query, percent-encoded. A fragment is not sent, and holds the options of an HLS stream.
    std::string uri;
    /// Lines, each with its end.
    std::string additionalHeaders;
    std::string userAgent;
    void (*eventCallback)(void *context, B_PlaybackIpEventIds event) = nullptr;
    void *context = nullptr;
};

/// Also after a failure.
struct B_PlaybackIpSessionOpenStatus {
    int statusCode = 0;
    /// Of the last answer, after redirects.
    std::string responseHeaders;
};

struct B_PlaybackIpSessionSetupSettings {
    /// A hint that a PC doesn't need.
    NEXUS_TransportType contentTypeHint = NEXUS_TransportType_eUnknown;
};

/// The duration of an HLS stream that is live.
constexpr unsigned B_PLAYBACK_IP_LIVE_HLS_DURATION = 9999999;

struct B_PlaybackIpPsiInfo {
    bool psiValid = false;
    /// Unknown for all but a transport stream; the probe's record names the others.
    NEXUS_TransportType mpegType = NEXUS_TransportType_eUnknown;
    bool transportTimeStampEnabled = false;
    /// The server has named no length.
    bool liveChannel = false;
    bool hlsSessionEnabled = false;
    /// A PC plays no DASH, and asks no server to wind for it.
    bool mpegDashSessionEnabled = false;
    unsigned numPlaySpeedEntries = 0;
    /// Milliseconds, and bits per second; 0 when unknown.
    unsigned duration = 0;
    unsigned avgBitRate = 0;
    /// Of the first tracks; 0 for none.
    unsigned videoPid = 0;
    unsigned audioPid = 0;
    unsigned pcrPid = 0;
};

/// The pointers last until the session is closed.
struct B_PlaybackIpSessionSetupStatus {
    B_PlaybackIpPsiInfo psi;
    NEXUS_FilePlayHandle file = nullptr;
    /// Null when the bytes are no known container.
    const bmedia_probe_stream *stream = nullptr;
};

/// Without a playback the session fills the playpump, which must be started.
struct B_PlaybackIpSessionStartSettings {
    bool nexusHandlesValid = false;
    NEXUS_PlaypumpHandle playpump = nullptr;
    NEXUS_PlaybackHandle playback = nullptr;
    NEXUS_SimpleVideoDecoderHandle videoDecoder = nullptr;
    NEXUS_SimpleAudioDecoderHandle audioDecoder = nullptr;
    NEXUS_StcChannelHandle stcChannel = nullptr;
    NEXUS_TransportType mpegType = NEXUS_TransportType_eUnknown;
};

enum B_PlaybackIpPauseMethod { B_PlaybackIpPauseMethod_eDisconnect = 0, B_PlaybackIpPauseMethod_eStall = 1 };

struct B_PlaybackIpTrickModesSettings {
    /// A PC always stalls the connection.
    B_PlaybackIpPauseMethod pauseMethod = B_PlaybackIpPauseMethod_eStall;
    /// Milliseconds.
    uint32_t seekPosition = 0;
    bool seekPositionIsRelative = false;
};

struct B_PlaybackIpStatus {
    B_PlaybackIpState ipState = B_PlaybackIpState_eOpened;
    /// Milliseconds.
    uint32_t position = 0;
    /// Of an HLS stream that can be sought in: milliseconds, and more as it grows. Else 0.
    uint32_t duration = 0;
    /// Milliseconds: where its newest part begins, as long as it grows.
    std::optional<uint32_t> newestPosition = std::nullopt;
    /// Bytes read ahead.
    size_t curBufferDepth = 0;
    size_t maxBufferDepth = 0;
    /// Nothing is left to wait for from the server.
    bool serverClosed = false;
    uint64_t totalConsumed = 0;
    unsigned numRecvTimeouts = 0;
    /// The server serves no parts of the file, whatever it has promised.
    bool cannotSeek = false;
    /// Why opening or setting up failed, or why the stream ends before its time.
    velmo::StreamFailure failure = velmo::StreamFailure::None;
};

B_PlaybackIpHandle B_PlaybackIp_Open();
/// Closes its session too.
B_PlaybackIpError B_PlaybackIp_Close(B_PlaybackIpHandle handle);
B_PlaybackIpError B_PlaybackIp_GetSettings(B_PlaybackIpHandle handle, B_PlaybackIpSettings *settings);
B_PlaybackIpError B_PlaybackIp_SetSettings(B_PlaybackIpHandle handle, const B_PlaybackIpSettings *settings);
B_PlaybackIpError B_PlaybackIp_GetStatus(B_PlaybackIpHandle handle, B_PlaybackIpStatus *status);

/// One session for each handle.
B_PlaybackIpError B_PlaybackIp_SessionOpen(B_PlaybackIpHandle handle,
                                           const B_PlaybackIpSessionOpenSettings *settings,
                                           B_PlaybackIpSessionOpenStatus *status);
B_PlaybackIpError B_PlaybackIp_SessionSetup(B_PlaybackIpHandle handle,
                                            const B_PlaybackIpSessionSetupSettings *settings,
                                            B_PlaybackIpSessionSetupStatus *status);
/// May be called again, with or without a stop: it goes on where it was, for a live playpump with what comes
/// next.
B_PlaybackIpError B_PlaybackIp_SessionStart(B_PlaybackIpHandle handle,
                                            const B_PlaybackIpSessionStartSettings *settings);
/// Called before the playpump's, or what it pushes last is lost. The connection stays. These two may be
/// called in any state, but not from an event.
B_PlaybackIpError B_PlaybackIp_SessionStop(B_PlaybackIpHandle handle);
/// Stop the playback that reads it first.
B_PlaybackIpError B_PlaybackIp_SessionClose(B_PlaybackIpHandle handle);

B_PlaybackIpError B_PlaybackIp_GetTrickModeSettings(B_PlaybackIpHandle handle,
                                                    B_PlaybackIpTrickModesSettings *settings);
B_PlaybackIpError B_PlaybackIp_Play(B_PlaybackIpHandle handle);
B_PlaybackIpError B_PlaybackIp_Pause(B_PlaybackIpHandle handle,
                                     const B_PlaybackIpTrickModesSettings *settings);
B_PlaybackIpError B_PlaybackIp_Seek(B_PlaybackIpHandle handle,
                                    const B_PlaybackIpTrickModesSettings *settings);
