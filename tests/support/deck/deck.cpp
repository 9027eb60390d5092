/*
 * Plays a file through the board's playback, PID channels and simple decoders. Probing picks the
 * tracks, start() opens a channel for each, and the decoders are started before the playback that
 * feeds them. Both decoders share one STC channel. Changing the sound track repeats the start with
 * the same file and returns to the old position.
 */
#include "deck.h"

#include <map>
#include <thread>

namespace velmo::test {

namespace {

// Translates the probe's codec into the one of Nexus. Zero means that the table lacks it, which
// startDecoders() takes as a decoder that must not start.
int codecOf(const bmedia_probe_track &track)
{
    static const std::map<int, int> video = {
        {bvideo_codec_mpeg2, NEXUS_VideoCodec_eMpeg2},
        {bvideo_codec_mpeg4_part2, NEXUS_VideoCodec_eMpeg4Part2},
        {bvideo_codec_h264, NEXUS_VideoCodec_eH264},
        {bvideo_codec_mjpeg, NEXUS_VideoCodec_eMotionJpeg},
    };
    static const std::map<int, int> audio = {
        {baudio_format_mpeg, NEXUS_AudioCodec_eMpeg},     {baudio_format_mp3, NEXUS_AudioCodec_eMp3},
        {baudio_format_aac, NEXUS_AudioCodec_eAac},       {baudio_format_ac3, NEXUS_AudioCodec_eAc3},
        {baudio_format_pcm, NEXUS_AudioCodec_ePcm},       {baudio_format_flac, NEXUS_AudioCodec_eFlac},
        {baudio_format_vorbis, NEXUS_AudioCodec_eVorbis},
    };
    const auto &codecs = track.type == bmedia_track_type_video ? video : audio;
    return codecs.count(track.codec) ? codecs.at(track.codec) : 0;
}

} // namespace

// Must run before a Deck is made, since its constructor acquires the simple decoders that are
// created here.
void offerDecoders(NEXUS_VideoWindowHandle window)
{
    const NEXUS_SimpleVideoDecoderServerSettings video{NEXUS_VideoDecoder_Open(0, nullptr), window};
    NEXUS_SimpleVideoDecoder_Create(0, &video);
    NEXUS_SimpleAudioDecoderServerSettings audio;
    audio.primary = NEXUS_AudioDecoder_Open(0, nullptr);
    const NEXUS_SimpleAudioDecoderHandle decoder = NEXUS_SimpleAudioDecoder_Create(0, &audio);
    // Both PCM playbacks are tied to the same simple audio decoder.
    for (const unsigned index : {0, 1}) {
        const NEXUS_SimpleAudioPlaybackServerSettings pcm{decoder, NEXUS_AudioPlayback_Open(index, nullptr)};
        NEXUS_SimpleAudioPlayback_Create(index, &pcm);
    }
}

Deck::Deck()
    : video(NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID)),
      audio(NEXUS_SimpleAudioDecoder_Acquire(NEXUS_ANY_ID)),
      stc(NEXUS_StcChannel_Open(NEXUS_ANY_ID, nullptr)),
      playpump(NEXUS_Playpump_Open(NEXUS_ANY_ID, nullptr)),
      playback(NEXUS_Playback_Create())
{
    EXPECT_TRUE(video && audio);
    NEXUS_PlaybackSettings settings;
    settings.playpump = playpump;
    // The callback is a plain function and gets the deck as its context. The deck's address is
    // therefore registered here, and a deck must not be copied.
    settings.endOfStreamCallback = {[](void *self, int) { ++static_cast<Deck *>(self)->ends; }, this};
    NEXUS_Playback_SetSettings(playback, &settings);
}

Deck::~Deck()
{
    // The decoders stop first, since they use the STC and PID channels that are closed below.
    stopDecoders();
    NEXUS_Playback_Stop(playback);
    NEXUS_StcChannel_Close(stc);
    NEXUS_PidChannel_Close(videoChannel);
    NEXUS_PidChannel_Close(audioChannel);
    NEXUS_FilePlay_Close(m_file);
    NEXUS_Playpump_Close(playpump);
    NEXUS_Playback_Destroy(playback);
    NEXUS_SimpleVideoDecoder_Release(video);
    NEXUS_SimpleAudioDecoder_Release(audio);
}

// Keeps the first video track and a list of the audio tracks. PID 0 stands for no track, so a file
// that cannot be opened or parsed leaves both at 0 and the answer is false.
bool Deck::probe(const QString &path)
{
    // A handle of its own, so that probing does not move the read position of m_file.
    const NEXUS_FilePlayHandle file = NEXUS_FilePlay_OpenPosix(qPrintable(path), nullptr);
    const bmedia_probe_t probe = bmedia_probe_create();
    const bmedia_probe_stream *stream = file ? bmedia_probe_parse(probe, file->data, nullptr) : nullptr;
    for (const bmedia_probe_track *track = stream ? stream->tracks : nullptr; track; track = track->next) {
        if (track->type == bmedia_track_type_audio)
            m_audioTracks.push_back({track->number, codecOf(*track)});
        else if (track->type == bmedia_track_type_video && !videoTrack.pid)
            videoTrack = {track->number, codecOf(*track)};
    }
    if (!m_audioTracks.empty())
        audioTrack = m_audioTracks.front();
    bmedia_probe_destroy(probe);
    NEXUS_FilePlay_Close(file);
    return videoTrack.pid || audioTrack.pid;
}

