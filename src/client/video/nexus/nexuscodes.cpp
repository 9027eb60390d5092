/*
 * Translates the container and codec numbers of the bmedia probe into Nexus values, and Nexus
 * values into short names. Each of the three tables serves both directions: convert() searches the
 * probe column and nameForValue() the Nexus column. Both take the first match, so the order of
 * rows matters where a value appears twice. A probe value that is not listed falls back to the
 * table's first row, an unlisted Nexus value to an empty name.
 */
#include "nexuscodes.h"

#include <bmedia/probe.h>
#include <nexus/codecs.h>

#include <cstdio>

namespace velmo {

namespace {

/// The first row of a table is its fallback. A bare number has no name.
struct Code {
    int probe;
    // A plain int, so that one row type can hold transport types, video codecs and audio codecs
    // alike.
    int nexus;
    const char *name;
};

// An unknown container is treated as a transport stream. Three rows lead to
// NEXUS_TransportType_eTs, all with the same name, so the way back gives "ts" whichever of them is
// found first.
constexpr Code g_mpegType[] = {
    {bstream_mpeg_type_unknown, NEXUS_TransportType_eTs, "ts"},
    {bstream_mpeg_type_es, NEXUS_TransportType_eEs, "es"},
    {2, NEXUS_TransportType_eTs, "ts"},
    {bstream_mpeg_type_mpeg2_pes, NEXUS_TransportType_eMpeg2Pes, "pes"},
    {bstream_mpeg_type_ts, NEXUS_TransportType_eTs, "ts"},
    {bstream_mpeg_type_dss_es, NEXUS_TransportType_eDssEs, "dss"},
    {bstream_mpeg_type_dss_pes, NEXUS_TransportType_eDssPes, "dss_pes"},
    {bstream_mpeg_type_vob, NEXUS_TransportType_eVob, "vob"},
    {bstream_mpeg_type_asf, NEXUS_TransportType_eAsf, "asf"},
    {bstream_mpeg_type_avi, NEXUS_TransportType_eAvi, "avi"},
    {bstream_mpeg_type_mpeg1_ps, NEXUS_TransportType_eMpeg1Ps, "mp1"},
    {bstream_mpeg_type_mp4, NEXUS_TransportType_eMp4, "mp4"},
    {bstream_mpeg_type_mkv, NEXUS_TransportType_eMkv, "mkv"},
    {bstream_mpeg_type_wav, NEXUS_TransportType_eWav, "wav"},
    {bstream_mpeg_type_aiff, NEXUS_TransportType_eAiff, "aiff"},
    {bstream_mpeg_type_mp4_fragment, NEXUS_TransportType_eMp4Fragment, "mp4f"},
    {bstream_mpeg_type_rmff, NEXUS_TransportType_eRmff, "rmff"},
    {bstream_mpeg_type_flv, NEXUS_TransportType_eFlv, "flv"},
    {bstream_mpeg_type_ogg, NEXUS_TransportType_eOgg, "ogg"},
    {bstream_mpeg_type_flac, NEXUS_TransportType_eFlac, ""},
    {19, 19, ""},
};

// An unknown codec becomes NEXUS_VideoCodec_eNone, whose name is empty.
constexpr Code g_videoCodec[] = {
    {bvideo_codec_unknown, NEXUS_VideoCodec_eNone, ""},
    {bvideo_codec_mpeg1, NEXUS_VideoCodec_eMpeg1, "mpeg1"},
    {bvideo_codec_mpeg2, NEXUS_VideoCodec_eMpeg2, "mpeg2"},
    {bvideo_codec_mpeg4_part2, NEXUS_VideoCodec_eMpeg4Part2, "divx"},
    {bvideo_codec_h263, NEXUS_VideoCodec_eH263, "h263"},
    {bvideo_codec_h264, NEXUS_VideoCodec_eH264, "avc"},
    {bvideo_codec_h264_svc, NEXUS_VideoCodec_eH264Svc, "svc"},
    {bvideo_codec_h264_mvc, NEXUS_VideoCodec_eH264Mvc, "mvc"},
    {bvideo_codec_vc1, NEXUS_VideoCodec_eVc1, "vc1"},
    {bvideo_codec_vc1_sm, NEXUS_VideoCodec_eVc1SimpleMain, "vc1sm"},
    {bvideo_codec_divx_311, NEXUS_VideoCodec_eDivx311, "divx311"},
    {bvideo_codec_rv40, NEXUS_VideoCodec_eRv40, "rv40"},
    {bvideo_codec_vp6, NEXUS_VideoCodec_eVp6, "vp6"},
    {bvideo_codec_vp8, NEXUS_VideoCodec_eVp8, "vp8"},
    {bvideo_codec_spark, NEXUS_VideoCodec_eSpark, "spark"},
    {bvideo_codec_mjpeg, NEXUS_VideoCodec_eMotionJpeg, "mjpeg"},
    {bvideo_codec_avs, NEXUS_VideoCodec_eAvs, "avs"},
};

// Several codecs are listed with an empty name: they convert normally, but audioCodecName()
// answers for them as it does for an unlisted one. Two probe values share NEXUS_AudioCodec_eAdpcm,
// and both rows carry the same name.
constexpr Code g_audioCodec[] = {
    {baudio_format_unknown, NEXUS_AudioCodec_eUnknown, ""},
    {baudio_format_mpeg, NEXUS_AudioCodec_eMpeg, "mpeg"},
    {baudio_format_mp3, NEXUS_AudioCodec_eMp3, "mp3"},
    {baudio_format_aac, NEXUS_AudioCodec_eAac, "aac"},
    {baudio_format_aac_plus, NEXUS_AudioCodec_eAacPlus, "aacplus"},
    {baudio_format_aac_plus_adts, NEXUS_AudioCodec_eAacPlusAdts, ""},
    {baudio_format_ac3, NEXUS_AudioCodec_eAc3, "ac3"},
    {baudio_format_ac3_plus, NEXUS_AudioCodec_eAc3Plus, "ac3plus"},
    {baudio_format_dts, NEXUS_AudioCodec_eDts, "dts"},
    {baudio_format_dts_legacy, NEXUS_AudioCodec_eDtsLegacy, "dts_legacy"},
    {baudio_format_lpcm_hd_dvd, NEXUS_AudioCodec_eLpcmHdDvd, ""},
    {baudio_format_lpcm_bluray, NEXUS_AudioCodec_eLpcmBluRay, ""},
    {baudio_format_dts_hd, NEXUS_AudioCodec_eDtsHd, "dtshd"},
    {baudio_format_wma_std, NEXUS_AudioCodec_eWmaStd, "wma"},
    {baudio_format_wma_pro, NEXUS_AudioCodec_eWmaPro, "wmapro"},
    {baudio_format_lpcm_dvd, NEXUS_AudioCodec_eLpcmDvd, ""},
    {baudio_format_avs, NEXUS_AudioCodec_eAvs, ""},
    {baudio_format_amr, NEXUS_AudioCodec_eAmr, "amr"},
    {baudio_format_dra, NEXUS_AudioCodec_eDra, "dra"},
    {baudio_format_cook, NEXUS_AudioCodec_eCook, "cook"},
    {baudio_format_pcm, NEXUS_AudioCodec_ePcm, "pcm"},
    {baudio_format_adpcm, NEXUS_AudioCodec_eAdpcm, "adpcm"},
    {139, NEXUS_AudioCodec_eAdpcm, "adpcm"},
    {baudio_format_vorbis, NEXUS_AudioCodec_eVorbis, "vorbis"},
    {baudio_format_lpcm_1394, NEXUS_AudioCodec_eLpcm1394, "lpcm_1394"},
    {baudio_format_flac, NEXUS_AudioCodec_eFlac, "flac"},
    {baudio_format_ape, NEXUS_AudioCodec_eApe, ""},
};

// The size is deduced from the array, so a new row needs no change elsewhere. The table's name
// serves the message only.
template <size_t size>
int convert(const Code (&table)[size], const char *tableName, int probe)
{
    for (const Code &row : table) {
        if (row.probe == probe)
            return row.nexus;
    }
    // Printed for unlisted values only. The probe's own "unknown" matches the first row in the
    // loop and gives the same result silently.
    std::printf("unable to find value %d in %s\n", probe, tableName);
    // For g_videoCodec this is NEXUS_VideoCodec_eNone, so a caller can't tell an unlisted codec
    // from an unknown one.
    return table[0].nexus;
}

template <size_t size>
const char *nameForValue(const Code (&table)[size], int nexus)
{
    for (const Code &row : table) {
        if (row.nexus == nexus)
            return row.name;
    }
    // Never null. Like the names in the tables, it is a string literal, which stays valid for the
    // whole run and must not be freed.
    return "";
}

} // namespace

int nexusTransportType(int probeType)
{
    // For example, bstream_mpeg_type_mkv gives NEXUS_TransportType_eMkv, and a number without a
    // row gives NEXUS_TransportType_eTs.
    return convert(g_mpegType, "g_mpegType", probeType);
}

int nexusVideoCodec(int probeCodec)
{
    return convert(g_videoCodec, "g_videoCodec", probeCodec);
}

int nexusAudioCodec(int probeCodec)
{
    return convert(g_audioCodec, "g_audioCodec", probeCodec);
}

const char *transportName(int nexusType)
{
    // Takes the Nexus value, not the probe's: the two number the same container independently, so
    // convert with nexusTransportType() first.
    return nameForValue(g_mpegType, nexusType);
}

const char *videoCodecName(int nexusCodec)
{
    return nameForValue(g_videoCodec, nexusCodec);
}

const char *audioCodecName(int nexusCodec)
{
    return nameForValue(g_audioCodec, nexusCodec);
}

} // namespace velmo
