/*
 * Shows a decoder's pictures straight from shared memory. Each request to show one brings a file
 * descriptor; its memory is mapped, or found among the earlier mappings, and the planes are
 * checked against its size. The window then gets pointers into that memory together with a loan,
 * and when the loan's last holder lets go, the picture's number goes back to the peer. Loans can
 * outlive the session, so they share ownership of the memory and of the returner.
 */
#include "avhost/videosession.h"

#include <cmath>
#include <sys/stat.h>

namespace velmo::nexus {

namespace {

/// Nothing unless all of the picture lies in the memory.
std::optional<Yuv> samplesOf(const ShowPicture &picture, const SharedMemory &memory)
{
    const auto isFair = [](int length) { return length > 0 && length <= INT16_MAX; };
    if (!isFair(picture.width) || !isFair(picture.height))
        return std::nullopt;
    Yuv samples{picture.width, picture.height, picture.colours};
    for (int plane = 0; plane < 3; ++plane) {
        const int pitch = samples.pitches[plane] = picture.pitches[plane];
        const uint64_t start = picture.offsets[plane];
        // The pitch is compared first, so a negative one never reaches the cast, which would make
        // it huge.
        if (pitch < samples.columns(plane) || start + uint64_t(pitch) * samples.rows(plane) > memory.size())
            return std::nullopt;
        samples.planes[plane] = static_cast<uint8_t *>(memory.data()) + start;
    }
    return samples;
}

} // namespace

/// Gathers the numbers of pictures until they fill a notice. For any thread.
class VideoSession::Returns {
public:
    explicit Returns(std::shared_ptr<Peer> peer) : m_peer(std::move(peer)) {}

    void add(uint32_t number)
    {
        const std::lock_guard lock(m_mutex);
        m_notice.numbers[m_count] = number;
        m_count = (m_count + 1) % std::size(m_notice.numbers);
        // The count wraps to zero just when the notice is full; until then the numbers wait.
        // Notifying under the lock keeps other threads from overwriting the notice meanwhile.
        if (m_count == 0)
            m_peer->notify(m_notice);
    }

private:
    const std::shared_ptr<Peer> m_peer;
    std::mutex m_mutex;
    PicturesReturned m_notice;
    size_t m_count = 0;
};

VideoSession::VideoSession(Screen &screen, Observed<Registers> &registers, Slots::Lease lease,
                           std::shared_ptr<Peer> peer)
    : m_lease(std::move(lease)),
      m_returns(std::make_shared<Returns>(std::move(peer))),
      m_window(screen, registers)
{
}

Message VideoSession::handle(const Message &request)
{
    if (const auto picture = request.as<ShowPicture>()) {
        show(*picture, request.descriptor());
    } else if (request.as<ClearPicture>()) {
        m_window.clear();
        m_mappings.clear();
    }
    return {};
}

void VideoSession::show(const ShowPicture &picture, int descriptor)
{
    const std::shared_ptr<SharedMemory> memory = map(descriptor);
    // A shared_ptr runs its deleter even for a null pointer, so a picture that can't be mapped or
    // is refused below is given back too, when this method returns.
    const std::shared_ptr<const void> loan(
        memory.get(),
        [memory, returns = m_returns, number = picture.number](const void *) { returns->add(number); });
    const std::optional<Yuv> samples = memory ? samplesOf(picture, *memory) : std::nullopt;
    if (samples && std::isfinite(picture.shape) && picture.shape > 0)
        m_window.show({*samples, picture.shape, picture.field, loan});
}

std::shared_ptr<SharedMemory> VideoSession::map(int descriptor)
{
    constexpr uint64_t patience = 120;
    constexpr off_t largest = 64 << 20;

    ++m_pictures;
    // A mapping last used for picture 10 is kept up to picture 130 and dropped at 131; a loan
    // still keeps its memory.
    for (auto each = m_mappings.begin(); each != m_mappings.end();)
        each = each->second.lastUse + patience < m_pictures ? m_mappings.erase(each) : std::next(each);

    struct stat file {};
    if (fstat(descriptor, &file) != 0 || file.st_size > largest)
        return nullptr;
    // Keyed by inode, as the descriptor's number may differ from one request to the next.
    Mapping &mapping = m_mappings[file.st_ino];
    if (!mapping.memory)
        mapping.memory = SharedMemory::map(descriptor, size_t(file.st_size));
    mapping.lastUse = m_pictures;
    return mapping.memory;
}

} // namespace velmo::nexus
