/*
 * Turns the bytes behind a reader into a Result: container, length, bit rate and a linked list of
 * tracks. bmedia_probe_parse opens a Container, and describe fills the Result from libavformat's
 * context, after reading some packets where the header leaves gaps. For MP4, findMp4Boxes then
 * looks up the boxes through the reader itself, which moves its place without libavformat knowing,
 * so it comes last. The probe owns the results, and the pointers handed out stay good until the
 * result is freed or the probe destroyed.
 */
#include "codecs.h"

#include <bmedia/bmp4.h>
#include <bmedia/container.h>
#include <libav/libav.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <list>
#include <string>
#include <thread>

namespace velmo::bmedia {
namespace {

/// A result, with all that it points to.
struct Result : bmedia_probe_stream {
    // The tracks are chained by address, which a list keeps while it grows. A copied Result would
    // still point into the old one.
    std::list<bmedia_probe_track> trackStore;
    // The ID3 frames point into these strings; in a vector, short ones would move as it grows.
    std::list<std::string> textStore;
};

// Negative values become 0 and those too large UINT_MAX, so 5,000,000,000 gives 4,294,967,295
// instead of wrapping round.
unsigned clamped(int64_t value)
{
    return unsigned(std::clamp<int64_t>(value, 0, UINT_MAX));
}

/// Fewer bytes only at the end, on failure, or when a slow reader has had ten seconds.
size_t readFully(bfile_io_read *reader, uint8_t *buffer, size_t size)
{
    size_t done = 0;
    // The pauses add up over the whole call, and bytes that arrive in between don't reset them:
    // 2000 of 5 ms make the ten seconds.
    for (int pauses = 0; done < size && pauses < 2000;) {
        const ssize_t count = reader->read(reader, buffer + done, size - done);
        if (count > 0) {
            done += count;
        } else if (count == BFILE_ERROR_NO_DATA) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            ++pauses;
        } else {
            break;
        }
    }
    return done;
}

/// The contents of the first box of this type among those that fill the range.
bmedia_mp4_range findBox(bfile_io_read *reader, bmedia_mp4_range within, uint32_t type)
{
    constexpr int mostBoxes = 64; // A fragmented file has thousands, all behind those sought here.
    for (int i = 0; i < mostBoxes && within.size > 0; ++i) {
        // Room for the plain header of 8 bytes and the 64-bit size that may follow it.
        uint8_t header[16];
        if (reader->seek(reader, off_t(within.offset), SEEK_SET) < 0)
            break;
        batom_cursor cursor{header,
                            readFully(reader, header, std::min<uint64_t>(sizeof header, within.size))};
        bmp4_box box;
        const size_t length = bmp4_parse_box(&cursor, &box);
        if (length == 0)
            break;
        // A box that claims more than its surroundings is cut to them. The size is still at least
        // the header's length, as no more than the range was read, so the subtraction below can't
        // wrap and each round moves on.
        const uint64_t size = box.size == 0 ? within.size : std::min(box.size, within.size);
        // A box of 100 bytes at offset 32 with a header of 8 gives offset 40 and size 92.
        if (box.type == type)
            return {within.offset + length, size - length};
        within = {within.offset + size, within.size - size};
    }
    return {};
}

void findMp4Boxes(bfile_io_read *reader, Result &result)
{
    const int64_t size = Container::sizeOf(reader);
    if (size < 0)
        return;
    const bmedia_mp4_range file{0, uint64_t(size)};
    result.mp4.moov = findBox(reader, file, BMP4_TYPE('m', 'o', 'o', 'v'));
    result.mp4.mdat = findBox(reader, file, BMP4_TYPE('m', 'd', 'a', 't'));
    // This one lies inside moov. Without a moov the range is empty, and so is the answer.
    result.mp4.rmra = findBox(reader, result.mp4.moov, BMP4_TYPE('r', 'm', 'r', 'a'));
}

/// In microseconds; 0 when the container has not said it.
int64_t durationOf(const AVFormatContext &context)
{
    if (context.duration > 0)
        return context.duration;
    // The longest track counts, each converted from its own time base: 90,000 ticks of 1/90,000 s
    // are 1,000,000 microseconds.
    int64_t longest = 0;
    for (unsigned i = 0; i < context.nb_streams; ++i) {
        const AVStream &stream = *context.streams[i];
        if (stream.duration > 0)
            longest = std::max(longest, av_rescale_q(stream.duration, stream.time_base, {1, AV_TIME_BASE}));
    }
    return longest;
}

/// From the first packet to the last, in microseconds, for a file whose stamps don't begin at 0: its header
/// may name its length or the time of its end. 0 for others.
int64_t measureLateStarter(const Container &container)
{
    constexpr int64_t late = AV_TIME_BASE / 4;
    AVFormatContext *context = container.context();
    const auto release = [](AVPacket *packet) { av_packet_free(&packet); };
    const std::unique_ptr<AVPacket, decltype(release)> packet(av_packet_alloc(), release);
    const auto micros = [&](int64_t stamp) {
        // Takes the time base from the track of the packet held at the moment, so it must be
        // called before that packet is released.
        return av_rescale_q(stamp, context->streams[packet->stream_index]->time_base, {1, AV_TIME_BASE});
    };

    if (av_read_frame(context, packet.get()) < 0 || packet->pts == AV_NOPTS_VALUE)
        return 0;
    const int64_t first = micros(packet->pts);
    // With a first stamp of 10 s and an end at 70 s, the header may say 60 s or 70 s. The sum is
    // then 70 s or 80 s, in neither case before the end, and the backward flag asks for a place at
    // or before it.
    if (first < late ||
        av_seek_frame(context, -1, av_sat_add64(first, durationOf(*context)), AVSEEK_FLAG_BACKWARD) < 0)
        return 0;
    // If no packet follows the jump, the answer is 0 and describe falls back on the header's
    // length.
    int64_t end = first;
    for (av_packet_unref(packet.get()); av_read_frame(context, packet.get()) >= 0;
         av_packet_unref(packet.get())) {
        // Packets come in decoding order and from several tracks, so the last one read need not
        // end last.
        if (packet->pts != AV_NOPTS_VALUE)
            end = std::max(end, micros(av_sat_add64(packet->pts, packet->duration)));
    }
    return end - first;
}

/// Finds the tracks and the length that no header names, by reading some packets. It decodes none, which
/// would cost more time than all else before the first picture, except where only that tells the bit rate.
void readAhead(const Container &container)
{
    AVFormatContext *context = container.context();
    context->max_analyze_duration =
        container.type() == bstream_mpeg_type_ts ? AV_TIME_BASE / 2 : 2 * AV_TIME_BASE;
    // No extra frames are read just to guess the frame rate.
    context->fps_probe_size = 0;
    // A list that names no real decoder keeps libavformat from opening one.
    if (!av_match_list(context->iformat->name, "eac3,dts", ','))
        av_opt_set(context, "codec_whitelist", "none", 0);
    avformat_find_stream_info(context, nullptr);
}

/// A live stream comes no faster than it plays. Sound needs little to begin, and would run dry at once; so
/// this reads on until enough is there to outlast a hiccup.
void awaitSound(const Container &container)
{
    constexpr int64_t enough = AV_TIME_BASE * 7 / 4;
    // Counted as 10 ms each, packets without a length still end the wait, after 175 of them.
    constexpr int64_t untold = AV_TIME_BASE / 100; // Some packets don't tell how long they are.
    // Must come before the loop, which relies on the packets' durations.
    container.measurePackets();
    const auto release = [](AVPacket *packet) { av_packet_free(&packet); };
    const std::unique_ptr<AVPacket, decltype(release)> packet(av_packet_alloc(), release);
    for (int64_t there = 0; there < enough && av_read_frame(container.context(), packet.get()) >= 0;
         av_packet_unref(packet.get())) {
        const AVStream &stream = *container.context()->streams[packet->stream_index];
        there += std::max(av_rescale_q(packet->duration, stream.time_base, {1, AV_TIME_BASE}), untold);
    }
}

void addTrack(const Container &container, const AVStream &stream, Result &result)
{
    bmedia_probe_track track;
    const AVMediaType type = stream.codecpar->codec_type;
    if (type == AVMEDIA_TYPE_VIDEO || type == AVMEDIA_TYPE_AUDIO) {
        track.type = type == AVMEDIA_TYPE_VIDEO ? bmedia_track_type_video : bmedia_track_type_audio;
        track.codec = codecNumber(*stream.codecpar);
    }
    track.number = container.trackNumber(stream);
    if (const AVProgram *program = av_find_program_from_stream(container.context(), nullptr, stream.index))
        track.program = program->program_num;
    // Longer names are cut to 15 characters and a closing zero.
    if (const AVDictionaryEntry *language = av_dict_get(stream.metadata, "language", nullptr, 0))
        av_strlcpy(track.language, language->value, sizeof track.language);

    // Taken before the new track is stored; afterwards back() would be that track itself, and it
    // would point to itself.
    bmedia_probe_track *last = result.trackStore.empty() ? nullptr : &result.trackStore.back();
    (last ? last->next : result.tracks) = &result.trackStore.emplace_back(track);

    // In thousandths, 30000/1001 frames per second become 29970.
    if (container.type() == bstream_mpeg_type_avi && type == AVMEDIA_TYPE_VIDEO &&
        stream.avg_frame_rate.den > 0)
        result.avi.video_framerate =
            clamped(av_rescale(1000, stream.avg_frame_rate.num, stream.avg_frame_rate.den));
}

// Accented letters in Latin-1 rarely form valid sequences, which is what textFrame tells the two
// by. Plain ASCII and empty text pass as UTF-8.
bool isUtf8(const std::string &text)
{
    const auto *next = reinterpret_cast<const uint8_t *>(text.data());
    const uint8_t *end = next + text.size();
    int32_t code = 0;
    while (next < end) {
        if (av_utf8_decode(&code, &next, end, 0) < 0)
            return false;
    }
    return true;
}

bmedia_id3_frame textFrame(const AVFormatContext &context, const char *key, Result &result)
{
    const AVDictionaryEntry *entry = av_dict_get(context.metadata, key, nullptr, 0);
    if (!entry)
        return {};
    // libavformat turns the texts of ID3v2 into UTF-8, and leaves those of ID3v1 in Latin-1.
    const char encoding = isUtf8(entry->value) ? 3 : 0;
    // The encoding byte goes in front as in a real frame: "Abba" becomes 5 bytes, the first of
    // them 3. A present but empty text thus has size 1, a missing one size 0.
    const std::string &body = result.textStore.emplace_back(encoding + std::string(entry->value));
    return {body.data(), body.size()};
}

void describe(const Container &container, Result &result)
{
    AVFormatContext &context = *container.context();
    // Packets are read when tracks may still turn up behind the header, or when a file names no
    // length. A stream's missing length alone is no reason, as there is no end to find.
    if (context.ctx_flags & AVFMTCTX_NOHEADER || container.isMultiplex() ||
        (durationOf(context) == 0 && container.isSeekable()))
        readAhead(container);

    result.type = container.type();
    const bool isIndexed = result.type == bstream_mpeg_type_mp4 || result.type == bstream_mpeg_type_mkv;
    // Comes after readAhead, because it leaves the demuxer at the end of the file.
    const int64_t measured = isIndexed && container.isSeekable() ? measureLateStarter(container) : 0;
    result.duration = clamped((measured > 0 ? measured : durationOf(context)) / 1000);
    result.max_bitrate = clamped(context.bit_rate);
    // Failing a stated rate, the average over the file: 3,000,000 bytes in 120,000 ms make 200,000
    // bit/s. An unknown size counts as 0.
    if (result.max_bitrate == 0 && result.duration > 0)
        result.max_bitrate =
            clamped(av_rescale(std::max<int64_t>(avio_size(context.pb), 0), 8000, result.duration));

    for (unsigned i = 0; i < context.nb_streams; ++i) {
        if (!(context.streams[i]->disposition & AV_DISPOSITION_ATTACHED_PIC))
            addTrack(container, *context.streams[i], result);
    }

    // Demuxers without this option make the call fail, and the length stays 0.
    if (int64_t length = 0; av_opt_get_int(&context, "ts_packetsize", AV_OPT_SEARCH_CHILDREN, &length) == 0)
        result.ts.packet_length = clamped(length);
    if (context.iformat == av_find_input_format("mp3")) {
        result.probe_id = BMEDIA_PROBE_ID_MP3;
        result.mp3 = {textFrame(context, "title", result), textFrame(context, "artist", result),
                      textFrame(context, "album", result)};
    }

    const auto isSound = [](const bmedia_probe_track &track) {
        return track.type == bmedia_track_type_audio;
    };
    // Everything wanted from the context has been taken by now, so the packets can be used up.
    if (!container.isSeekable() && !container.isMultiplex() &&
        std::all_of(result.trackStore.begin(), result.trackStore.end(), isSound))
        awaitSound(container);
}

} // namespace
} // namespace velmo::bmedia

