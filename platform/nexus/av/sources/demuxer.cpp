#include "sources/demuxer.h"

#include "core/log.h"

#include <algorithm>
#include <cmath>

namespace velmo::nexus {

namespace {

/// Sound codecs lean on the blocks before, and AVI does not tell how much later a key picture is shown.
constexpr Micros runUp = 200ms;
/// How much earlier to try when a seek has landed too late, as it mostly does in a transport stream.
constexpr Micros stepBack = 600ms;
/// Bounds what is read ahead in a file whose stamps are missing or wrong.
constexpr size_t mostPacketsAhead = 5000;

bool isVideo(const AVStream &stream)
{
    return stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO;
}

/// Phones store the picture as their sensor saw it, and note how that was held or mirrored.
Turn turnOf(const AVStream &stream)
{
    size_t size = 0;
    const uint8_t *matrix = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, &size);
    if (size < 9 * sizeof(int32_t))
        return {};
    const auto *m = reinterpret_cast<const int32_t *>(matrix);
    const double anticlockwise = av_display_rotation_get(m);
    if (std::isnan(anticlockwise))
        return {};
    const bool mirrors = int64_t(m[0]) * m[4] < int64_t(m[1]) * m[3];
    return {mirrors, int(4 - std::lround(anticlockwise / 90)) % 4 * 90};
}

/// Takes stamps out that no film has, so that the rest can be computed with.
int64_t toMicros(int64_t stamp, AVRational timeBase)
{
    constexpr int64_t limit = Micros(24h * 365).count();
    const int64_t micros = stamp == AV_NOPTS_VALUE ? stamp : av_rescale_q(stamp, timeBase, microsecond);
    return micros > -limit && micros < limit ? micros : AV_NOPTS_VALUE;
}

} // namespace

Demuxer::Demuxer(bfile_io_read *reader, std::function<bool()> cancelled, TimeSeek seekTime)
    : m_reader(reader), m_cancelled(std::move(cancelled)), m_seekTime(std::move(seekTime))
{
}

bool Demuxer::open()
{
    m_ahead.clear();
    m_formats.clear();
    m_reached = 0us;
    m_songOffset = 0us;
    m_interrupted = false;
    // The tracks were probed before. libavformat's own probing is left out: it delays the first picture.
    m_container = bmedia::Container::open(
        m_reader, [this] { return m_interrupted |= m_cancelled(); }, m_expectsSound);
    m_failed = !m_container && !m_interrupted && m_origin; // It could be read before.
    if (m_interrupted)
        m_container = nullptr;
    else if (!m_container)
        logFailure("a playback can't make sense of its file");
    else if (m_container->isMultiplex())
        m_container->context()->flags |= AVFMT_FLAG_GENPTS; // They need not stamp every picture.
    else
        m_container->measurePackets();
    return m_container != nullptr;
}

void Demuxer::findOrigin()
{
    while (!m_origin && m_ahead.size() < mostPacketsAhead) {
        std::optional<Packet> packet = readFromContainer();
        if (!packet)
            break;
        if (packet->time())
            m_origin = m_container->isMultiplex() ? *packet->time() : std::max(*packet->decodeTime(), 0us);
        m_ahead.push_back(std::move(*packet));
    }
}

void Demuxer::seek(std::set<unsigned> tracks, Micros time)
{
    m_tracks = std::move(tracks);
    m_timeline = {};

    if (bmedia::Container::sizeOf(m_reader) < 0)
        return seekInStream(time);

    const bool isFresh = !m_container || m_interrupted || !m_origin;
    if (isFresh && !open())
        return;
    findOrigin();
    if (!m_origin || (isFresh && time <= firstTime))
        return;

    // Program streams show their tracks only as they are read.
    for (size_t count = 0; count < mostPacketsAhead && !leadingStream() && readFromContainer(); ++count)
        ;
    if (const AVStream *leader = leadingStream()) {
        const bool isExact = isVideo(*leader) && m_container->type() != bstream_mpeg_type_avi;
        search(*leader, time - firstTime + *m_origin - (isExact ? 0us : runUp));
    }
}

void Demuxer::seekInStream(Micros time)
{
    const bool isThere = !std::exchange(m_streamBegun, true) && time <= firstTime;
    const bool moves = m_seekTime && !isThere;
    const Micros reached = moves ? m_seekTime(std::max(time - firstTime, 0us)) : 0us;
    if (m_container) {
        m_ahead.clear();
        m_interrupted = false;
        m_container->reset();
    } else if (!open()) {
        return;
    }
    if (!moves)
        return findOrigin();

    // The known origin is the more exact one, unless the stamps have jumped between there and here.
    const std::optional<Micros> known = std::exchange(m_origin, std::nullopt);
    findOrigin();
    if (m_origin)
        *m_origin -= reached;
    if (!m_origin || (known && std::chrono::abs(*known - *m_origin) < 500ms))
        m_origin = known;
}

/// The picture's track, or else any.
const AVStream *Demuxer::leadingStream() const
{
    const AVFormatContext &context = *m_container->context();
    const AVStream *leader = nullptr;
    size_t found = 0;
    for (unsigned i = 0; i < context.nb_streams; ++i) {
        const AVStream *stream = context.streams[i];
        if (m_tracks.count(m_container->trackNumber(*stream))) {
            ++found;
            if (isVideo(*stream))
                return stream;
            leader = stream;
        }
    }
    return found >= m_tracks.size() ? leader : nullptr;
}

