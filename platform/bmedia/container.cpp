#include <bmedia/container.h>

#include "songreader.h"

#include <libav/libav.h>

#include <mutex>
#include <thread>

namespace velmo::bmedia {
namespace {

constexpr int bufferSize = 64 * 1024;
constexpr off_t endless = off_t(1) << 62;
constexpr std::chrono::milliseconds longestRetryPause{8};
/// Random bytes score below this as MPEG audio, a file of four frames reaches it.
constexpr int leastScore = AVPROBE_SCORE_RETRY - 1;
/// Seven frames at the highest bit rate. A station is joined in the middle of one, which alone would make it
/// doubtful for 128 kB. In one of a hundred places of some songs it takes the double.
constexpr unsigned enoughOfSound = 8 << 10;

/// Only these demuxers see a file: others, such as those of playlists, open what the file names.
const struct {
    const char *demuxers;
    bstream_mpeg_type type;
} containers[] = {
    {"mpegts", bstream_mpeg_type_ts},
    {"mpeg", bstream_mpeg_type_vob},
    {"mov", bstream_mpeg_type_mp4},
    {"matroska", bstream_mpeg_type_mkv},
    {"avi", bstream_mpeg_type_avi},
    {"asf", bstream_mpeg_type_asf},
    {"flv", bstream_mpeg_type_flv},
    {"rm", bstream_mpeg_type_rmff},
    {"ogg", bstream_mpeg_type_ogg},
    {"wav", bstream_mpeg_type_wav},
    {"aiff", bstream_mpeg_type_aiff},
    {"flac", bstream_mpeg_type_flac},
    {"mp3,aac,loas,ac3,eac3,dts,amr,mpegvideo,h264", bstream_mpeg_type_es},
};

bstream_mpeg_type typeOf(const AVInputFormat &format)
{
    for (const auto &container : containers) {
        if (av_match_list(format.name, container.demuxers, ','))
            return container.type;
    }
    return bstream_mpeg_type_unknown;
}

} // namespace

int64_t Container::sizeOf(bfile_io_read *reader)
{
    off_t first = 0;
    off_t last = 0;
    const bool bounded = reader->seek && reader->bounds && reader->bounds(reader, &first, &last) == 0;
    return bounded && last > 0 && last < endless ? last : -1;
}

Container::Container(bfile_io_read *reader, const Interrupt &interrupt, int64_t size)
    : m_reader(reader), m_interrupt(interrupt), m_size(size)
{
    // Damaged input is everyday business, and the libraries would write a line for each block of it.
    static std::once_flag quieted;
    std::call_once(quieted, av_log_set_level, AV_LOG_QUIET);

    if (sizeOf(reader) >= 0)
        reader->seek(reader, 0, SEEK_SET);
    if (!isSeekable())
        m_songs = std::make_unique<SongReader>(reader);
    m_io = avio_alloc_context(static_cast<uint8_t *>(av_malloc(bufferSize)), bufferSize, 0, this, read,
                              nullptr, isSeekable() ? seek : nullptr);
}

Container::~Container()
{
    avformat_close_input(&m_context);
    av_freep(&m_io->buffer);
    avio_context_free(&m_io);
}

std::unique_ptr<Container> Container::open(bfile_io_read *reader, const Interrupt &interrupt,
                                           bool expectsSound)
{
    return open(reader, interrupt, expectsSound, sizeOf(reader));
}

std::unique_ptr<Container> Container::open(bfile_io_read *reader, const Interrupt &interrupt,
                                           bool expectsSound, int64_t size)
{
    std::unique_ptr<Container> self(new Container(reader, interrupt, size));

    const AVInputFormat *format = nullptr;
    const auto recognise = [&](unsigned mostBytes) {
        format = nullptr;
        return av_probe_input_buffer2(self->m_io, &format, "", nullptr, 0, mostBytes) >= leastScore;
    };
    const bool isSound = expectsSound && (recognise(enoughOfSound) || recognise(2 * enoughOfSound));
    if (!isSound && !recognise(0))
        return nullptr;
    self->m_type = typeOf(*format);
    if (self->m_type == bstream_mpeg_type_unknown)
        return nullptr;

    if (self->m_type == bstream_mpeg_type_ogg && self->isSeekable() && self->holdsSongs())
        return open(reader, interrupt, expectsSound, -1);
    if (!self->openContext(format))
        return nullptr;
    // Where a stream is spliced its PIDs may change; the tracks keep their numbers.
    if (!self->isSeekable())
        av_opt_set_int(self->m_context, "merge_pmt_versions", 1, AV_OPT_SEARCH_CHILDREN);
    return self;
}

bool Container::openContext(const AVInputFormat *format)
{
    AVFormatContext *context = avformat_alloc_context();
    context->pb = m_io;
    context->io_open = [](AVFormatContext *, AVIOContext **, const char *, int, AVDictionary **) {
        return AVERROR(EPERM);
    };
    if (avformat_open_input(&context, "", format, nullptr) != 0)
        return false;
    avformat_close_input(&m_context);
    m_context = context;
    return true;
}

bool Container::holdsSongs() const
{
    const auto piece = [this](int64_t from) {
        std::string bytes(SongReader::largestPage, '\0');
        avio_seek(m_io, from, SEEK_SET);
        const int count = avio_read(m_io, reinterpret_cast<uint8_t *>(bytes.data()), int(bytes.size()));
        bytes.resize(size_t(std::max(count, 0)));
        return bytes;
    };
    const std::string front = piece(0);
    const bool holdsSongs =
        SongReader::areOfDifferentSongs(front, piece(std::max<int64_t>(m_size - SongReader::largestPage, 0)));
    avio_seek(m_io, 0, SEEK_SET);
    return holdsSongs;
}

bool Container::openNextSong()
{
    if (!m_songs || !m_songs->next())
        return false;
    m_io->eof_reached = 0;
    return openContext(m_context->iformat);
}

unsigned Container::trackNumber(const AVStream &stream) const
{
    return isMultiplex() ? stream.id : stream.index + 1;
}

void Container::measurePackets() const
{
    if (!av_match_list(m_context->iformat->name, "aac,loas,eac3,dts", ','))
        return;
    // Only decoding tells; but a song's cover could fill the memory.
    av_opt_set(m_context, "codec_whitelist", "aac,aac_latm,eac3,dca", 0);
    avformat_find_stream_info(m_context, nullptr);
}

void Container::reset()
{
    m_io->error = 0;
    m_io->eof_reached = 0;
    if (!isSeekable()) {
        m_io->buf_ptr = m_io->buf_end;
        m_io->pos += 188; // By a jump of the place, the demuxer knows to drop its half-read packets.
        avformat_flush(m_context);
    }
}

int Container::read(void *opaque, uint8_t *buffer, int size)
{
    const auto *self = static_cast<Container *>(opaque);
    // libavformat takes "try again" for an error and loses data over it, so the waiting is done here.
    for (std::chrono::milliseconds pause{1}; !self->m_interrupt || !self->m_interrupt();) {
        const ssize_t count = self->m_songs ? self->m_songs->read(buffer, size_t(size))
                                            : self->m_reader->read(self->m_reader, buffer, size);
        if (count > 0)
            return int(count);
        if (count != BFILE_ERROR_NO_DATA)
            return count == 0 ? AVERROR_EOF : AVERROR(EIO);
        std::this_thread::sleep_for(pause);
        pause = std::min(2 * pause, longestRetryPause);
    }
    return AVERROR_EXIT;
}

int64_t Container::seek(void *opaque, int64_t offset, int whence)
{
    const auto *self = static_cast<Container *>(opaque);
    if (whence & AVSEEK_SIZE)
        return self->m_size;
    return self->m_reader->seek(self->m_reader, offset, whence & ~AVSEEK_FORCE);
}

} // namespace velmo::bmedia
