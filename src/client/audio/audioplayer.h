#pragma once

#include <QHash>
#include <QObject>
#include <QThread>

#include <deque>
#include <mutex>

namespace velmo {

/// Plays the short sounds of the interface from WAV files; a subclass supplies the output.
/// Called on the GUI thread. The output is fed on a thread of the player's own, which never waits for
/// it, so playing a sound does not hold up the caller.
class AudioPlayer : public QObject {
    Q_OBJECT
public:
    struct SampleSettings {
        int sampleSize = 16; ///< Bits.
        int sampleRate = 44100;
        bool stereo = true;
        bool synchronous = false; ///< playsample() begins to feed the output on the caller's thread.

        bool operator==(const SampleSettings &other) const;
    };

    struct SampleData {
        SampleSettings settings;
        QByteArray data; ///< Shared between the cache and the queue.
        bool flushFirst = false;
    };

    ~AudioPlayer() override;

    /// Starts with the default settings.
    bool start();
    virtual bool start(SampleSettings settings);
    /// Forgets the cached and the waiting samples. Unless immediately, what is sounding plays out.
    virtual bool stop(bool immediately);
    /// Cuts off what is sounding or waiting.
    virtual bool flush();
    /// Percent of the normal level; holds across stops.
    virtual void setVolume(int volume);

    /// False when the player is not started or the file can't be read.
    bool playfile(const QString &fileName, bool cache, bool flushFirst);
    /// Restarts the output when the sample has another format. False when the player is not started.
    bool playsample(const SampleData &sample);

protected:
    AudioPlayer();

    /// Writes to the output what it can take of the queue.
    Q_INVOKABLE virtual void onNewAudioSample() = 0;
    /// Has onNewAudioSample() run on the player's thread. Takes no lock.
    void feedLater();
    /// A subclass calls it in its destructor, since the thread runs its onNewAudioSample().
    void endThread();

    /// Guards the members below and those of the output.
    std::recursive_mutex m_mutex;
    SampleSettings m_settings;
    std::deque<SampleData> m_queue;
    int m_volume = 100;

private:
    QThread m_thread;
    QHash<QString, SampleData> m_cache;
    bool m_started = false;
};

} // namespace velmo