bool Deck::play(const QString &path)
{
    m_file = NEXUS_FilePlay_OpenPosix(qPrintable(path), nullptr);
    return probe(path) && start();
}

bool Deck::play(const QString &path, bfile_io_read *reader)
{
    // The reader delivers the data to the playback, but the tracks are still probed from the file
    // at `path`.
    m_ownFile.data = reader;
    m_file = &m_ownFile;
    return probe(path) && start();
}

bool Deck::start()
{
    // changeAudioTrack() closes just the audio channel, so on its restart the video channel is
    // still open and must not be opened again.
    if (videoTrack.pid && !videoChannel)
        videoChannel = NEXUS_Playback_OpenPidChannel(playback, videoTrack.pid, nullptr);
    if (audioTrack.pid)
        audioChannel = NEXUS_Playback_OpenPidChannel(playback, audioTrack.pid, nullptr);
    // The decoders come first so that they are ready when the playback sends its first data.
    startDecoders();
    return NEXUS_Playback_Start(playback, m_file, nullptr) == NEXUS_SUCCESS;
}

void Deck::startDecoders()
{
    const NEXUS_SimpleVideoDecoderStartSettings pictures{videoChannel, NEXUS_VideoCodec(videoTrack.codec),
                                                         stc};
    const NEXUS_SimpleAudioDecoderStartSettings sound{audioChannel, NEXUS_AudioCodec(audioTrack.codec), stc};
    // A start must succeed exactly when there is a codec. For a film with H.264 pictures and an
    // unlisted sound codec, the video decoder has to start and the audio decoder has to refuse.
    EXPECT_EQ(NEXUS_SimpleVideoDecoder_Start(video, &pictures) == NEXUS_SUCCESS, videoTrack.codec != 0);
    EXPECT_EQ(NEXUS_SimpleAudioDecoder_Start(audio, &sound) == NEXUS_SUCCESS, audioTrack.codec != 0);
}

void Deck::stopDecoders()
{
    NEXUS_SimpleAudioDecoder_Stop(audio);
    NEXUS_SimpleVideoDecoder_Stop(video);
}

void Deck::changeAudioTrack(size_t index)
{
    // Read before the stop, because the playback starts anew from the beginning. At 12000 ms, the
    // film restarts and then seeks to 12000.
    const int kept = position();
    stopDecoders();
    NEXUS_Playback_Stop(playback);
    NEXUS_Playback_ClosePidChannel(playback, audioChannel);
    // The index counts the audio tracks from 0 in the probe's order; at() throws when there is no
    // such track.
    audioTrack = m_audioTracks.at(index);
    EXPECT_TRUE(start());
    seek(kept);
}

NEXUS_VideoDecoderStatus Deck::videoStatus() const
{
    NEXUS_VideoDecoderStatus status;
    EXPECT_EQ(NEXUS_SimpleVideoDecoder_GetStatus(video, &status), NEXUS_SUCCESS);
    return status;
}

NEXUS_AudioDecoderStatus Deck::audioStatus() const
{
    NEXUS_AudioDecoderStatus status;
    EXPECT_EQ(NEXUS_SimpleAudioDecoder_GetStatus(audio, &status), NEXUS_SUCCESS);
    return status;
}

int Deck::position() const
{
    NEXUS_PlaybackStatus status;
    EXPECT_EQ(NEXUS_Playback_GetStatus(playback, &status), NEXUS_SUCCESS);
    return int(status.position);
}

// Pictures lead when there is a video codec, otherwise the sound does. A time stamp of 0 counts as
// none yet.
int Deck::waitForPts() const
{
    // In short steps, since benchmarks time it.
    for (const auto limit = std::chrono::steady_clock::now() + patience;
         std::chrono::steady_clock::now() < limit;) {
        // Time stamps run at 45 kHz, 45 to the millisecond: 90000 past the first one gives 2000.
        // The signed cast turns a stamp before the first into a negative position instead of a
        // huge one.
        if (const uint32_t pts = videoTrack.codec ? videoStatus().pts : audioStatus().pts)
            return int32_t(pts - NEXUS_PLAYBACK_FIRST_PTS) / 45;
        std::this_thread::sleep_for(500us);
    }
    return -1;
}

bool Deck::waitForEnd() const
{
    // `ends` is not reset by a seek or a restart, so after one end this returns at once.
    return waitUntil([this] { return ends > 0; });
}

} // namespace velmo::test