void Demuxer::search(const AVStream &leader, Micros time)
{
    const unsigned track = m_container->trackNumber(leader);
    const bool isIndexed = !m_container->isMultiplex();
    for (Micros back = isIndexed ? 0us : stepBack; !m_cancelled(); back = 2 * back + stepBack) {
        const Micros from = std::min(time, m_end.value_or(time)) - back;
        if (from < *m_origin || !m_container->isSeekable()) {
            if (open())
                gather(track, time, false);
            return;
        }
        m_ahead.clear();
        m_container->reset();
        const int64_t stamp = av_rescale_q(from.count(), microsecond, leader.time_base);
        if (av_seek_frame(m_container->context(), leader.index, stamp, AVSEEK_FLAG_BACKWARD) >= 0 &&
            gather(track, time, back == 0us))
            return;
    }
}

/// Reads up to the time, and keeps what is needed from the leader's last key packet on. False without one.
bool Demuxer::gather(unsigned leader, Micros time, bool trustIndex)
{
    constexpr Micros leaderHasEnded = 3s;
    bool found = false;
    std::optional<Micros> last;
    while (m_ahead.size() < mostPacketsAhead && !m_cancelled()) {
        std::optional<Packet> packet = readFromContainer();
        if (!packet) {
            if (last && !m_interrupted)
                m_end = last;
            break;
        }
        const bool leads = packet->track == leader;
        const std::optional<Micros> stamp = packet->decodeTime();
        last = stamp ? stamp : last;
        if (leads && stamp && packet->isKey() && *packet->time() <= time) {
            found = true;
            const auto isLeader = [=](const Packet &each) { return each.track == leader; };
            m_ahead.erase(std::remove_if(m_ahead.begin(), m_ahead.end(), isLeader), m_ahead.end());
        }
        if (leads || last >= time - 1s)
            m_ahead.push_back(std::move(*packet));
        if ((found && trustIndex) || stamp > time + (leads ? 0us : leaderHasEnded))
            break;
    }
    return found;
}

std::optional<Packet> Demuxer::read()
{
    std::optional<Packet> packet;
    if (!m_ahead.empty()) {
        packet = std::move(m_ahead.front());
        m_ahead.pop_front();
    } else if (m_container) {
        packet = readFromContainer();
    }
    if (packet) {
        packet->moveBy(firstTime - m_origin.value_or(0us));
        if (m_container->isMultiplex())
            m_timeline.place(*packet);
        // A stream is put together from pieces with stamps of their own, which are no use as positions.
        if (!m_container->isSeekable())
            packet->shift = {};
    }
    return packet;
}

std::optional<Packet> Demuxer::readFromContainer()
{
    constexpr int mostErrors = 100;
    AVFormatContext *context = m_container->context();
    for (int errors = 0; errors < mostErrors && !m_interrupted;) {
        AvPacket data(av_packet_alloc());
        if (const int result = av_read_frame(context, data.get()); result < 0) {
            if (result == AVERROR_EOF && m_container->openNextSong()) {
                context = m_container->context();
                m_formats.clear();
                m_songOffset.reset();
                continue;
            }
            m_failed = context->pb->error && !m_interrupted;
            if (m_failed)
                logFailure("a playback can't read its file any more");
            if (result == AVERROR_EOF || context->pb->error)
                break;
            errors += result != AVERROR(EAGAIN);
            continue;
        }
        const AVStream &stream = *context->streams[data->stream_index];
        const unsigned track = m_container->trackNumber(stream);
        if ((!m_tracks.empty() && !m_tracks.count(track)) || data->size == 0) {
            m_interrupted |= m_cancelled();
            continue;
        }

        // AVI has no times of showing, and libavformat's guesses are wrong where pictures are reordered.
        const bool isGuessed = m_container->type() == bstream_mpeg_type_avi && isVideo(stream);
        data->pts = isGuessed ? AV_NOPTS_VALUE : toMicros(data->pts, stream.time_base);
        data->dts = toMicros(data->dts, stream.time_base);
        // Matroska knows no times of decoding, and libavformat's first guess is 0 even if the film begins
        // late.
        if (m_container->type() == bstream_mpeg_type_mkv && data->dts == 0 && data->pts > Micros(1s).count())
            data->dts = AV_NOPTS_VALUE;
        const Micros length(std::max<int64_t>(toMicros(data->duration, stream.time_base), 0));
        data->duration = isVideo(stream) ? length.count() : 0;
        Packet packet{track, std::move(data), formatOf(stream)};
        if (const std::optional<Micros> time = packet.time()) {
            m_songOffset = m_songOffset.value_or(m_reached - *time);
            packet.moveBy(*m_songOffset);
            m_reached = std::max(m_reached, *packet.time() + length);
        }
        packet.turn = turnOf(stream);
        if (m_container->isMultiplex() || !isVideo(stream))
            packet.findKey(stream.codecpar->codec_id);
        return packet;
    }
    return std::nullopt;
}

std::shared_ptr<const AVCodecParameters> Demuxer::formatOf(const AVStream &stream)
{
    auto &format = m_formats[stream.index];
    if (!format || format->codec_id != stream.codecpar->codec_id) {
        AvOwner<AVCodecParameters, avcodec_parameters_free> copy(avcodec_parameters_alloc());
        avcodec_parameters_copy(copy.get(), stream.codecpar);
        if (stream.sample_aspect_ratio.num > 0)
            copy->sample_aspect_ratio = stream.sample_aspect_ratio;
        format = std::move(copy);
    }
    return format;
}

} // namespace velmo::nexus
