// The browser engine's video backend: plays the media elements of pages on the chip's decoders.

#include "instance.h"
#include "trace.h"
#include "videowindow.h"

#include <browserengine/videobackend.h>

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstring>

using namespace velmo::videoplane;

namespace {

// Searched for inside the type a page gives, so parameters after it don't matter: video/mp4 is
// also found in a string that goes on with a codec list.
constexpr const char *PlayableTypes[] = {"video/mp4",   "video/quicktime", "video/x-msvideo", "video/mpeg",
                                         "audio/mpeg",  "audio/mp3",       "audio/mp4",       "audio/m4a",
                                         "audio/x-m4a", "audio/aac",       "audio/x-wav",     "audio/wav"};
/// How the names begin under which pages know what the chip decodes.
constexpr const char *PlayableCodecs[] = {"avc", "mp4v", "mp4a", "mp3", "ac-3", "ec-3", "dts"};

/// 1 stands for square pixels.
constexpr struct {
    NEXUS_AspectRatio code;
    double aspect;
    const char *name;
} Aspects[] = {
    {NEXUS_AspectRatio_eUnknown, 1, "1:1 (unknown)"},
    {NEXUS_AspectRatio_eSquarePixel, 1, "1:1"},
    {NEXUS_AspectRatio_e4x3, 4.0 / 3, "4:3"},
    {NEXUS_AspectRatio_e16x9, 16.0 / 9, "16:9"},
};

/// PCM has a number there.
bool isWavCodec(const char *type, const char *codec)
{
    // The comparison is exact, and counts only beside a type with wav in it: codec 1 passes for
    // audio/wav, not for video/mp4.
    return std::strcmp(codec, "1") == 0 && std::strstr(type, "wav");
}

// Filled in by VideoInitialize(), which has to run before MyNew(), since the reports of the
// instances go through it.
VideoHost host;

Instance &instanceOf(_OVB *handle)
{
    // Valid from MyNew() to MyDestroy(), which leaves a null pointer behind.
    return *static_cast<Instance *>(handle->instance);
}

int result(bool success)
{
    return success ? 0 : -1;
}

int MyNew(_OVB *handle, int count, const char *const *names, const char *const *values, int isAudio)
{
    TRACE("%p, thread %lx, %d values, audio %d", handle, pthread_self(), count, isAudio);
    int64_t totalSize = 0;
    for (int i = 0; i < count; ++i) {
        TRACE("*** %s = %s ***", names[i], values[i]);
        // Digits are read up to the first other character. Text that doesn't begin with a number,
        // or holds one too large, leaves 0; a negative size is raised to 0 below.
        if (std::strcmp(names[i], "Content-Size") == 0)
            std::from_chars(values[i], values[i] + std::strlen(values[i]), totalSize);
    }
    // The report keeps the handle, which therefore has to outlast the instance.
    handle->instance = new Instance(std::max<int64_t>(totalSize, 0), [handle](int state, void *reader) {
        host.stateChanged(handle, state, reader);
    });
    return 0;
}

int MyDestroy(_OVB *handle)
{
    TRACE("%p", handle);
    delete static_cast<Instance *>(handle->instance);
    // A second call then deletes null, which does nothing.
    handle->instance = nullptr;
    return 0;
}

int MyPlay(_OVB *handle)
{
    TRACE("%p", handle);
    return result(instanceOf(handle).play());
}

int MyPause(_OVB *handle)
{
    TRACE("%p", handle);
    return result(instanceOf(handle).pause());
}

int MyNeedData(_OVB *handle, int64_t *offset, int32_t *size, void *reader)
{
    TRACE("%p, reader %p", handle, reader);
    return instanceOf(handle).feed().needData(reader, offset, size);
}

int MyWrite(_OVB *handle, const void *data, int32_t size, int64_t offset, int status, void *reader, int *more)
{
    TRACE("thread %lx, %p, %d bytes at %" PRId64 ", reader %p", pthread_self(), handle, size, offset, reader);
    return instanceOf(handle).feed().write(reader, data, size, offset, status, more);
}

int MyGetPosition(_OVB *handle, double *seconds)
{
    // An unknown position fails, but 0 is still written.
    const std::optional<double> position = instanceOf(handle).position();
    *seconds = position.value_or(0);
    TRACE("%p, %.0f", handle, *seconds);
    return result(position.has_value());
}

int MySetPosition(_OVB *handle, double seconds)
{
    TRACE("%p, %.3f", handle, seconds);
    return result(instanceOf(handle).seek(seconds));
}

// Succeeds even while the duration is unknown; the caller has to test for not a number.
int MyGetDuration(_OVB *handle, double *seconds)
{
    *seconds = instanceOf(handle).duration();
    TRACE("%p, %.3f", handle, *seconds);
    return 0;
}

double aspectOf(const NEXUS_VideoDecoderStatus &status)
{
    // eUnknown is in the table too and gives 1 at once; the display size counts only for codes
    // that aren't listed. There, 221 by 100 gives 2.21.
    for (const auto &[code, aspect, name] : Aspects) {
        if (code == status.aspectRatio) {
            TRACE("aspect: %s", name);
            return aspect;
        }
    }
    if (status.display.width && status.display.height)
        return double(status.display.width) / status.display.height;
    TRACE("ERROR: unknown aspect ratio, setting 1:1");
    return 1;
}

int MyGetNativeSize(_OVB *handle, int *width, int *height, double *aspect)
{
    TRACE("%p", handle);
    // Asked for once, so that size and aspect come from the same status. Without one, the outputs
    // still get 0, 0 and 1 before the call fails.
    const std::optional<NEXUS_VideoDecoderStatus> status = instanceOf(handle).pictureStatus();
    *width = status ? status->source.width : 0;
    *height = status ? status->source.height : 0;
    *aspect = status ? aspectOf(*status) : 1;
    if (!status) {
        TRACE("Native size not known yet");
        return -1;
    }
    TRACE("- width: %d", *width);
    TRACE("- height: %d", *height);
    return 0;
}

int MySetDisplayRect(_OVB *handle, const GOGI_Rect *display, const GOGI_Rect *clip, void *)
{
    TRACE("%p, %dx%d at %d,%d", handle, display->width, display->height, display->x, display->y);
    return result(placeVideoWindow(*display, *clip));
}

int MySetVolume(_OVB *handle, double)
{
    TRACE("%p", handle);
    return 0;
}

int MySetPlaybackRate(_OVB *handle, double)
{
    TRACE("%p", handle);
    return 0;
}

int MyGetFrame(_OVB *handle, void *)
{
    TRACE("%p", handle);
    return -1;
}

int MyGetSeekableTimeRanges(_OVB *handle, int *count, const double **starts, const double **ends)
{
    TRACE("%p", handle);
    Instance &instance = instanceOf(handle);
    // Refreshed at each call, as the duration may become known later. The engine gets pointers
    // into the instance: they hold until MyDestroy(), and another call may change the end they
    // show. A duration of 12.5 gives one range, 0 to 12.5.
    instance.seekable.end = instance.duration();
    *count = std::isnan(instance.seekable.end) ? 0 : 1;
    *starts = &instance.seekable.start;
    *ends = &instance.seekable.end;
    return 0;
}

int MyGetBufferedTimeRanges(_OVB *handle, int *count, const double **starts, const double **ends)
{
    // A sound in memory is buffered as a whole, so both ranges are the same; for all else the call
    // fails.
    return instanceOf(handle).isInMemory() ? MyGetSeekableTimeRanges(handle, count, starts, ends) : -1;
}

int MyGetPreloadSize(_OVB *handle, double, int64_t *)
{
    TRACE("%p", handle);
    return -1;
}

} // namespace

