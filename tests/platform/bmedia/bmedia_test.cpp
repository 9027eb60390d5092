/*
 * Feeds whole films, cut ones, built boxes and noise to the media probe and compares what it
 * reports: container, tracks, length, tags and the places of boxes. Most tests go through the
 * fixture's parse(), which writes the bytes to a file and reads them back through a bfile reader,
 * with or without the means to seek. The live test brings a reader of its own to count what is
 * consumed. The last test leaves the probe out and calls the box parser directly on atoms.
 */
#include "media.h"

#include <bmedia/bmp4.h>
#include <bmedia/probe.h>
#include <support/program.h>

#include <QtEndian>

#include <random>

using namespace velmo::test;
using namespace testing;

namespace {

// One probe serves all the parses of a test, and the tests look at each result before they parse
// again. Options set in config or seekable hold until the test ends, as each test gets a new
// fixture.
struct Probe : Test {
    ~Probe() override { bmedia_probe_destroy(probe); }

    // Null when the probe recognises nothing. The file and its reader are gone by the time the
    // caller looks at the result, so the description must not need them.
    const bmedia_probe_stream *parse(const QByteArray &bytes)
    {
        writeFile("/tmp/probed", bytes);
        FILE *file = fopen("/tmp/probed", "rb");
        bfile_io_read *reader = bfile_stdio_read_attach(file);
        // A reader without bounds cannot tell its size, which is how the probe meets a stream.
        if (!seekable)
            reader->bounds = nullptr;
        const bmedia_probe_stream *stream = bmedia_probe_parse(probe, reader, &config);
        fclose(file);
        bfile_stdio_read_detach(reader);
        return stream;
    }

    static QByteArray film(const QString &name) { return readFile(media::path(name)); }

    const bmedia_probe_t probe = bmedia_probe_create();
    bmedia_probe_config config;
    bool seekable = true;
};

/// "number:codec" for each, with "v" or "a" before and the language behind.
QString tracksOf(const bmedia_probe_stream &stream)
{
    QStringList tracks;
    // The track's type picks a letter from "va?", so video must be 0 and audio 1. Video with PID
    // 256, codec 2 and no known language becomes "v256:2".
    for (const bmedia_probe_track *track = stream.tracks; track; track = track->next)
        tracks << QString("%1%2:%3%4")
                      .arg("va?"[track->type])
                      .arg(track->number)
                      .arg(track->codec)
                      .arg(track->language);
    // "und" is the language code for undetermined, and dropping it keeps the expected strings
    // short.
    return tracks.join(' ').remove("und");
}

QByteArray box(const char *type, const QByteArray &contents)
{
    // A box counts its own header of eight bytes in its size and stores it with the high byte
    // first: "abc" gives 11.
    const quint32 size = qToBigEndian<quint32>(contents.size() + 8);
    return QByteArray(reinterpret_cast<const char *>(&size), 4) + type + contents;
}

TEST_F(Probe, TellsContainerTracksAndLength)
{
    const struct {
        const char *file;
        bstream_mpeg_type type;
        const char *tracks;
    } cases[] = {
        {"mpeg2-ac3.ts", bstream_mpeg_type_ts, "v256:2 a257:129eng a258:129spa"},
        {"h264-aac.ts", bstream_mpeg_type_ts, "v256:27 a257:15eng a258:15spa"},
        {"h264-ac3.m2ts", bstream_mpeg_type_ts, "v4113:27 a4352:129"},
        {"mpeg2-mp2.mpg", bstream_mpeg_type_vob, "v480:2 a448:3"},
        {"h264-aac.mp4", bstream_mpeg_type_mp4, "v1:27 a2:15eng a3:15spa"},
        {"h264-flac.mkv", bstream_mpeg_type_mkv, "v1:27 a2:71eng a3:71spa"},
        {"mpeg2-pcm.mkv", bstream_mpeg_type_mkv, "v1:2 a2:68"},
        {"h264-mp3.avi", bstream_mpeg_type_avi, "v1:27 a2:1 a3:1"},
        {"mpeg4-ac3.avi", bstream_mpeg_type_avi, "v1:16 a2:129"},
        {"song.mp3", bstream_mpeg_type_es, "a1:1"},
        {"song.flac", bstream_mpeg_type_flac, "a1:71"},
        {"song.wav", bstream_mpeg_type_wav, "a1:68"},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.file);
        const bmedia_probe_stream *stream = parse(film(each.file));
        ASSERT_TRUE(stream);
        EXPECT_EQ(stream->type, each.type);
        EXPECT_EQ(tracksOf(*stream), each.tracks);
        // In milliseconds. The films last 12 s, and the margin allows for tracks that do not end
        // together.
        EXPECT_NEAR(stream->duration, 12000, 150);
        EXPECT_GT(stream->max_bitrate, 0u);
        // Compares two truths, so the MP3 id must be there for song.mp3 and absent for all the
        // others.
        EXPECT_EQ(stream->probe_id == BMEDIA_PROBE_ID_MP3, each.type == bstream_mpeg_type_es);
    }
    EXPECT_EQ(tracksOf(*parse(film("hevc-aac.mkv"))), "v1:0 a2:15");
    EXPECT_EQ(parse(film("h264-aac.ts"))->ts.packet_length, 188u);
    // In this format four more bytes precede each packet of 188.
    EXPECT_EQ(parse(film("h264-ac3.m2ts"))->ts.packet_length, 192u);
    EXPECT_EQ(parse(film("mpeg4-ac3.avi"))->avi.video_framerate, 25000u);
}

