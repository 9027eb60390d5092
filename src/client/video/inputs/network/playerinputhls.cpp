/*
 * Makes an HLS stream look like a file to the player. Opening resolves the address, opens the
 * stream and probes it through the record's read hook, which leads to the same read() that serves
 * playback. Seeks arrive in milliseconds and go to the reader, while the stream itself reckons in
 * seconds, hence the factors of 1000. A seek counts as under way until a read succeeds or the
 * input is stopped.
 */
#include "playerinputhls.h"

#include "application.h"
#include "streamcause.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

#include <QFile>
#include <QFileInfo>

namespace velmo {

namespace {

void hls_log(HlsMsgLevel level, const char *text)
{
    // Indexed by the level's number, so the order matters; levels beyond the third are logged as
    // information.
    const LOG_LEVEL_TYPE levels[] = {LOG_LEVEL_ERROR, LOG_LEVEL_WARNING, LOG_LEVEL_DEBUG};
    logAt(size_t(level) < std::size(levels) ? levels[level] : LOG_LEVEL_INFO, __FILE__, __LINE__) << text;
}

/// Nothing when it is a pointer file that can't be read.
std::optional<std::string> streamAddress(const QUrl &url)
{
    constexpr int longestLine = 16 << 10;
    // Any scheme but "file" is used as the address itself. A URL without a scheme is taken as a
    // path, and like a local file it must hold the address in its first line, cut at 16384 bytes.
    if (!url.isLocalFile() && !url.scheme().isEmpty())
        return url.toEncoded().toStdString();
    QFile pointer(url.isLocalFile() ? url.toLocalFile() : decodedText(url));
    if (QFileInfo(pointer).isFile() && pointer.open(QFile::ReadOnly))
        return pointer.readLine(longestLine).trimmed().toStdString();
    logError() << "cannot open" << pointer.fileName();
    return std::nullopt;
}

} // namespace

PlayerInputhls::Record::Record(PlayerInputhls &owner) : input(owner)
{
    data = this;
    // The hook is a plain function pointer and can't capture, so it gets back to the input by
    // casting the structure it is called with.
    bfile_io_read::read = [](bfile_io_read *self, void *buffer, size_t size) -> ssize_t {
        return static_cast<Record *>(self)->input.read(buffer, int(size));
    };
}

PlayerInputhls::PlayerInputhls() : PlayerInputNexus(Kind::Hls), m_hlsFile(hls_log) {}

MediaOpenResult::OpenResult PlayerInputhls::open(MediaItem &item)
{
    m_hlsFile.m_userAgent = item.userAgent().toStdString();
    const std::optional<std::string> address = streamAddress(item.url());
    if (!address)
        return MediaOpenResult::OpenFailed;
    logInfo() << "opening" << QString::fromStdString(hls::loggable(*address));

    const bool opened = m_hlsFile.open(*address);
    // The probe runs only on an opened stream. Cancellation is asked last, so an open that
    // succeeded but was canceled meanwhile is closed again too.
    if (!opened || !probe(item) || isCanceled()) {
        logInfo() << (opened ? "probeBmedia failed" : "m_hlsFile open failed");
        m_hlsFile.close();
        return isCanceled() ? MediaOpenResult::OpenAborted : MediaOpenResult::OpenFailed;
    }

    m_seekable = m_hlsFile.canSeek();
    if (m_seekable) {
        // Set only for seekable streams. It returns the start time the stream reports after the
        // seek, which may differ from the position asked for.
        m_record.seekTime = [](NEXUS_FilePlay *file, uint32_t position) {
            PlayerInputhls &self = static_cast<Record *>(file)->input;
            self.seek(position);
            return uint32_t(self.m_hlsFile.startTime() * 1000);
        };
        // The address may name a place to begin, and a growing stream begins near its end.
        if (item.startPosition() == 0 && item.startPositionPCNT() == 0)
            item.setStartPosition(qint64(m_hlsFile.startTime() * 1000));
    }
    logInfo() << "Duration:" << duration() << "Seekable:" << m_seekable << "success";
    return MediaOpenResult::OpenSuccess;
}

/// Segments are transport streams, or bare sound for radio; the probe tells them apart by itself.
bool PlayerInputhls::probe(MediaItem &item)
{
    bmedia_probe_config config;
    bmedia_probe_default_cfg(&config);
    config.probe_stream_only = true;
    const bool probed = probeBMedia(&m_record, config, item);
    // The probe has consumed the beginning of the stream, so playback would miss it without going
    // back.
    m_reader.rewind(true);
    return probed;
}

void PlayerInputhls::stop(bool)
{
    m_seeking = false;
    m_hlsFile.close();
}

bool PlayerInputhls::seek(qint64 position)
{
    m_seeking = true;
    return m_reader.seek(uint32_t(position));
}

bool PlayerInputhls::seekChapter(const QString &chapterStartTime)
{
    // The result is in seconds, with -1 for a time that can't be resolved. The jump goes through
    // the player manager rather than straight to seek(), so 90 seconds become position 90000.
    const int seconds = m_hlsFile.chapterTimeToAbsoluteTime(chapterStartTime.toStdString());
    if (seconds != -1)
        Application::instance()->mediaPlayerManager()->setPosition(quint64(seconds) * 1000);
    return seconds != -1;
}

qint64 PlayerInputhls::duration() const
{
    // A stream that can't seek reports 0 rather than a length.
    return m_seekable ? qint64(m_hlsFile.exactTotalTime() * 1000) : 0;
}

std::optional<qint64> PlayerInputhls::newestPosition() const
{
    const std::optional<double> time = m_hlsFile.newestTime();
    return time ? std::optional(qint64(*time * 1000)) : std::nullopt;
}

int PlayerInputhls::read(void *buffer, int size)
{
    // No value means no data for now, and a seek stays under way; a count of zero is a valid
    // result and ends it.
    const std::optional<size_t> count = m_reader.read(buffer, size);
    if (count)
        m_seeking = false;
    return count ? int(*count) : BFILE_ERROR_NO_DATA;
}

MediaError::Cause PlayerInputhls::failureCause()
{
    return causeOf(m_hlsFile.failure());
}

} // namespace velmo
