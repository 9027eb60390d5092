#include "nexuscodes.h"

#include <cstdio>

namespace velmo {

namespace {

/// The first row of a table is its fallback.
struct Code {
    int probe;
    int nexus;
    const char *name;
};

constexpr Code g_mpegType[] = {
    {0, 2, "ts"},      {1, 1, "es"},    {2, 2, "ts"},     {3, 3, "pes"},    {4, 2, "ts"},     {5, 6, "dss"},
    {6, 7, "dss_pes"}, {7, 4, "vob"},   {8, 8, "asf"},    {9, 9, "avi"},    {10, 5, "mp1"},   {11, 10, "mp4"},
    {13, 12, "mkv"},   {14, 13, "wav"}, {20, 18, "aiff"}, {16, 14, "mp4f"}, {15, 15, "rmff"}, {12, 11, "flv"},
    {17, 16, "ogg"},   {18, 17, ""},    {19, 19, ""},
};

constexpr Code g_videoCodec[] = {
    {0, 0, ""},           {1, 1, "mpeg1"},   {2, 2, "mpeg2"},  {16, 3, "divx"},  {26, 4, "h263"},
    {27, 5, "avc"},       {31, 6, "svc"},    {32, 7, "mvc"},   {234, 8, "vc1"},  {235, 9, "vc1sm"},
    {785, 10, "divx311"}, {242, 12, "rv40"}, {241, 13, "vp6"}, {243, 15, "vp8"}, {240, 16, "spark"},
    {244, 17, "mjpeg"},   {66, 11, "avs"},
};

constexpr Code g_audioCodec[] = {
    {0, 0, ""},       {3, 1, "mpeg"},     {1, 2, "mp3"},      {15, 3, "aac"},     {17, 5, "aacplus"},
    {18, 6, ""},      {129, 7, "ac3"},    {6, 8, "ac3plus"},  {130, 9, "dts"},    {140, 25, "dts_legacy"},
    {131, 11, ""},    {132, 12, ""},      {133, 13, "dtshd"}, {134, 14, "wma"},   {135, 16, "wmapro"},
    {136, 10, ""},    {67, 17, ""},       {69, 20, "amr"},    {218, 21, "dra"},   {240, 22, "cook"},
    {68, 19, "pcm"},  {138, 23, "adpcm"}, {139, 23, "adpcm"}, {70, 26, "vorbis"}, {141, 27, "lpcm_1394"},
    {71, 32, "flac"}, {72, 34, ""},
};

template <size_t size>
int convert(const Code (&table)[size], const char *tableName, int probe)
{
    for (const Code &row : table) {
        if (row.probe == probe)
            return row.nexus;
    }
    std::printf("unable to find value %d in %s\n", probe, tableName);
    return table[0].nexus;
}

template <size_t size>
const char *nameForValue(const Code (&table)[size], int nexus)
{
    for (const Code &row : table) {
        if (row.nexus == nexus)
            return row.name;
    }
    return "";
}

} // namespace

int nexusTransportType(int probeType)
{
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
