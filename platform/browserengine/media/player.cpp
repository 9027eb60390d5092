/*
 * Runs one instance of the video backend and feeds it. The backend's threads leave states in the
 * mailbox and ring an eventfd; the main loop wakes for it and does the rest. begin() opens the
 * download, then creates the instance, whose ready state unlocks the calls that control it.
 * Readers that want data queue up in m_hungry and are served one at a time from the download.
 */
#include "media/player.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <cmath>
#include <utility>

namespace velmo::web {

void Player::stateChanged(_OVB *handle, int state, void *reader)
{
    // The handle given to create() is the Mailbox itself, passed as its base, so the cast leads
    // back to it.
    auto &mailbox = *static_cast<Mailbox *>(handle);
    const std::lock_guard lock(mailbox.mutex);
    mailbox.states.emplace_back(state, reader);
    eventfd_write(mailbox.bell, 1);
}

Player::Player(const VideoBackend &backend, std::unique_ptr<Download> download, bool isAudio,
               Listener listener)
    : m_backend(backend), m_download(std::move(download)), m_isAudio(isAudio), m_listener(std::move(listener))
{
}

Player::~Player()
{
    if (m_isPlaced)
        place({}, {});
    // The instance goes before the bell, which its threads may ring, and the watch ends before its
    // descriptor is closed.
    if (m_handle.instance)
        m_backend.destroy(&m_handle);
    m_mail.stop();
    close(m_handle.bell);
}

void Player::begin()
{
    m_handle.bell = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    m_mail.watch(m_handle.bell, G_IO_IN, [this] { readMail(); });
    m_download->open([this](bool opened) { opened ? start() : m_listener(VIDEO_STATE_ERROR); });
}

void Player::start()
{
    const std::string size = std::to_string(m_download->size());
    const char *const names[] = {"Content-Size", "Content-Type"};
    const char *const values[] = {size.c_str(), m_download->type().c_str()};
    if (m_backend.create(&m_handle, std::size(names), names, values, m_isAudio) != 0)
        m_listener(VIDEO_STATE_ERROR);
}

bool Player::play()
{
    m_hasPlayed = true;
    return m_isPlaying = m_isReady && m_backend.play(&m_handle) == 0;
}

bool Player::pause()
{
    m_isPlaying = false;
    return m_isReady && m_backend.pause(&m_handle) == 0;
}

bool Player::seek(double seconds)
{
    return m_isReady && m_backend.setPosition(&m_handle, seconds) == 0;
}

double Player::position()
{
    double seconds = 0;
    return m_isReady && m_backend.getPosition(&m_handle, &seconds) == 0 ? seconds : 0;
}

double Player::duration()
{
    double seconds = 0;
    if (m_secondsInMemory > 0)
        return m_secondsInMemory;
    return m_isReady && m_backend.getDuration(&m_handle, &seconds) == 0 ? seconds : NAN;
}

Rect Player::pictureSize()
{
    int width = 0, height = 0;
    // A native 720 by 576 with an aspect of 1.7778 gives 1024 by 576: the height stays and the
    // width follows.
    double aspect = 1;
    if (!m_isReady || m_secondsInMemory > 0 ||
        m_backend.getNativeSize(&m_handle, &width, &height, &aspect) != 0)
        return {};
    // An aspect of 1 stands for square pixels.
    return {0, 0, aspect == 1 ? width : int(std::lround(height * aspect)), height};
}

void Player::place(const Rect &picture, const Rect &clip)
{
    if (!m_isReady)
        return;
    m_isPlaced = !isEmpty(clip);
    m_backend.setDisplayRect(&m_handle, &picture, &clip, nullptr);
}

void Player::readMail()
{
    // Reading the bell sets it to 0, so several rings make one round; under the lock, no state is
    // left without a ring. The lock is let go before the listeners run, so that the backend's
    // threads needn't wait for them in stateChanged().
    std::unique_lock lock(m_handle.mutex);
    eventfd_t rings = 0;
    eventfd_read(m_handle.bell, &rings);
    const auto states = std::exchange(m_handle.states, {});
    lock.unlock();

    for (const auto &[state, reader] : states) {
        m_isPlaying &= state != VIDEO_STATE_ENDED;
        if (state == VIDEO_STATE_READY)
            becomeReady();
        if (state != VIDEO_STATE_WANTS_DATA) {
            m_listener(state);
        } else {
            m_hungry.push_back(reader);
            // With more in the queue, a delivery is under way and comes to this reader in its
            // turn.
            if (m_hungry.size() == 1)
                nextDelivery();
        }
    }
}

void Player::becomeReady()
{
    m_isReady = true;
    int count = 0;
    const double *starts, *ends;
    if (m_backend.getBufferedTimeRanges(&m_handle, &count, &starts, &ends) != 0 || count == 0)
        return;
    m_secondsInMemory = *ends;
    m_download = nullptr; // It may hold a connection.
}

void Player::nextDelivery()
{
    // A reader for which needData() fails is dropped. The one being served stays at the front
    // until deliver() removes it.
    for (; !m_hungry.empty(); m_hungry.erase(m_hungry.begin())) {
        int64_t offset = 0;
        int32_t size = 0;
        if (m_backend.needData(&m_handle, &offset, &size, m_hungry.front()) == 0)
            return deliver(m_hungry.front(), offset, size);
    }
}

void Player::deliver(void *reader, int64_t offset, int32_t size)
{
    m_download->read(offset, size, [=](Download::Block block) {
        const int status = !block           ? VIDEO_WRITE_FAILED
                           : block->empty() ? VIDEO_WRITE_ENDED
                                            : VIDEO_WRITE_DATA;
        const int32_t count = block ? block->size() : 0;
        int more = 0;
        m_backend.write(&m_handle, block ? block->data() : nullptr, count, offset, status, reader, &more);
        // A block can be shorter than asked: of 300,000 bytes a stream gives at most 131,072 at
        // once, so 168,928 remain. If more is wanted after a full one, nextDelivery() asks for the
        // next range.
        if (more && count < size)
            return deliver(reader, offset + count, size - count);
        if (!more)
            m_hungry.erase(m_hungry.begin());
        nextDelivery();
    });
}

} // namespace velmo::web
