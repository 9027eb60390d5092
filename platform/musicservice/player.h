#pragma once

#include <musicservice/session.h>

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

namespace velmo::music {

/// Decodes one track on a thread of its own and offers its frames as fast as they are taken. Owned by the
/// session. A call waits for a delivery that is running, but never for the file: that is how a pause or a
/// seek can promise that no older frame follows.
class Player {
public:
    Player(sp_session *session, const sp_session_callbacks &callbacks);
    ~Player();

    /// An empty path unloads.
    void load(const std::string &path);
    void play(bool isPlaying);
    void seek(int milliseconds);

private:
    void run();

    sp_session *const m_session;
    const sp_session_callbacks m_callbacks;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    /// Orders that the thread has yet to take.
    std::optional<std::string> m_path;
    std::optional<int> m_position;
    bool m_isPlaying = false;
    bool m_isEnding = false;
    std::thread m_thread;
};

} // namespace velmo::music
