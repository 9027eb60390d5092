/*
 * Joins the downloader, which fills the queue on a thread of its own, to callers that read from
 * it. open() loads the playlists on the caller's thread and starts the other one only on success;
 * close() shuts the queue, wakes the transfer and joins. Callers count seconds from behind the
 * pre-roll, the playlist from its own start, and the methods here convert between them.
 */
#include "hlsfile.h"

#include "downloader.h"

#include <pthread.h>

#include <algorithm>
#include <climits>

namespace velmo {

HlsFile::HlsFile(hls::MessageSink sink)
{
    hls::setMessageSink(sink);
}

HlsFile::~HlsFile()
{
    close();
}

bool HlsFile::open(const std::string &url)
{
    std::unique_lock lock(m_mutex);
    // The downloader stays set after a failure too, so a second open() is refused either way.
    if (m_downloader || m_queue.isClosed())
        return false;
    m_options = hls::Options::of(url);
    m_downloader = std::make_unique<hls::Downloader>(m_userAgent, m_options, m_queue);
    // Loading may take long; with the lock held, close() couldn't get at the downloader to wake
    // it.
    lock.unlock();

    if (const StreamFailure failure = m_downloader->open(url); failure != StreamFailure::None) {
        m_queue.end(m_queue.run(), failure);
        return false;
    }
    lock.lock();
    // A close() during the loading found no thread to join, so none may start now.
    if (m_queue.isClosed())
        return false;
    m_thread = std::thread([this] {
        pthread_setname_np(pthread_self(), "hls download");
        m_downloader->work();
    });
    return true;
}

bool HlsFile::close()
{
    // Closed before the wake, so that the roused transfer sees it.
    m_queue.close();
    std::unique_lock lock(m_mutex);
    if (m_downloader)
        m_downloader->wake();
    // Its thread never takes this lock, and ends at once; a second caller waits for that as well.
    if (m_thread.joinable())
        m_thread.join();
    return true;
}

int HlsFile::read(void *buffer, unsigned size)
{
    return playlist() ? m_queue.read(buffer, std::min<unsigned>(size, INT_MAX)) : 0;
}

double HlsFile::exactTotalTime() const
{
    const auto list = playlist();
    return list && (list->ended || m_options.seek) ? toStreamTime(list->duration()) : 0;
}

bool HlsFile::canSeek() const
{
    const auto list = playlist();
    return list && ((list->ended && list->targetDuration > 0) || m_options.seek);
}

std::optional<double> HlsFile::newestTime() const
{
    const auto list = playlist();
    return list && !list->ended ? std::optional(toStreamTime(list->segments.back().start)) : std::nullopt;
}

bool HlsFile::seekToTime(int seconds)
{
    if (!playlist())
        return false;
    // With a pre-roll of 10, second 90 of the stream is second 100 of the playlist.
    m_downloader->seek(double(std::max(seconds, 0)) + m_options.preRoll);
    return true;
}

double HlsFile::startTime() const
{
    return playlist() ? toStreamTime(m_downloader->startOfRun()) : 0;
}

int HlsFile::chapterTimeToAbsoluteTime(const std::string &text) const
{
    const std::optional<double> date = hls::parseDate(text);
    if (!date)
        return -1;
    const auto list = playlist();
    // A date that the playlist can't place gives 0, as one inside the pre-roll does.
    return list ? int(std::clamp<double>(list->timeOfDate(*date).value_or(0) - m_options.preRoll, 0, INT_MAX))
                : 0;
}

double HlsFile::toStreamTime(double playlistTime) const
{
    // The upper limit, 2147483 seconds, still fits an int when counted in milliseconds.
    return std::clamp<double>(playlistTime - m_options.preRoll, 0, INT_MAX / 1000);
}

std::shared_ptr<const hls::Playlist> HlsFile::playlist() const
{
    const std::lock_guard lock(m_mutex);
    return m_downloader ? m_downloader->playlist() : nullptr;
}

} // namespace velmo