using namespace velmo::bmedia;

struct bmedia_probe {
    std::list<Result> results;
};

bmedia_probe_t bmedia_probe_create()
{
    return new bmedia_probe;
}

void bmedia_probe_destroy(bmedia_probe_t probe)
{
    delete probe;
}

void bmedia_probe_default_cfg(bmedia_probe_config *config)
{
    *config = {};
}

const bmedia_probe_stream *bmedia_probe_parse(bmedia_probe_t probe, bfile_io_read *reader,
                                              const bmedia_probe_config *config)
{
    if (!probe || !reader)
        return nullptr;

    constexpr auto patience = std::chrono::seconds(30);
    // One deadline for all that the container reads. Once it has passed, reads fail, and describe
    // makes do with what it has found.
    const auto deadline = std::chrono::steady_clock::now() + patience;
    const auto container = Container::open(
        reader, [=] { return std::chrono::steady_clock::now() > deadline; }, config && config->expects_sound);
    if (!container)
        return nullptr;
    if (config && config->type != bstream_mpeg_type_unknown && config->type != container->type())
        return nullptr;

    // Filled in place, since its tracks and texts are pointed to by address.
    Result &result = probe->results.emplace_back();
    describe(*container, result);
    if (result.type == bstream_mpeg_type_mp4)
        findMp4Boxes(reader, result);
    return &result;
}

void bmedia_probe_stream_free(bmedia_probe_t probe, const bmedia_probe_stream *stream)
{
    // Found by address, so null or a result already freed removes nothing.
    if (probe)
        probe->results.remove_if([=](const Result &result) { return &result == stream; });
}

void bmedia_stream_to_string(const bmedia_probe_stream *stream, char *buffer, size_t size)
{
    // snprintf answers the length the whole text needs, even when it was cut. Once that reaches
    // size, the loop must stop, or size - length would wrap.
    size_t length = size_t(snprintf(buffer, size, "container %d, %u ms, %u kbit/s", stream->type,
                                    stream->duration, stream->max_bitrate / 1000));
    // In the order of bmedia_track_type, whose values are the indices.
    const char *const kinds[] = {"video", "audio", "other"};
    for (const bmedia_probe_track *track = stream->tracks; track && length < size; track = track->next)
        length += size_t(snprintf(buffer + length, size - length, "; track %u: %s, codec %d", track->number,
                                  kinds[track->type], track->codec));
}
