#include "player.h"

#include "decoder.h"

#include <algorithm>
#include <utility>

namespace velmo::music {

namespace {

/// How long frames that were refused wait for their next offer.
constexpr std::chrono::milliseconds retryTime{20};

} // namespace

Player::Player(sp_session *session, const sp_session_callbacks &callbacks)
    : m_session(session), m_callbacks(callbacks), m_thread([this] { run(); })
{
}

Player::~Player()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
    }
    m_changed.notify_one();
    m_thread.join();
}

void Player::load(const std::string &path)
{
    const std::lock_guard lock(m_mutex);
    m_path = path;
    m_position.reset();
    m_isPlaying = false;
    m_changed.notify_one();
}

void Player::play(bool isPlaying)
{
    const std::lock_guard lock(m_mutex);
    m_isPlaying = isPlaying;
    m_changed.notify_one();
}

void Player::seek(int milliseconds)
{
    const std::lock_guard lock(m_mutex);
    m_position = std::max(milliseconds, 0);
    m_changed.notify_one();
}

void Player::run()
{
    pthread_setname_np(pthread_self(), "music playback");
    std::unique_ptr<Decoder> decoder;
    std::vector<int16_t> samples;
    bool isDecoded = false, isEndTold = false;

    std::unique_lock lock(m_mutex);
    while (!m_isEnding) {
        if (m_path || m_position) {
            const auto path = std::exchange(m_path, {});
            const auto position = std::exchange(m_position, {});
            lock.unlock();
            if (path)
                decoder = path->empty() ? nullptr : Decoder::open(*path);
            if (path && !path->empty() && !decoder && m_callbacks.streaming_error)
                m_callbacks.streaming_error(m_session, SP_ERROR_NO_STREAM_AVAILABLE);
            if (position && decoder)
                decoder->seek(*position);
            samples.clear();
            isDecoded = isEndTold = false;
            lock.lock();
        } else if (decoder && samples.empty() && !isDecoded) {
            lock.unlock();
            samples = decoder->read();
            isDecoded = samples.empty();
            lock.lock();
        } else if (!decoder || !m_isPlaying || isEndTold || !m_callbacks.music_delivery) {
            m_changed.wait(lock);
        } else if (isDecoded) {
            isEndTold = true;
            if (m_callbacks.end_of_track)
                m_callbacks.end_of_track(m_session);
        } else {
            const sp_audioformat &format = decoder->format();
            const int count = int(samples.size()) / format.channels;
            const int taken =
                std::clamp(m_callbacks.music_delivery(m_session, &format, samples.data(), count), 0, count);
            samples.erase(samples.begin(), samples.begin() + taken * format.channels);
            if (taken == 0)
                m_changed.wait_for(lock, retryTime);
        }
    }
}

} // namespace velmo::music
