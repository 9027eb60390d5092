/*
 * Downloads a web file into ring buffers and serves the playback from them. open() sends the
 * request, hands back what another input should take, probes the first bytes and sets up the
 * readers in m_file. From then on the playback pulls through the readers' callbacks, which lead to
 * readFrom() and seekIn(), and fill() moves bytes from the one shared connection into the buffer
 * that is asked. m_mutex guards this state, while stop() takes only m_clientMutex and so gets
 * through while open() holds the other.
 */
#include "playerinputhttp.h"

#include "streamcause.h"
#include "video/mediaitem.h"

#include <basekit/logger.h>
#include <streamcatch/address.h>

namespace velmo {

using namespace std::chrono_literals;

namespace {

/// Long enough for a server's disk to spin up.
constexpr auto longestSilence = 20s;
constexpr size_t probeCapacity = 1'000'000;
constexpr size_t largestCapacity = 100'000'000;

/// Eight seconds of the stream.
size_t capacityFor(int bitRate)
{
    // At 8,000,000 bits a second this gives 1,000,000 bytes for each of eight seconds, so
    // 8,000,000 bytes. The result stays within 512,000 and 100,000,000, and an unknown rate of 0
    // gets 5,000,000.
    return bitRate > 0 ? qBound<size_t>(512'000, size_t(bitRate) / 8 * 8, largestCapacity) : 5'000'000;
}

} // namespace

// The callbacks are plain function pointers and get only the base record, so each casts it back to
// the Reader to find its input.
PlayerInputHttp::Reader::Reader(PlayerInputHttp &input) : owner(input)
{
    read = [](bfile_io_read *record, void *bytes, size_t size) {
        auto &self = *static_cast<Reader *>(record);
        return self.owner.readFrom(self, static_cast<char *>(bytes), size);
    };
    seek = [](bfile_io_read *record, off_t offset, int whence) {
        auto &self = *static_cast<Reader *>(record);
        return self.owner.seekIn(self, offset, whence);
    };
    bounds = [](bfile_io_read *record, off_t *first, off_t *last) {
        const auto &self = *static_cast<Reader *>(record);
        *first = 0;
        *last = self.buffer ? self.buffer->totalSize() : 0;
        return 0;
    };
}

// Drops any earlier window with its bytes. With refilling set, reads give nothing until the first
// fill is done.
void PlayerInputHttp::Reader::attach(int64_t totalSize, size_t capacity, double factor)
{
    buffer.emplace(totalSize, capacity);
    fillFactor = factor;
    refilling = true;
}

MediaOpenResult::OpenResult PlayerInputHttp::open(MediaItem &item)
{
    const std::lock_guard lock(m_mutex);
    const bool answered = init(item);
    // Asked before the answer is judged, because a stop can also make the request fail, which
    // would then be reported as OpenFailed.
    if (m_stopped) {
        logInfo() << "init cancelled";
        return MediaOpenResult::OpenAborted;
    }
    if (!answered)
        return MediaOpenResult::OpenFailed;
    if (redirects(item))
        return MediaOpenResult::OpenRedirect;

    const MediaOpenResult::OpenResult result = openProgressive(item);
    if (result != MediaOpenResult::OpenSuccess)
        close();
    return result;
}

bool PlayerInputHttp::init(const MediaItem &item)
{
    const std::string url = item.url().toEncoded().toStdString();
    logInfo() << "opening" << QString::fromStdString(hls::loggable(url));
    {
        const std::lock_guard lock(m_clientMutex);
        m_client = std::make_unique<HttpClient>(
            HttpClient::Settings{
                item.userAgent().toStdString(), {}, "/tmp/velmo-cookies.dat", "/tmp/HttpFile-cookies.dat"},
            [this] { return m_stopped.load(); });
        m_client->setPatience(longestSilence);
    }
    const bool answered = m_client->get(url);
    m_response = m_client->response();
    if (!answered) {
        logError() << "got error http code:" << m_response.status << m_client->failureText().c_str();
        return false;
    }
    m_seekable = QString::fromStdString(m_response.header("Accept-Ranges")).toLower() == "bytes";
    logInfo() << "Got http code:" << m_response.status
              << "Got http content-length:" << quint64(m_response.length.value_or(0))
              << "Got http content-type:" << m_response.header("Content-Type").c_str();
    return true;
}

bool PlayerInputHttp::redirects(MediaItem &item) const
{
    const QString type = QString::fromStdString(m_response.header("Content-Type"));
    if (type == "application/vnd.apple.mpegurl" || type == "application/x-mpegURL") {
        const QString text = item.url().toString();
        if (const int query = text.indexOf('?'); query > 0)
            item.setUrl(QUrl(text.left(query) + QUrl::toPercentEncoding(text.mid(query))));
        item.setContentType(type);
    } else if (type.startsWith("image/")) {
        item.setContentType(type);
    } else if (m_response.head.find("dlna.org:") != std::string::npos) {
        item.setContentType("application/x-velmo-dlna");
    } else {
        return false;
    }
    return true;
}

MediaOpenResult::OpenResult PlayerInputHttp::openProgressive(MediaItem &item)
{
    const auto totalSize = int64_t(m_response.length.value_or(0));
    m_data.attach(totalSize, probeCapacity, 0.8);
    // The goal is 800,000 bytes, 0.8 of the window. There are fewer when the file or the download
    // ends sooner.
    fill(m_data, 1h);
    QByteArray head(int(m_data.buffer->unread()), '\0');
    m_data.buffer->read(head.data(), head.size());
    m_data.buffer->seek(0, SEEK_SET);

    logInfo() << "Probing stream";
    bmedia_probe_config config;
    bmedia_probe_default_cfg(&config);
    config.probe_stream_only = true;
    const bool probed = probeBMedia(&m_data, config, item, &head);
    if (m_stopped)
        return MediaOpenResult::OpenAborted;
    if (!probed) {
        logError() << "probeBmedia failed";
        return MediaOpenResult::OpenRedirect;
    }

    m_data.attach(totalSize, capacityFor(m_maxBitRate), 0.7);
    logInfo() << "Buffer size is:" << quint64(m_data.buffer->capacity());
    // An index of 2,000,000 bytes at 700,000,000 gets a window of its own of that size, over a
    // file taken to end at 702,100,000, so reading it doesn't move the window for the data.
    // Without an index both roles fall to m_data.
    if (m_moov.size > 0)
        m_index.attach(int64_t(m_moov.offset + m_moov.size) + 100000,
                       qMin<quint64>(m_moov.size, largestCapacity), 1.0);
    m_file.data = &m_data;
    m_file.index = m_index.buffer ? &m_index : &m_data;
    logInfo() << "Duration:" << m_duration << "Seekable:" << m_seekable;
    return MediaOpenResult::OpenSuccess;
}

void PlayerInputHttp::stop()
{
    // Set before the wake, so that the woken wait finds it.
    m_stopped = true;
    m_seeking = false;
    const std::lock_guard lock(m_clientMutex);
    if (m_client)
        m_client->wake();
}

void PlayerInputHttp::close()
{
    // open() calls this with m_mutex already held, which the recursive mutex allows.
    const std::scoped_lock lock(m_mutex, m_clientMutex);
    m_client.reset();
    m_data.buffer.reset();
    m_index.buffer.reset();
}

bool PlayerInputHttp::iseof()
{
    const std::lock_guard lock(m_mutex);
    return !m_client || !m_client->isRunning();
}

MediaError::Cause PlayerInputHttp::failureCause()
{
    const std::lock_guard lock(m_mutex);
    return causeOf(m_client ? m_client->failure() : StreamFailure::None);
}

int PlayerInputHttp::getBufferingSize()
{
    const std::lock_guard lock(m_mutex);
    return m_stopped || !m_data.buffer ? -1 : int(m_data.buffer->unread());
}

ssize_t PlayerInputHttp::readFrom(Reader &reader, char *bytes, size_t size)
{
    const std::lock_guard lock(m_mutex);
    if (m_stopped || !reader.buffer)
        return m_file.data ? BFILE_ERROR_NO_DATA : 0; // The probe would sit "no data" out.
    const bool filled = fill(reader, 0ms);
    // A reader with bytes left keeps serving them below its goal. Once at 0 it refuses until
    // fill() returns true: with 5,000,000 bytes at 0.7, that takes 3,500,000 unread.
    reader.refilling = !filled && (reader.refilling || reader.buffer->unread() == 0);
    return reader.refilling ? BFILE_ERROR_NO_DATA : ssize_t(reader.buffer->read(bytes, size));
}

off_t PlayerInputHttp::seekIn(Reader &reader, off_t offset, int whence)
{
    const std::lock_guard lock(m_mutex);
    if (!reader.buffer)
        return -1;
    // From the end, the playback counts backwards.
    const bool moved = reader.buffer->seek(whence == SEEK_END ? -offset : offset, whence);
    return moved ? reader.buffer->position() : -1;
}

bool PlayerInputHttp::fill(Reader &reader, std::chrono::milliseconds wait)
{
    StreamWindow &buffer = *reader.buffer;
    while (!buffer.isComplete() && double(buffer.unread()) < double(buffer.capacity()) * reader.fillFactor) {
        // The pending bytes don't continue this buffer, after a seek or because the other reader
        // had the connection. They are dropped and a new request starts at the buffer's end.
        if (m_pendingAt != buffer.end()) {
            logInfo() << "Start buffering of range:" << qint64(buffer.end());
            m_pending.clear();
            m_client->get(m_response.url, {uint64_t(m_pendingAt = buffer.end())});
        }
        // An ended download counts as filled, so that the last bytes are handed out instead of
        // held back for the goal.
        if (m_pending.empty() && (m_pending = m_client->receive(wait)).empty())
            return !m_client->isRunning();
        const size_t taken = buffer.write(m_pending);
        // The window may take only a part; the rest stays for a later round, with m_pendingAt
        // moved to its first byte.
        m_pending.erase(0, taken);
        m_pendingAt += int64_t(taken);
    }
    return true;
}

} // namespace velmo
