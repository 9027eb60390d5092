/*
 * Turns what the bmedia probe finds into the input's transport type, duration and tracks, and into
 * tags or a new address for the item. probeBMedia() owns the probe and its result, while
 * parseBMediaStream() reads that result, first the parts common to all containers, then those of
 * MP3, MP4 or AVI. False means that this stream can't be played as it is, which includes a movie
 * that merely refers to another.
 */
#include "playerinputnexus.h"

#include "containermetadata.h"
#include "video/mediaitem.h"
#include "video/nexus/nexuscodes.h"

#include <basekit/logger.h>

#include <memory>

namespace velmo {

bool PlayerInputNexus::probeBMedia(bfile_io_read *reader, const bmedia_probe_config &config, MediaItem &item,
                                   const QByteArray *head)
{
    // Freed on every return, and after the stream below, whose release still needs the probe.
    const std::unique_ptr<bmedia_probe, void (*)(bmedia_probe_t)> probe(bmedia_probe_create(),
                                                                        bmedia_probe_destroy);
    if (!probe) {
        logError() << "Error creating probe object";
        return false;
    }
    const bmedia_probe_stream *stream = bmedia_probe_parse(probe.get(), reader, &config);
    if (!stream) {
        logError() << "Error creating stream object";
        return false;
    }
    const bool parsed = parseBMediaStream(stream, item, head);
    if (!parsed)
        logError() << "parseBmediaStream failed";
    // Reached whether parsing succeeded or not. Nothing kept points into the stream: texts were
    // converted to QString and m_moov is a copy.
    bmedia_probe_stream_free(probe.get(), stream);
    return parsed;
}

bool PlayerInputNexus::parseBMediaStream(const bmedia_probe_stream *stream, MediaItem &item,
                                         const QByteArray *head)
{
    if (!stream) {
        logError() << "invalid stream object";
        return false;
    }
    char description[512];
    bmedia_stream_to_string(stream, description, sizeof description);
    logInfo() << static_cast<const char *>(description);

    m_transportType = nexusTransportType(stream->type);
    if (m_transportType == NEXUS_TransportType_eTs)
        m_packetSize = stream->ts.packet_length;
    // A duration known before the probe takes precedence: 60000 stays 60000, and only 0 is
    // replaced.
    if (m_duration == 0)
        m_duration = stream->duration;
    m_maxBitRate = stream->max_bitrate;
    logInfo() << "Container:" << transportName(m_transportType) << "duration" << m_duration << "max bitrate"
              << m_maxBitRate;

    for (const bmedia_probe_track *track = stream->tracks; track; track = track->next)
        addProbedTrack(*track);

    // MP3 is recognised by the probe's id, the other formats by stream type. A false from
    // parseMP4() ends the parsing here, with the tracks already added.
    if (stream->probe_id == BMEDIA_PROBE_ID_MP3)
        parseMP3(*stream, item);
    else if (stream->type == bstream_mpeg_type_mp4 && !parseMP4(*stream, item, head))
        return false;
    // A rate of 0 is not looked up, so m_videoFrameRate keeps its earlier value.
    if (stream->type == bstream_mpeg_type_avi && stream->avi.video_framerate != 0)
        m_videoFrameRate = NEXUS_LookupFrameRate(stream->avi.video_framerate);
    printTracksInfo();
    return true;
}

void PlayerInputNexus::addProbedTrack(const bmedia_probe_track &probed)
{
    MediaTrackInfo track;
    track.id = probed.number;
    track.program = probed.program;
    // The length is bounded by the array, so a language code that fills it without a closing zero
    // is read correctly.
    track.lang = QString::fromLatin1(probed.language, qstrnlen(probed.language, sizeof probed.language));
    if (probed.type == bmedia_track_type_video) {
        track.type = MediaTrackType::TRACK_TYPE_VIDEO;
        track.codec = nexusVideoCodec(probed.codec);
    } else if (probed.type == bmedia_track_type_audio) {
        track.type = MediaTrackType::TRACK_TYPE_AUDIO;
        track.codec = nexusAudioCodec(probed.codec);
    } else {
        logInfo() << "other track " << probed.number;
        // Leaves before addTrack(), so only video and audio tracks from the probe reach the input.
        return;
    }
    addTrack(track);
}

bool PlayerInputNexus::parseMP4(const bmedia_probe_stream &stream, MediaItem &item, const QByteArray *head)
{
    m_moov = stream.mp4.moov;
    const bmedia_mp4_range &rmra = stream.mp4.rmra;
    // Without a reference, or without the first bytes to read it from, the file counts as an
    // ordinary movie.
    if (rmra.size == 0 || !head)
        return true;

    logInfo() << "QuickTime redirect stream: rmra size" << rmra.size << "offset" << rmra.offset;
    const quint64 held = head->size();
    // Both values are limited to the bytes held before they are narrowed to int, and mid() cuts
    // what runs past the end. With 4096 bytes held, offset 4000 and size 500 give the last 96
    // bytes; offset 9000 becomes 4096 and gives none.
    const QUrl url = referencedMovie(
        head->mid(int(qMin<quint64>(rmra.offset, held)), int(qMin<quint64>(rmra.size, held))));
    if (url.isEmpty()) {
        logError() << "QuickTime redirect stream: however failed to retrieve a valid URL";
        return false;
    }
    logInfo() << "QuickTime redirect stream: got valid URL" << url;
    item.setUrl(url);
    // The type always changes, and neither new value is one that inputKind() tests for, so the new
    // URL and the item's flags decide the next input.
    item.setContentType(item.contentType() == "video/mp4" ? "" : "video/mp4");
    // False even though the address was found, because the item now names a different stream from
    // the one probed.
    return false;
}

void PlayerInputNexus::parseMP3(const bmedia_probe_stream &stream, MediaItem &item)
{
    constexpr size_t longestFrame = 3071;
    const std::pair<bmedia_id3_frame, void (MediaItem::*)(const QString &)> tags[] = {
        {stream.mp3.title, &MediaItem::setTitle},
        {stream.mp3.artist, &MediaItem::setArtist},
        {stream.mp3.album, &MediaItem::setAlbum},
    };
    // An empty or overlong frame leaves the item's field as it was: 3071 bytes are still taken,
    // 3072 are not. The size is checked before it is narrowed to int, and the text needs no
    // closing zero.
    for (const auto &[frame, set] : tags) {
        if (frame.size > 0 && frame.size <= longestFrame)
            (item.*set)(decodeId3Text(QByteArray(frame.data, int(frame.size))));
    }
}

void PlayerInputNexus::printTracksInfo() const
{
    logInfo() << "Number of tracks: " << tracks().size();
    for (const MediaTrackInfo &track : getVideoTracks())
        logInfo() << track.id << ": Video Codec:" << videoCodecName(track.codec);
    for (const MediaTrackInfo &track : getAudioTracks())
        logInfo() << track.id << ": Audio Codec:" << audioCodecName(track.codec) << "lang:" << track.lang;
}

} // namespace velmo

#include "moc_playerinputnexus.cpp"
