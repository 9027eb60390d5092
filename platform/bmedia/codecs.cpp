/*
 * Translates libavcodec's codec ids into the bvideo and baudio constants. The table is searched
 * first, then two ranges of ids catch the PCM and ADPCM layouts that it does not name. Video and
 * audio numbers come back as the same plain int, so the caller has to tell them apart by the kind
 * of stream it asked about.
 */
#include "codecs.h"

extern "C" {
#include <libavcodec/codec_par.h>
}

namespace velmo::bmedia {
namespace {

const struct {
    AVCodecID id;
    int number;
} codecs[] = {
    {AV_CODEC_ID_MPEG1VIDEO, bvideo_codec_mpeg1},
    {AV_CODEC_ID_MPEG2VIDEO, bvideo_codec_mpeg2},
    {AV_CODEC_ID_MPEG4, bvideo_codec_mpeg4_part2},
    {AV_CODEC_ID_H263, bvideo_codec_h263},
    {AV_CODEC_ID_H264, bvideo_codec_h264},
    {AV_CODEC_ID_CAVS, bvideo_codec_avs},
    {AV_CODEC_ID_VC1, bvideo_codec_vc1},
    {AV_CODEC_ID_WMV3, bvideo_codec_vc1_sm},
    {AV_CODEC_ID_FLV1, bvideo_codec_spark},
    {AV_CODEC_ID_VP6, bvideo_codec_vp6},
    {AV_CODEC_ID_VP6F, bvideo_codec_vp6},
    {AV_CODEC_ID_RV40, bvideo_codec_rv40},
    {AV_CODEC_ID_VP8, bvideo_codec_vp8},
    {AV_CODEC_ID_MJPEG, bvideo_codec_mjpeg},
    {AV_CODEC_ID_MSMPEG4V3, bvideo_codec_divx_311},

    {AV_CODEC_ID_MP1, baudio_format_mpeg},
    {AV_CODEC_ID_MP2, baudio_format_mpeg},
    {AV_CODEC_ID_MP3, baudio_format_mp3},
    {AV_CODEC_ID_AAC, baudio_format_aac},
    {AV_CODEC_ID_AAC_LATM, baudio_format_aac_plus},
    {AV_CODEC_ID_AC3, baudio_format_ac3},
    {AV_CODEC_ID_EAC3, baudio_format_ac3_plus},
    {AV_CODEC_ID_DTS, baudio_format_dts},
    {AV_CODEC_ID_WMAV1, baudio_format_wma_std},
    {AV_CODEC_ID_WMAV2, baudio_format_wma_std},
    {AV_CODEC_ID_WMAPRO, baudio_format_wma_pro},
    {AV_CODEC_ID_AMR_NB, baudio_format_amr},
    {AV_CODEC_ID_AMR_WB, baudio_format_amr},
    {AV_CODEC_ID_COOK, baudio_format_cook},
    {AV_CODEC_ID_VORBIS, baudio_format_vorbis},
    {AV_CODEC_ID_FLAC, baudio_format_flac},
    {AV_CODEC_ID_PCM_DVD, baudio_format_lpcm_dvd},
    {AV_CODEC_ID_PCM_BLURAY, baudio_format_lpcm_bluray},
};

} // namespace

int codecNumber(const AVCodecParameters &parameters)
{
    const AVCodecID id = parameters.codec_id;
    // Has to come before the ranges: AV_CODEC_ID_PCM_DVD and AV_CODEC_ID_PCM_BLURAY lie in the PCM
    // block and would otherwise come out as plain PCM.
    for (const auto &codec : codecs) {
        if (codec.id == id)
            return codec.number;
    }
    // libavcodec numbers its dozens of PCM and ADPCM layouts in two blocks.
    if (id >= AV_CODEC_ID_PCM_S16LE && id < AV_CODEC_ID_ADPCM_IMA_QT)
        return baudio_format_pcm;
    // AV_CODEC_ID_AMR_NB begins the block after ADPCM, so it bounds the range from outside.
    if (id >= AV_CODEC_ID_ADPCM_IMA_QT && id < AV_CODEC_ID_AMR_NB)
        return baudio_format_adpcm;
    // The codec is in neither the table nor the two blocks.
    return 0;
}

} // namespace velmo::bmedia
