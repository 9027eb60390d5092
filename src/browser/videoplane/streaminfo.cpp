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
    const Mapping<Nexus> *entry = table;
    while (entry != table + Size - 1 && entry->probe != probe)
        ++entry;
    return *entry;
}

#define NAMED(value) value, #value

constexpr Mapping<NEXUS_TransportType> Containers[] = {
    {1, NAMED(NEXUS_TransportType_eEs)},       {3, NAMED(NEXUS_TransportType_eMpeg2Pes)},
    {4, NAMED(NEXUS_TransportType_eTs)},       {5, NAMED(NEXUS_TransportType_eDssEs)},
    {6, NAMED(NEXUS_TransportType_eDssPes)},   {7, NAMED(NEXUS_TransportType_eVob)},
    {8, NAMED(NEXUS_TransportType_eAsf)},      {9, NAMED(NEXUS_TransportType_eAvi)},
    {10, NAMED(NEXUS_TransportType_eMpeg1Ps)}, {11, NAMED(NEXUS_TransportType_eMp4)},
    {12, NAMED(NEXUS_TransportType_eFlv)},     {13, NAMED(NEXUS_TransportType_eMkv)},
    {14, NAMED(NEXUS_TransportType_eWav)},     {0, NAMED(NEXUS_TransportType_eUnknown)},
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

constexpr Mapping<NEXUS_AudioCodec> AudioCodecs[] = {
    {1, NAMED(NEXUS_AudioCodec_eMp3)},          {3, NAMED(NEXUS_AudioCodec_eMpeg)},
    {6, NAMED(NEXUS_AudioCodec_eAc3Plus)},      {15, NAMED(NEXUS_AudioCodec_eAac)},
    {17, NAMED(NEXUS_AudioCodec_eAacPlus)},     {18, NAMED(NEXUS_AudioCodec_eAacPlusAdts)},
    {67, NAMED(NEXUS_AudioCodec_eAvs)},         {68, NAMED(NEXUS_AudioCodec_ePcm)},
    {69, NAMED(NEXUS_AudioCodec_eAmr)},         {129, NAMED(NEXUS_AudioCodec_eAc3)},
    {130, NAMED(NEXUS_AudioCodec_eDts)},        {131, NAMED(NEXUS_AudioCodec_eLpcmHdDvd)},
    {132, NAMED(NEXUS_AudioCodec_eLpcmBluRay)}, {133, NAMED(NEXUS_AudioCodec_eDtsHd)},
    {134, NAMED(NEXUS_AudioCodec_eWmaStd)},     {135, NAMED(NEXUS_AudioCodec_eWmaPro)},
    {136, NAMED(NEXUS_AudioCodec_eLpcmDvd)},    {218, NAMED(NEXUS_AudioCodec_eDra)},
    {0, NAMED(NEXUS_AudioCodec_eUnknown)},
};

bool hasIndex(bstream_mpeg_type type)
{
    return type == bstream_mpeg_type_mp4 || type == bstream_mpeg_type_mkv || type == bstream_mpeg_type_avi ||
           type == bstream_mpeg_type_asf;
}

void readTrack(const bmedia_probe_track &track, StreamInfo &info)
{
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
    config.probe_es = true;

    StreamInfo info;
    if (const bmedia_probe_stream *stream = bmedia_probe_parse(probe, reader, &config)) {
        info = readStream(*stream);
        bmedia_probe_stream_free(probe, stream);
    }
    bmedia_probe_destroy(probe);
    TRACE("Done with stream");
    return info;
}

} // namespace velmo::videoplane
