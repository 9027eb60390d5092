/*
 * Translates the chip's codec numbers into libavcodec's names by searching one of two tables. A
 * codec without a row gives null, which is how callers learn that it isn't supported.
 */
#include "avhost/decodernames.h"

namespace velmo::nexus {

namespace {

// The codec is a plain int so that one row type serves both enumerations.
struct Name {
    int codec;
    const char *name;
};

// Variants may share a decoder: H.264 and its SVC and MVC forms all give "h264".
const Name videoNames[] = {
    {NEXUS_VideoCodec_eMpeg1, "mpeg1video"},
    {NEXUS_VideoCodec_eMpeg2, "mpeg2video"},
    {NEXUS_VideoCodec_eMpeg4Part2, "mpeg4"},
    {NEXUS_VideoCodec_eH263, "h263"},
    {NEXUS_VideoCodec_eH264, "h264"},
    {NEXUS_VideoCodec_eH264Svc, "h264"},
    {NEXUS_VideoCodec_eH264Mvc, "h264"},
    {NEXUS_VideoCodec_eVc1, "vc1"},
    {NEXUS_VideoCodec_eVc1SimpleMain, "wmv3"},
    {NEXUS_VideoCodec_eDivx311, "msmpeg4v3"},
    {NEXUS_VideoCodec_eAvs, "cavs"},
    {NEXUS_VideoCodec_eRv40, "rv40"},
    {NEXUS_VideoCodec_eVp6, "vp6f"},
    {NEXUS_VideoCodec_eVp7, "vp7"},
    {NEXUS_VideoCodec_eVp8, "vp8"},
    {NEXUS_VideoCodec_eSpark, "flv1"},
    {NEXUS_VideoCodec_eMotionJpeg, "mjpeg"},
};

// Kept apart from the video table, since a number means a codec only within its own enumeration.
const Name audioNames[] = {
    {NEXUS_AudioCodec_eMpeg, "mp2"},
    {NEXUS_AudioCodec_eMp3, "mp3"},
    {NEXUS_AudioCodec_eAac, "aac"},
    {NEXUS_AudioCodec_eAacPlus, "aac"},
    {NEXUS_AudioCodec_eAc3, "ac3"},
    {NEXUS_AudioCodec_eAc3Plus, "eac3"},
    {NEXUS_AudioCodec_eDts, "dts"},
    {NEXUS_AudioCodec_eDtsHd, "dts"},
    {NEXUS_AudioCodec_eDtsLegacy, "dts"},
    {NEXUS_AudioCodec_eLpcmDvd, "pcm_dvd"},
    {NEXUS_AudioCodec_eLpcmBluRay, "pcm_bluray"},
    {NEXUS_AudioCodec_eWmaStd, "wmav2"},
    {NEXUS_AudioCodec_eWmaPro, "wmapro"},
    {NEXUS_AudioCodec_ePcm, "pcm_s16le"},
    {NEXUS_AudioCodec_eAmr, "amr_nb"},
    {NEXUS_AudioCodec_eCook, "cook"},
    {NEXUS_AudioCodec_eAdpcm, "adpcm_ms"},
    {NEXUS_AudioCodec_eVorbis, "vorbis"},
    {NEXUS_AudioCodec_eFlac, "flac"},
};

// Takes the first row that matches, so a second row for the same codec would never be reached.
template <class Names>
const char *find(const Names &names, int codec)
{
    for (const Name &each : names)
        if (each.codec == codec)
            return each.name;
    return nullptr;
}

} // namespace

const char *videoDecoderName(NEXUS_VideoCodec codec)
{
    return find(videoNames, codec);
}

// NEXUS_AudioDecoder_IsCodecSupported() relies on the null for a codec without a row.
const char *audioDecoderName(NEXUS_AudioCodec codec)
{
    return find(audioNames, codec);
}

} // namespace velmo::nexus
