/*
 * Takes samples from callers into a queue and has the subclass's onNewAudioSample() drain it, by a
 * queued call to the player's thread or, for synchronous samples, directly. Cache, queue and
 * settings share one mutex. It is recursive because playfile() calls playsample(), which calls
 * stop(), start() and flush(), and each of them locks it again.
 */
#include "audioplayer.h"

#include "wavfile.h"

#include <basekit/logger.h>

namespace velmo {

bool AudioPlayer::SampleSettings::operator==(const SampleSettings &other) const
{
    return sampleSize == other.sampleSize && sampleRate == other.sampleRate && stereo == other.stereo &&
           synchronous == other.synchronous;
}

AudioPlayer::AudioPlayer()
{
    m_thread.setObjectName("sounds");
    // Queued calls to this object now run on m_thread, which feedLater() relies on.
    moveToThread(&m_thread);
    m_thread.start();
}

AudioPlayer::~AudioPlayer()
{
    endThread();
}

void AudioPlayer::endThread()
{
    // Call it without holding m_mutex, since the thread may be waiting for that lock. After a
    // subclass has ended the thread, the base destructor's second call returns at once.
    m_thread.quit();
    m_thread.wait();
}

bool AudioPlayer::start()
{
    return start(SampleSettings());
}

bool AudioPlayer::start(SampleSettings settings)
{
    const std::lock_guard lock(m_mutex);
    m_settings = settings;
    m_started = true;
    return true;
}

bool AudioPlayer::stop(bool)
{
    const std::lock_guard lock(m_mutex);
    m_cache.clear();
    m_queue.clear();
    m_started = false;
    return true;
}

bool AudioPlayer::flush()
{
    const std::lock_guard lock(m_mutex);
    m_queue.clear();
    return true;
}

void AudioPlayer::setVolume(int volume)
{
    const std::lock_guard lock(m_mutex);
    m_volume = volume;
}

bool AudioPlayer::playfile(const QString &fileName, bool cache, bool flushFirst)
{
    const std::lock_guard lock(m_mutex);
    if (!m_started)
        return false;

    std::optional<SampleData> sample = m_cache.contains(fileName) ? m_cache[fileName] : readWAV(fileName);
    if (!sample) {
        logError() << "unable to read file" << fileName;
        return false;
    }
    sample->flushFirst = flushFirst;
    playsample(*sample);
    // Only now, since a restart for the sample's format empties the cache.
    if (cache && !m_cache.contains(fileName)) {
        logDebug() << "file" << fileName << "was not cached. inserting";
        m_cache.insert(fileName, *sample);
    }
    return true;
}

bool AudioPlayer::playsample(const SampleData &sample)
{
    const std::lock_guard lock(m_mutex);
    if (!m_started)
        return false;

    // A 22050 Hz sample after one of 44100 Hz restarts the output, and the samples still waiting
    // are dropped with the old format.
    if (!(sample.settings == m_settings)) {
        stop(true);
        start(sample.settings);
    }
    if (sample.flushFirst)
        flush();
    m_queue.push_back(sample);
    if (sample.settings.synchronous)
        onNewAudioSample();
    else
        feedLater();
    return true;
}

void AudioPlayer::feedLater()
{
    // Returns before the feeding begins, so it can be called from a thread that must not wait.
    QMetaObject::invokeMethod(this, "onNewAudioSample", Qt::QueuedConnection);
}

} // namespace velmo

#include "moc_audioplayer.cpp"
