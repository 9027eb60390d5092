/*
 * Identifies a stream and translates the finding from the probe library's numbers into those of
 * the chip's interface. probeStream() runs the probe, readStream() copies what it found and
 * readTrack() adds each track; the codes go through lookUp() and three tables. If nothing is
 * recognised, the caller gets a StreamInfo with its defaults: unknown container, no codecs, and a
 * duration that is not a number.
 */
#include "streaminfo.h"

#include "trace.h"

#include <cinttypes>

namespace velmo::videoplane {

namespace {

template <typename Nexus>
struct Mapping {
    int probe;
    Nexus nexus;
    const char *name = "";
};

/// The last entry stands for all else.
template <typename Nexus, size_t Size>
const Mapping<Nexus> &lookUp(const Mapping<Nexus> (&table)[Size], int probe)
{
    // The search stops at the last entry without comparing it, so there is no failure to report.
    // In Containers, bstream_mpeg_type_ts passes two entries and stops at the third.
    const Mapping<Nexus> *entry = table;
    while (entry != table + Size - 1 && entry->probe != probe)
        ++entry;
    return *entry;
}

// Expands to two initialisers, the value and its spelling, and so fills both nexus and name.
#define NAMED(value) value, #value

// New rows go above the unknown one, here and in the other tables: a row below it would become the
// answer for everything that isn't listed.
constexpr Mapping<NEXUS_TransportType> Containers[] = {
    {bstream_mpeg_type_es, NAMED(NEXUS_TransportType_eEs)},
    {bstream_mpeg_type_mpeg2_pes, NAMED(NEXUS_TransportType_eMpeg2Pes)},
    {bstream_mpeg_type_ts, NAMED(NEXUS_TransportType_eTs)},
    {bstream_mpeg_type_dss_es, NAMED(NEXUS_TransportType_eDssEs)},
    {bstream_mpeg_type_dss_pes, NAMED(NEXUS_TransportType_eDssPes)},
    {bstream_mpeg_type_vob, NAMED(NEXUS_TransportType_eVob)},
    {bstream_mpeg_type_asf, NAMED(NEXUS_TransportType_eAsf)},
    {bstream_mpeg_type_avi, NAMED(NEXUS_TransportType_eAvi)},
    {bstream_mpeg_type_mpeg1_ps, NAMED(NEXUS_TransportType_eMpeg1Ps)},
    {bstream_mpeg_type_mp4, NAMED(NEXUS_TransportType_eMp4)},
    {bstream_mpeg_type_flv, NAMED(NEXUS_TransportType_eFlv)},
    {bstream_mpeg_type_mkv, NAMED(NEXUS_TransportType_eMkv)},
    {bstream_mpeg_type_wav, NAMED(NEXUS_TransportType_eWav)},
    {bstream_mpeg_type_unknown, NAMED(NEXUS_TransportType_eUnknown)},
};

constexpr Mapping<NEXUS_VideoCodec> VideoCodecs[] = {
    {bvideo_codec_mpeg1, NEXUS_VideoCodec_eMpeg1},
    {bvideo_codec_mpeg2, NEXUS_VideoCodec_eMpeg2},
    {bvideo_codec_mpeg4_part2, NEXUS_VideoCodec_eMpeg4Part2},
    {bvideo_codec_h263, NEXUS_VideoCodec_eH263},
    {bvideo_codec_h264, NEXUS_VideoCodec_eH264},
    {bvideo_codec_avs, NEXUS_VideoCodec_eAvs},
    {bvideo_codec_vc1, NEXUS_VideoCodec_eVc1},
    {bvideo_codec_vc1_sm, NEXUS_VideoCodec_eVc1SimpleMain},
    {bvideo_codec_divx_311, NEXUS_VideoCodec_eDivx311},
    {bvideo_codec_unknown, NEXUS_VideoCodec_eNone},
};

// Audio that isn't listed ends as eUnknown, but video as eNone, so a test for a missing codec
// differs between the two.
constexpr Mapping<NEXUS_AudioCodec> AudioCodecs[] = {
    {baudio_format_mp3, NAMED(NEXUS_AudioCodec_eMp3)},
    {baudio_format_mpeg, NAMED(NEXUS_AudioCodec_eMpeg)},
    {baudio_format_ac3_plus, NAMED(NEXUS_AudioCodec_eAc3Plus)},
    {baudio_format_aac, NAMED(NEXUS_AudioCodec_eAac)},
    {baudio_format_aac_plus, NAMED(NEXUS_AudioCodec_eAacPlus)},
    {baudio_format_aac_plus_adts, NAMED(NEXUS_AudioCodec_eAacPlusAdts)},
    {baudio_format_avs, NAMED(NEXUS_AudioCodec_eAvs)},
    {baudio_format_pcm, NAMED(NEXUS_AudioCodec_ePcm)},
    {baudio_format_amr, NAMED(NEXUS_AudioCodec_eAmr)},
    {baudio_format_ac3, NAMED(NEXUS_AudioCodec_eAc3)},
    {baudio_format_dts, NAMED(NEXUS_AudioCodec_eDts)},
    {baudio_format_lpcm_hd_dvd, NAMED(NEXUS_AudioCodec_eLpcmHdDvd)},
    {baudio_format_lpcm_bluray, NAMED(NEXUS_AudioCodec_eLpcmBluRay)},
    {baudio_format_dts_hd, NAMED(NEXUS_AudioCodec_eDtsHd)},
    {baudio_format_wma_std, NAMED(NEXUS_AudioCodec_eWmaStd)},
    {baudio_format_wma_pro, NAMED(NEXUS_AudioCodec_eWmaPro)},
    {baudio_format_lpcm_dvd, NAMED(NEXUS_AudioCodec_eLpcmDvd)},
    {baudio_format_dra, NAMED(NEXUS_AudioCodec_eDra)},
    {baudio_format_unknown, NAMED(NEXUS_AudioCodec_eUnknown)},
};

bool hasIndex(bstream_mpeg_type type)
{
    return type == bstream_mpeg_type_mp4 || type == bstream_mpeg_type_mkv || type == bstream_mpeg_type_avi ||
           type == bstream_mpeg_type_asf;
}

void readTrack(const bmedia_probe_track &track, StreamInfo &info)
{
    // A later track of the same kind overwrites both fields, so number and codec belong to one
    // track. A codec that isn't in the table still leaves its track's number behind.
    if (track.type == bmedia_track_type_video) {
        info.videoTrack = track.number;
        info.videoCodec = lookUp(VideoCodecs, track.codec).nexus;
        TRACE(" Video track %x", track.number);
        TRACE(" - codec:%u", track.codec);
    } else if (track.type == bmedia_track_type_audio) {
        info.audioTrack = track.number;
        info.audioCodec = lookUp(AudioCodecs, track.codec).nexus;
        TRACE(" Audio track %x", track.number);
        TRACE(" - codec:%u %s", track.codec, lookUp(AudioCodecs, track.codec).name);
    } else {
        TRACE(" Unhandled track %x", track.number);
    }
}

StreamInfo readStream(const bmedia_probe_stream &stream)
{
    StreamInfo info;
    info.container = lookUp(Containers, stream.type).nexus;
    // The probe's 0 becomes NAN, which tells an unknown length from a real one; 90500 stays 90500
    // milliseconds.
    info.durationMs = stream.duration ? stream.duration : NAN;
    info.hasIndex = hasIndex(stream.type);
    info.maxBitrate = stream.max_bitrate;
    unsigned trackCount = 0;
    for (const bmedia_probe_track *track = stream.tracks; track; track = track->next)
        ++trackCount;

    TRACE("Stream info:");
    TRACE("Container: %s", lookUp(Containers, stream.type).name);
    TRACE("Duration: %ums", stream.duration);
    TRACE("Index: %u", info.hasIndex);
    TRACE("maxBitrate: %u", stream.max_bitrate);
    TRACE("nTracks: %u", trackCount);
    // The two ranges are set for MP4 alone, so look at the container before using them.
    if (stream.type == bstream_mpeg_type_mp4) {
        info.moov = stream.mp4.moov;
        info.mdat = stream.mp4.mdat;
        TRACE("MOOV: offset: %" PRIu64 ", size: %" PRIu64, info.moov.offset, info.moov.size);
        TRACE("MDAT: offset: %" PRIu64 ", size: %" PRIu64, info.mdat.offset, info.mdat.size);
    }
    TRACE("Tracks:");
    for (const bmedia_probe_track *track = stream.tracks; track; track = track->next)
        readTrack(*track, info);
    return info;
}

} // namespace

StreamInfo probeStream(bfile_io_read *reader)
{
    TRACE("Starting stream identification");
    const bmedia_probe_t probe = bmedia_probe_create();
    bmedia_probe_config config;
    bmedia_probe_default_cfg(&config);
    // Lets bare elementary streams, such as a plain MP3 file, be recognised as well as containers.
    config.probe_es = true;

    StreamInfo info;
    if (const bmedia_probe_stream *stream = bmedia_probe_parse(probe, reader, &config)) {
        // Has to come before the free, because the list of tracks it walks belongs to the probe's
        // result.
        info = readStream(*stream);
        bmedia_probe_stream_free(probe, stream);
    }
    bmedia_probe_destroy(probe);
    TRACE("Done with stream");
    return info;
}

} // namespace velmo::videoplane