int VideoInitialize(const VideoHost *engine, VideoBackend *backend)
{
    TRACE("%p, %p", engine, backend);
    if (!engine || !backend)
        return -1;
    // A copy, so that later reports don't need the engine's own struct to stay. The backend's
    // entries below are set by position: their order must follow VideoBackend, with the buffered
    // ranges ahead of the seekable ones.
    host = *engine;
    *backend = {VIDEO_INTERFACE_VERSION,
                sizeof *backend,
                MyNew,
                MyDestroy,
                MyPlay,
                MyPause,
                MyNeedData,
                MyWrite,
                MyGetPosition,
                MySetPosition,
                MyGetDuration,
                MyGetNativeSize,
                MySetDisplayRect,
                MySetVolume,
                MySetPlaybackRate,
                MyGetFrame,
                MyGetBufferedTimeRanges,
                MyGetSeekableTimeRanges,
                MyGetPreloadSize};
    TRACE("Version: %i", host.version);
    TRACE("Sizes: %i %i", host.size, backend->size);
    return 0;
}

int VideoShutdown()
{
    TRACE("done");
    return 0;
}

int VideoCanPlayType(const char *type, int codecCount, const char *const *codecs)
{
    TRACE("%s", type);
    // The whole string is searched, so either word among the parameters refuses the type as well.
    if (std::strstr(type, "webm") || std::strstr(type, "ogg"))
        return -1;
    // One codec that isn't known refuses the type; with an empty list the type alone decides.
    for (int i = 0; i < codecCount; ++i) {
        TRACE("codecs[%d]: %s", i, codecs[i]);
        if (!isWavCodec(type, codecs[i]) &&
            std::none_of(std::begin(PlayableCodecs), std::end(PlayableCodecs), [&](const char *known) {
                // Only the beginning has to match, as a profile may follow it: avc1.42E01E passes
                // through avc, while vp8 matches none.
                return std::strncmp(codecs[i], known, std::strlen(known)) == 0;
            }))
            return -1;
    }
    const bool known = std::any_of(std::begin(PlayableTypes), std::end(PlayableTypes),
                                   [&](const char *playable) { return std::strstr(type, playable); });
    TRACE(known ? "- YES" : "- NO");
    return result(known);
}

// Refuses every address, which leaves VideoCanPlayType() as the one check that can accept
// something.
int VideoCanPlayUrl(const char *)
{
    TRACE("- NO");
    return -1;
}