TEST_F(Probe, TellsTheLengthOfAnOggFileWithOneSong)
{
    const QByteArray station = film("station.ogg");
    // "OggS", version 0 and flag 2 mark the page that begins a stream. The search starts at 1 to
    // pass over the file's own first page, so the cut falls where the second song begins. The
    // length is given because the pattern contains a zero.
    const QByteArray song = station.left(station.indexOf(QByteArray("OggS\0\2", 6), 1));
    // Ten bytes of ID3 header that announce four more: "TAG" and the zero that ends the literal.
    // The probe must skip them to find the Ogg page.
    const QByteArray foreignTag("ID3\4\0\0\0\0\0\4TAG", 14);
    EXPECT_NEAR(parse(song)->duration, 4000, 50);
    EXPECT_NEAR(parse(foreignTag + song)->duration, 4000, 50);
    // With several songs in a chain no single length is right, so none is given.
    EXPECT_EQ(parse(station)->duration, 0u);
}

TEST_F(Probe, GivesTagsWithTheirEncoding)
{
    const auto body = [](bmedia_id3_frame frame) { return QByteArray(frame.data, int(frame.size)); };
    const bmedia_probe_stream *stream = parse(film("song.mp3"));
    // The first byte of a text frame names its encoding, and 3 stands for UTF-8.
    EXPECT_EQ(body(stream->mp3.title), "\3Grüße");
    EXPECT_EQ(body(stream->mp3.artist), "\3The Sines");
    EXPECT_EQ(body(stream->mp3.album), "\3Tones");

    // Cuts away everything before the first MPEG frame, so only the old tag that is added at the
    // end can supply a title.
    const QByteArray untagged = film("short.mp3").mid(film("short.mp3").indexOf("\xFF\xFB"));
    // An ID3v1 tag is the last 128 bytes of a file, hence the padding. It does not name its
    // encoding, so the probe has to put the 0 for Latin-1 before the title.
    stream = parse(untagged + QByteArray("TAG\xC4rger").leftJustified(128, '\0'));
    EXPECT_EQ(body(stream->mp3.title), QByteArray("\0\xC4rger", 6));
    EXPECT_EQ(stream->mp3.album.size, 0u);
}

TEST_F(Probe, FindsTheBoxesOfAReferenceMovie)
{
    const QByteArray references = box("rmda", box("rmdr", QByteArray(8, '\1')));
    const QByteArray movie = box("ftyp", "qt  1234") + box("moov", box("rmra", references));
    const bmedia_probe_stream *stream = parse(movie);
    ASSERT_TRUE(stream);
    EXPECT_EQ(movie.mid(int(stream->mp4.rmra.offset), int(stream->mp4.rmra.size)), references);
    // Offsets point behind a box's header: 16 bytes of ftyp and 8 of the moov header make 24.
    EXPECT_EQ(stream->mp4.moov.offset, 24u);
    EXPECT_EQ(stream->mp4.mdat.size, 0u);
}

TEST_F(Probe, ReadsOnlyTheBeginningOfAStream)
{
    // Without a size there is no way to the end of the file, so the tracks are still found but the
    // length stays 0.
    seekable = false;
    config.type = bstream_mpeg_type_ts;
    const bmedia_probe_stream *stream = parse(film("h264-aac.ts"));
    ASSERT_TRUE(stream);
    EXPECT_EQ(tracksOf(*stream), "v256:27 a257:15eng a258:15spa");
    EXPECT_EQ(stream->duration, 0u);
    EXPECT_FALSE(parse(film("song.mp3"))) << "it is of another type";
}

