#pragma once

/// The enums of media playback, each in a holder whose name QML uses: `MediaStatus.LoadedMedia`.

#include <QObject>

namespace velmo {

class MediaType : public QObject {
    Q_OBJECT
public:
    enum Type { None, Video, Music, LiveTv };
    Q_ENUM(Type)
};

class MediaState : public QObject {
    Q_OBJECT
public:
    enum State { StoppedState, PlayingState, PausedState };
    Q_ENUM(State)
};

class MediaStatus : public QObject {
    Q_OBJECT
public:
    enum Status { NoMedia, LoadingMedia, LoadedMedia, StalledMedia, EndOfMedia, StoppedMedia, InvalidMedia };
    Q_ENUM(Status)
};

class MediaError : public QObject {
    Q_OBJECT
public:
    enum Error {
        NoError,
        ResourceError,
        FormatError,
        NetworkError,
        AccessDeniedError,
        ServiceMissingError,
        OpenCanceled,
        SystemError
    };
    Q_ENUM(Error)

    /// What the viewer can be told. An item that doesn't open is a FormatError, whatever its cause.
    enum Cause {
        UnknownCause,
        MissingOrDamaged,
        UnsupportedFormat,
        NoAnswer,
        NotOnServer,
        RefusedByServer,
        ServerFault,
        UntrustedServer,
        ConnectionLost,
        NetworkDown
    };
    Q_ENUM(Cause)
};

class MediaTrackType : public QObject {
    Q_OBJECT
public:
    enum Type { TRACK_TYPE_VIDEO, TRACK_TYPE_AUDIO, TRACK_TYPE_PCR, TRACK_TYPE_SUBTITLES, TRACK_TYPE_OTHER };
    Q_ENUM(Type)
};

struct MediaOpenResult {
    enum OpenResult {
        OpenInvalidInput,
        OpenSuccess,
        OpenFailed,
        OpenRedirect, ///< The input changed the item, which is to be opened again with a new input.
        OpenNoMedia,
        OpenInvalidUrl,
        OpenAborted
    };
};

} // namespace velmo
