#pragma once

/// The engine plays no media itself. It loads $OPERA_DIR/video/videoplane.so, makes an instance there for a
/// page's media element, and fetches the bytes that the instance asks for. Its calls come on the engine's
/// thread and answer 0 or -1.

#include <browserengine/gogi.h>

/// The engine's handle of one media element.
struct _OVB {
    /// The backend's own.
    void *instance;
};

enum VideoState {
    VIDEO_STATE_READY = 4,
    VIDEO_STATE_CHANGED = 5, ///< it plays, or the stream's size is known or new
    VIDEO_STATE_ERROR = 6,
    VIDEO_STATE_ENDED = 7,
    /// The engine calls needData with that reader, then write until `more` is 0 or the stream ends.
    VIDEO_STATE_WANTS_DATA = 8,
    VIDEO_STATE_SEEKED = 10
};

enum VideoWriteStatus { VIDEO_WRITE_FAILED = -1, VIDEO_WRITE_DATA = 0, VIDEO_WRITE_ENDED = 1 };

constexpr int32_t VIDEO_INTERFACE_VERSION = 259;

struct VideoHost {
    int32_t size;
    int32_t version;
    /// From any thread, until destroy returns; the engine acts in its next slice.
    void (*stateChanged)(_OVB *handle, int state, void *reader);
};

struct VideoBackend {
    int32_t version;
    int32_t size;
    /// The names are "Content-Size" and "Content-Type".
    int (*create)(_OVB *, int count, const char *const *names, const char *const *values, int isAudio);
    int (*destroy)(_OVB *);
    /// Takes the chip's decoders, unless it is a short sound, and keeps them until it is destroyed.
    int (*play)(_OVB *);
    int (*pause)(_OVB *);
    int (*needData)(_OVB *, int64_t *offset, int32_t *size, void *reader);
    int (*write)(_OVB *, const void *data, int32_t size, int64_t offset, int status, void *reader, int *more);
    int (*getPosition)(_OVB *, double *seconds);
    int (*setPosition)(_OVB *, double seconds);
    int (*getDuration)(_OVB *, double *seconds);
    int (*getNativeSize)(_OVB *, int *width, int *height, double *aspect);
    /// Where the picture lies on the screen, and the part of that which shows; empty when none does.
    int (*setDisplayRect)(_OVB *, const GOGI_Rect *display, const GOGI_Rect *clip, void *userData);
    int (*setVolume)(_OVB *, double volume);
    int (*setPlaybackRate)(_OVB *, double rate);
    int (*getFrame)(_OVB *, void *buffer);
    /// In seconds; the arrays last until the instance's next call. Fails but for a short sound, which is in
    /// memory as a whole, needs no decoders and plays over all else.
    int (*getBufferedTimeRanges)(_OVB *, int *count, const double **starts, const double **ends);
    int (*getSeekableTimeRanges)(_OVB *, int *count, const double **starts, const double **ends);
    int (*getPreloadSize)(_OVB *, double seconds, int64_t *bytes);
};

#pragma GCC visibility push(default)
extern "C" {
int VideoInitialize(const VideoHost *host, VideoBackend *backend);
int VideoShutdown();
/// 0 when it can.
int VideoCanPlayType(const char *type, int codecCount, const char *const *codecs);
/// 0 when the backend would fetch this address itself.
int VideoCanPlayUrl(const char *url);
}
#pragma GCC visibility pop