TEST_F(Probe, ReadsSoundThatIsSentLiveUntilItOutlastsAHiccupAndNoFurther)
{
    // Derives from the reader so that the callback can cast self back and count in sent what the
    // probe takes.
    struct Station : bfile_io_read {
        QByteArray bytes;
        int sent = 0;
    };
    // Copies the sound without encoding it again, from a file with an index to bare frames that
    // can be joined anywhere.
    ASSERT_EQ(run({"ffmpeg", "-i", media::path("song.m4a"), "-c", "copy", "/tmp/song.aac"}).status, 0);
    config.expects_sound = true;
    for (const QString &path : {media::path("song.mp3"), QString("/tmp/song.aac")}) {
        Station station;
        station.bytes = readFile(path);
        station.read = [](bfile_io_read *self, void *buffer, size_t size) -> ssize_t {
            auto &station = *static_cast<Station *>(self);
            // At most 100 bytes at a time, as a slow network might give them, so the probe must
            // cope with reads shorter than it asked for.
            const QByteArray part = station.bytes.mid(station.sent, int(qMin<size_t>(size, 100)));
            memcpy(buffer, part.constData(), part.size());
            station.sent += part.size();
            return part.size();
        };
        const int length = station.bytes.size();
        const int joined = length / 3; // In the middle of a frame.
        station.sent = joined;
        const bmedia_probe_stream *stream = bmedia_probe_parse(probe, &station, &config);
        ASSERT_TRUE(stream) << qPrintable(path);
        EXPECT_EQ(stream->type, bstream_mpeg_type_es);
        // Turns the bytes taken into seconds of the 12 s song: 38000 of 240000 bytes are 1.9 s.
        // Between 1.6 and 2.2 s pass, so reading too little fails as well as reading on.
        EXPECT_NEAR(12.0 * (station.sent - joined) / length, 1.9, 0.3) << "seconds of " << qPrintable(path);
    }
}

TEST_F(Probe, RefusesWhatIsNoFilm)
{
    std::mt19937 random(1);
    for (const int size : {0, 1, 100, 5000, 2'000'000}) {
        QByteArray noise(size, '\0');
        // Passed by reference, or each size would begin with the same noise. The fixed seed makes
        // a failure repeatable.
        std::generate(noise.begin(), noise.end(), std::ref(random));
        EXPECT_FALSE(parse(noise)) << size;
    }
    EXPECT_FALSE(parse(film("h264-aac.mp4").left(50'000))) << "its index is at the end";
    // A film that the probe accepts by itself, so the two lists below are refused for what they
    // are and not because their target is missing.
    const QByteArray other = media::path("h264-aac.ts").toUtf8();
    EXPECT_FALSE(parse("ffconcat version 1.0\nfile " + other + "\n"));
    EXPECT_FALSE(
        parse("#EXTM3U\n#EXT-X-TARGETDURATION:12\n#EXTINF:12,\nfile:" + other + "\n#EXT-X-ENDLIST\n"));
}

TEST_F(Probe, CutsItsDescriptionToFit)
{
    char text[24];
    bmedia_stream_to_string(parse(film("h264-aac.mp4")), text, sizeof text);
    // The description is longer than the buffer, so it must fill 23 characters and leave the last
    // byte for the final zero.
    EXPECT_EQ(strlen(text), sizeof text - 1);
}

TEST(Boxes, AreReadOnlyWithinTheirAtom)
{
    // A header length of 0 means that no box was found. A size field of 1 says that the real size
    // follows in eight more bytes, which makes the header 16 long, and 0 says that the box reaches
    // to the end. A size of 4 cannot be right, since the header alone takes 8.
    const struct {
        const char *name;
        QByteArray bytes;
        size_t headerLength;
        uint64_t size;
    } cases[] = {
        {"plain", box("rmda", "abc"), 8, 11},
        {"64 bits", QByteArray::fromHex("00000001726d64610000000100000000"), 16, uint64_t(1) << 32},
        {"to the end", QByteArray::fromHex("00000000726d6461"), 8, 0},
        {"cut short", box("rmda", "").left(7), 0, 0},
        {"64 bits cut short", QByteArray::fromHex("00000001726d646100"), 0, 0},
        {"smaller than its header", QByteArray::fromHex("00000004726d6461"), 0, 0},
    };
    // Room for one atom only, so a release that did not give it back would make the next case
    // fail.
    const batom_factory_t factory = batom_factory_create(bkni_alloc, 1);
    for (const auto &each : cases) {
        const batom_t atom = batom_from_range(factory, each.bytes.constData(), each.bytes.size());
        ASSERT_TRUE(atom);
        EXPECT_FALSE(batom_from_range(factory, "", 0)) << "the factory has one atom";
        batom_cursor cursor;
        batom_cursor_from_atom(&cursor, atom);
        bmp4_box found;
        EXPECT_EQ(bmp4_parse_box(&cursor, &found), each.headerLength) << each.name;
        EXPECT_EQ(found.size, each.size) << each.name;
        // The type must be cleared when nothing is found, so a caller never sees one left over
        // from the cursor's bytes.
        EXPECT_EQ(found.type, each.headerLength ? BMP4_TYPE('r', 'm', 'd', 'a') : 0) << each.name;
        batom_release(atom);
    }
    batom_factory_destroy(factory);
}

} // namespace
