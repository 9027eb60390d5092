#pragma once

#include "media/download.h"
#include "screen/rects.h"

#include <browserengine/videobackend.h>

#include <mutex>

namespace velmo::web {

/// An instance of the video backend, and the download that feeds it. On the engine's thread.
class Player {
public:
    /// Takes a VideoState, and comes from the main loop. It must not destroy the player.
    using Listener = std::function<void(int state)>;

    /// For VideoHost.
    static void stateChanged(_OVB *handle, int state, void *reader);

    Player(const VideoBackend &backend, std::unique_ptr<Download> download, bool isAudio, Listener listener);
    ~Player();

    /// Loads, once.
    void begin();
    bool isWaiting() const { return !m_mail.isActive(); }
    bool isReady() const { return m_isReady; }
    /// The length of a short sound, which needs no decoders; 0 for all else.
    double secondsInMemory() const { return m_secondsInMemory; }
    bool isPlaying() const { return m_isPlaying; }
    /// From the first play() on.
    bool hasDecoders() const { return m_hasPlayed && !m_secondsInMemory; }

    /// These fail until it is ready.
    bool play();
    bool pause();
    bool seek(double seconds);

    /// In whole seconds, but for a short sound.
    double position();
    /// Not a number while it is unknown.
    double duration();
    /// In square pixels; empty while it is unknown.
    Rect pictureSize();
    /// On the screen.
    void place(const Rect &picture, const Rect &clip);

private:
    /// The one thing that the backend's threads touch.
    struct Mailbox : _OVB {
        std::mutex mutex;
        std::vector<std::pair<int, void *>> states;
        int bell = -1;
    };

    void start();
    void readMail();
    void becomeReady();
    void nextDelivery();
    void deliver(void *reader, int64_t offset, int32_t size);

    const VideoBackend &m_backend;
    std::unique_ptr<Download> m_download;
    const bool m_isAudio;
    const Listener m_listener;
    Mailbox m_handle = {};
    bool m_isReady = false;
    double m_secondsInMemory = 0;
    bool m_isPlaying = false;
    bool m_hasPlayed = false;
    bool m_isPlaced = false;
    /// Readers that want data; the first one is being served.
    std::vector<void *> m_hungry;
    Source m_mail;
};

} // namespace velmo::web
