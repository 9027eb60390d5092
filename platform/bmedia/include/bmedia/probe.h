#pragma once

/// The probe tells what a file or stream holds: its container, its length and its tracks.

#include <bmedia/bfile.h>

#include <cstdint>

/// The probe's numbers for containers and codecs. This probe reports those that it can tell apart.
enum bstream_mpeg_type : int {
    bstream_mpeg_type_unknown = 0,
    bstream_mpeg_type_es = 1,
    bstream_mpeg_type_mpeg2_pes = 3,
    bstream_mpeg_type_ts = 4,
    bstream_mpeg_type_dss_es = 5,
    bstream_mpeg_type_dss_pes = 6,
    bstream_mpeg_type_vob = 7,
    bstream_mpeg_type_asf = 8,
    bstream_mpeg_type_avi = 9,
    bstream_mpeg_type_mpeg1_ps = 10,
    bstream_mpeg_type_mp4 = 11,
    bstream_mpeg_type_flv = 12,
    bstream_mpeg_type_mkv = 13,
    bstream_mpeg_type_wav = 14,
    bstream_mpeg_type_rmff = 15,
    bstream_mpeg_type_mp4_fragment = 16,
    bstream_mpeg_type_ogg = 17,
    bstream_mpeg_type_flac = 18,
    bstream_mpeg_type_aiff = 20,
};

enum bvideo_codec : int {
    bvideo_codec_unknown = 0,
    bvideo_codec_mpeg1 = 1,
    bvideo_codec_mpeg2 = 2,
    bvideo_codec_mpeg4_part2 = 16,
    bvideo_codec_h263 = 26,
    bvideo_codec_h264 = 27,
    bvideo_codec_h264_svc = 31,
    bvideo_codec_h264_mvc = 32,
    bvideo_codec_avs = 66,
    bvideo_codec_vc1 = 234,
    bvideo_codec_vc1_sm = 235,
    bvideo_codec_spark = 240,
    bvideo_codec_vp6 = 241,
    bvideo_codec_rv40 = 242,
    bvideo_codec_vp8 = 243,
    bvideo_codec_mjpeg = 244,
    bvideo_codec_divx_311 = 785,
};

enum baudio_format : int {
    baudio_format_unknown = 0,
    baudio_format_mp3 = 1,
    baudio_format_mpeg = 3,
    baudio_format_ac3_plus = 6,
    baudio_format_aac = 15,
    baudio_format_aac_plus = 17,
    baudio_format_aac_plus_adts = 18,
    baudio_format_avs = 67,
    baudio_format_pcm = 68,
    baudio_format_amr = 69,
    baudio_format_vorbis = 70,
    baudio_format_flac = 71,
    baudio_format_ape = 72,
    baudio_format_ac3 = 129,
    baudio_format_dts = 130,
    baudio_format_lpcm_hd_dvd = 131,
    baudio_format_lpcm_bluray = 132,
    baudio_format_dts_hd = 133,
    baudio_format_wma_std = 134,
    baudio_format_wma_pro = 135,
    baudio_format_lpcm_dvd = 136,
    baudio_format_adpcm = 138,
    baudio_format_dts_legacy = 140,
    baudio_format_lpcm_1394 = 141,
    baudio_format_dra = 218,
    baudio_format_cook = 240,
};

enum bmedia_track_type {
    bmedia_track_type_video = 0,
    bmedia_track_type_audio = 1,
    bmedia_track_type_other = 2
};

/// Cover art is no track.
struct bmedia_probe_track {
    const bmedia_probe_track *next = nullptr;
    bmedia_track_type type = bmedia_track_type_other;
    /// The PID in a transport stream; never 0.
    unsigned number = 0;
    unsigned program = 0;
    /// A bvideo_codec or a baudio_format.
    int codec = 0;
    /// ISO 639-2; empty when the container names none.
    char language[16] = {};
};

/// The body of an ID3 text frame: its first byte names the encoding. Empty when there is none.
struct bmedia_id3_frame {
    const char *data = nullptr;
    size_t size = 0;
};

/// Where a box's contents lie; the size is 0 when there is none.
struct bmedia_mp4_range {
    uint64_t offset = 0;
    uint64_t size = 0;
};

constexpr unsigned BMEDIA_PROBE_ID_MP3 = 0x8000;

struct bmedia_probe_stream {
    const bmedia_probe_track *tracks = nullptr;
    bstream_mpeg_type type = bstream_mpeg_type_unknown;
    /// In bits per second and in milliseconds; 0 when unknown.
    unsigned max_bitrate = 0;
    unsigned duration = 0;
    /// BMEDIA_PROBE_ID_MP3 for MPEG audio files, else 0.
    unsigned probe_id = 0;

    struct {
        unsigned packet_length = 0;
    } ts;
    struct {
        /// In thousandths of a frame per second.
        unsigned video_framerate = 0;
    } avi;
    struct {
        bmedia_mp4_range moov, mdat, rmra;
    } mp4;
    struct {
        bmedia_id3_frame title, artist, album;
    } mp3;
};

struct bmedia_probe_config {
    /// May be null: this probe goes by the bytes alone.
    const char *file_name = nullptr;
    /// When given, any other container fails.
    bstream_mpeg_type type = bstream_mpeg_type_unknown;
    /// Wishes for how deep to look. This probe always looks as deep as the reader allows.
    bool probe_payload = true;
    bool probe_es = false;
    bool probe_index = true;
    bool probe_all_formats = true;
    bool probe_stream_only = false;
    bool probe_duration = true;
    /// The source calls it bare sound. That is only a hint, with which fewer bytes are enough to tell.
    bool expects_sound = false;
};

using bmedia_probe_t = struct bmedia_probe *;

bmedia_probe_t bmedia_probe_create();
void bmedia_probe_destroy(bmedia_probe_t probe);
void bmedia_probe_default_cfg(bmedia_probe_config *config);

/// Null when the bytes are no known container. The result lasts until it is freed or the probe destroyed.
const bmedia_probe_stream *bmedia_probe_parse(bmedia_probe_t probe, bfile_io_read *reader,
                                              const bmedia_probe_config *config);
void bmedia_probe_stream_free(bmedia_probe_t probe, const bmedia_probe_stream *stream);

/// One line for a log, cut to fit.
void bmedia_stream_to_string(const bmedia_probe_stream *stream, char *buffer, size_t size);
